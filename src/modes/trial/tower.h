#pragma once
// The lighthouse, for those who climb it and for the gods who choose their floors.

#include "models/reward.h"
#include "modes/trial/trial.h"
#include "platform/ui/list.h"
#include "shell/widgets/difficulty.h"
#include "shell/widgets/players.h"
#include "stage/line_up.h"

namespace game {

class TrialSong : public View {  // what is sung: in dialogs
 public:
  void Show(const StageMetaModel& stage);

 private:
  Image cover = ui("cover");
  Text title = ui("title"), artist = ui("artist");
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
};

class TrialFloor : public View {  // the god stands on its balcony
 public:
  void Show(size_t index, std::string_view name, std::string_view about, int hard, const std::optional<RoleModel>& god);
  void ShowStars(int of, int won, const std::optional<RoleModel>& heads = {});  // below it, or as so many heads; or
  void Say(std::string_view text, const char* color = "quiet");
  // His rank, and what the floor brings. Won: all of it.
  void ShowGod(const PlayerInfoModel& god, const Rewards& brings, bool won);
  Object light = ui("light"), here = ui("here"), lock = ui("lock");  // hidden at first, but for the light

 private:
  Object tower = ui("tower"), band = ui("band"), card = ui("card"), stars = ui("stars");
  Figure* god = Object(ui("god")).GetOrAdd<Figure>();
  Text number = ui("number"), title = ui("title"), song = ui("song"), says = ui("says");
  RankImage* rank = Open<RankImage>(ui("rank"));
  Object gifts = ui("gifts");
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
  friend class TrialTower;
};

class TrialTower : public View {  // the lamp, the floors, the rock
 public:
  std::function<void(TrialFloor& floor, size_t level)> Fill;
  Rewards rest;                          // that can still be won; it shows beside the burning lamp
  void Show(size_t levels, size_t lit);  // floors; so many are lit, and the lamp when all have been won
  void GoTo(size_t level);
  Task<> RollDown(size_t level);  // from the lamp to there
  Task<> Open(size_t level);      // the next floor lights up

 private:
  int RowOf(size_t level) const { return int(levels_ - level); }
  View* Row(int row);
  Scope HoldTouches();
  List floors = ui("floors");
  size_t levels_ = 0, lit_ = 0;
};

std::string Roman(size_t number);
// Who sings in a record; of who has no team the singer of his home.
std::vector<RoleModel> SingersOf(const TrialRecord& record, const PlayerInfoModel& god);

}  // namespace game
