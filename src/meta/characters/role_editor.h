#pragma once
// Who sings: a stage with the character that is looked at, and below it all who could stand there. The character page
// edits the player's singer, partner and revive with it, the battle team its three singers.

#include "meta/characters/decor_panel.h"
#include "meta/characters/figure_stage.h"

namespace game {

struct RolePlace {  // a tab
  AniTypes type = AniTypes::BF;
  const char *caption, *help;   // keys of texts
  const char* of_song;          // said of the default one, where songs may bring their own instead
  const char *event, *name;     // in the log
  const char *tap_event, *tap;  // there, when the figure is touched
};

struct RoleEditorUse {
  BFEditType type = BFEditType::BFPanel;
  std::vector<RolePlace> places;
  std::vector<OwnRole> (*candidates)(int place);  // the first one is there without being won
  std::string (*chosen)(int place);               // the id of who stands there
  Task<> (*choose)(int place, OwnRole role);
  Task<> (*wear)(int place, OwnRole role, DecorLocation location, RoleDecorModel thing);  // chooses him, too
  std::function<void(int place)> opened = {};
  // Leads to where others can be won; empty when there is nothing.
  std::function<void()> (*find_more)(int place) = [](int) { return std::function<void()>(); };
  std::vector<RoleModel> (*strangers)(int place) = [](int) { return std::vector<RoleModel>(); };  // who could join
  void (*meet)() = nullptr;                                                                       // where they do
  bool in_room = false;  // which is no place to dress singers, nor to leave for a challenge
};

class RoleEditor : public View {
 public:
  RoleEditor();
  void Edit(RoleEditorUse use, int place = 0);
  void Look(const std::string& rid);  // at a singer that the player owns; not chosen yet
  void Explain() const;               // what the place is for

 private:
  void Open(int place);
  void Show(OwnRole role);
  Task<> Choose();
  Task<> ChangeLook();
  void Arrange(ArrangeStateInfoModel::ArrangeStateType state);
  void ShowFigure();
  void OpenDecors(DecorLocation location);
  void ListRoles(const std::string& in_sight);
  void ListAnew(const std::string& rid);  // and looks at this one, or else at the first
  void Fill(CastCell& cell, size_t index);
  void Refresh();  // what depends on who is chosen
  void RefreshDecors();
  int PlaceOf(const std::string& rid) const;  // -1: nowhere
  int Singer() const { return IsTeam() ? place : Wardrobe::kOwn; }
  bool IsTeam() const { return use.type == BFEditType::BattleBFTeamDialog; }
  RoleModel LookOfHere(const OwnRole& role) const;  // a role may show one EX level here and another one elsewhere
  void Trace(const std::string& label) const;

  RoleEditorUse use;
  int place = 0;
  OwnRole shown;
  std::vector<OwnRole> roles;
  std::vector<RoleModel> strangers;
  std::function<void()> find_more;

  FigureStage* stage = Object(ui("stage")).Add<FigureStage>();
  Button tapArea = ui("tapArea"), chooseButton = ui("chooseButton");
  Text name = ui("name"), note = ui("note"), standing = ui("standing");
  Object inUse = ui("inUse"), tabs = ui("tabs"), decorButtons = ui("decorButtons"), roleSheet = ui("roleSheet");
  Button pinButton = ui("pinButton"), hideButton = ui("hideButton"), looksButton = ui("looksButton"),
         challengeButton = ui("challengeButton"), sortButton = ui("sortButton"), helpButton = ui("helpButton");
  List list = ui("list");
  DecorPanel* decors = platform::Open<DecorPanel>(ui("decorSheet"));
};

}  // namespace game
