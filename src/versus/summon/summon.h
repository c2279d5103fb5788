#pragma once
// Gods are players who have climbed to the highest rank. Relics call one into a battle, where he helps, or is sung to
// sleep. A player who is a god himself waits until others call him.
//
//   RelicButton* relics = Open<RelicButton>(row);   // on the page of a mode
//   relics->Offer("team_vs_entry");

#include "models/report_result.h"
#include "models/season.h"
#include "platform/tree/view.h"

namespace game {

struct SummonEntry {  // what a mode offers to who would call a god
  Ranks least{};      // who stands lower calls none
  game::Rewards rewards;
  std::vector<int> relics;  // what a call costs, and a louder one
  platform::Json slaying;   // the same of who would sing one to sleep; null: not here
  void Json(JsonFields& f) { f("min_rank", least)("rewards", rewards)("use_relics", relics)("god_slaying", slaying); }
};
Ranks OwnRank();  // in this season
bool GodsCome();  // to one of its modes

class RelicButton : public View {  // whether a god is called into the next battle
 public:
  void Offer(const char* mode);  // its entry in the season. Nobody is called yet; where gods don't come it hides
  int Relics() const { return relics_; }  // that the player will spend; 0: he calls nobody
  Signal<int> Chosen;

 private:
  void Created() override;
  void Choose(int relics);
  Object chosen = ui("chosen");
  Text count = ui("count");
  SummonEntry entry_;
  bool as_rival_ = false;  // he would sing against the player
  int relics_ = 0;
};

void ShowGods();                                                   // their board
Task<> ShowSummonRewards(std::vector<SummonRewardModel> rewards);  // what a god has left, or those whom he helped

}  // namespace game
