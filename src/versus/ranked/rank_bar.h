#pragma once
// Where the player stands on the ladder. What has changed since he looked last is shown step by step, and what he has
// earned is handed out.

#include "shell/widgets/players.h"
#include "stage/line_up.h"
#include "versus/ranked/replay.h"

namespace game {

class RankBar : public View {
 public:
  // One run at a time, which waits for who looks at another tab; one more follows it. Busy: a scope that holds as long as
  // it runs.
  void Refresh(std::function<Scope()> busy);

  Ref<LineUp> team;  // who wins the stars

 private:
  void Created() override;

  Task<> Run(std::function<Scope()> busy);
  Task<> UntilSeen();
  Task<bool> ShowWay();
  Task<> Show(RankStep step);
  Task<> OfferBooster();
  void Draw(const VSRankModel& standing, int shields);
  void DrawStars(int lit, int of);
  void DrawShields(int left);
  Task<> Guard(int star);
  Task<> FlyFromTheTeam(Object star);
  Task<> ChangeStars(VSRankModel before, VSRankModel after);

  RankImage* rank = Open<RankImage>(ui("rank"));
  Text name = ui("name"), record = ui("record"), count = ui("count"), shields = ui("shields"), hearts = ui("hearts");
  Object stars = ui("stars"), counted = ui("counted"), shield = ui("shield"), heart = ui("heart"), guard = ui("guard");
  Image bonus = ui("bonus"), way = ui("way");
  VSRankModel shown_;
  Task<> run_;
  bool again_ = false;
};

}  // namespace game
