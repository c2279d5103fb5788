#pragma once
// A track of prizes: points reach its levels, every level has a free prize and a better one. Its manager fetches it.

#include "foundation/singleton.h"
#include "foundation/time_left.h"
#include "models/milestones.h"
#include "shell/purse.h"

namespace game {

struct PassLevel {
  int number = 0;                  // as the players know it
  int target = 0;                  // points
  float price = 1;                 // diamonds for a point that is missing on the way to it
  std::vector<TaskModel> rewards;  // IsPremium tells the track
  bool bonus = false;              // after the last level; these share a row
  bool Waiting() const;            // a reward can be claimed
};

class Pass : public Owner {
 public:
  struct Kind {
    Order (*claim)(const TaskModel& reward);
    Order (*next_level)(int price);
    const char* points;                         // what the reply to the second calls them
    const char* dialog = "PassDialog";          // a layout
    const char* event = "v2_home_battle_pass";  // in traces
    const char* claims_better = "click_acquire_vip_reward";
    const char* newest = nullptr;  // where the configuration tells the version that it needs
    const char* lacks = nullptr;   // event of the way to more diamonds
  };
  explicit Pass(Kind kind) : kind(kind) {}
  ~Pass() override { EndTasks(); }
  const Kind kind;
  Task<Rewards> Claim(TaskModel reward);
  Task<> Buy();  // the next level, after a question with its price

  Signal<> Changed;
  void Set(std::vector<PassLevel> levels, int points, int64_t end);
  void SetPoints(int points);  // raises the unclaimed rewards of every level reached
  void MarkReceived(const std::string& tid);

  const std::vector<PassLevel>& Levels() const { return levels_; }
  int Points() const { return points_; }
  int64_t End() const { return end_; }  // server time, ms
  int Regular() const;                  // levels without the bonus ones
  int NumberOf(int reached) const;      // of the latest of so many levels
  Step At(int points) const;
  int PriceOfNext() const;  // 0 at the end of the track
  bool Waiting() const;
  bool Known() const { return !levels_.empty(); }

  int seen = -1;  // the points that the player saw last; -1: none yet

 private:
  std::vector<PassLevel> levels_;
  int points_ = 0;
  int64_t end_ = 0;
};

// The level reached and the way to the next. Runs from the points that the player saw last to the present ones.
class PassBar : public View {
 public:
  void Follow(Pass& pass);

 private:
  Task<> Run(Pass& pass);
  void ShowPoints(const Pass& pass, float points);
  void Shown() override;
  Text level = ui("level"), count = ui("count");
  Image bar = ui("bar");
  TimeLeft left = ui("left");
  Object progress = ui_if("progress"), waiting = ui_if("waiting");  // one of them shows
  Ref<Pass> pass_;
  bool running_ = false;
};

void ShowPass(Pass& pass, const std::string& singer = "");  // from the level that brings this one

}  // namespace game
