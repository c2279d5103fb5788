#pragma once
// Who sings: a stage with the character that is looked at, and below it all who could stand there. The character page
// edits the player's singer, partner and revive with it, the battle team its three singers.

#include "meta/characters/figure_stage.h"
#include "platform/ui/list.h"
#include "roles/own_roles_manager.h"

namespace game {

struct RolePlace {  // a tab
  AniTypes type = AniTypes::BF;
  const char *caption, *help;  // keys of texts
  const char* of_song;         // said of the default one, where songs may bring their own instead
  const char *event, *name;    // in traces: "bf_animation", "bf"
};

struct RoleEditorUse {
  BFEditType type = BFEditType::BFPanel;
  const char* category;  // in traces
  std::vector<RolePlace> places;
  std::string (*chosen)(int place);  // the id of who stands there
  Task<> (*choose)(int place, OwnRole role);
  std::function<void(int place)> opened;
  std::function<void()> (*find_more)(int place);  // leads to where others can be won; empty when there is nothing
};

class RoleCell;

class RoleEditor : public View {
 public:
  void Edit(RoleEditorUse use, int place = 0);
  void Look(const std::string& rid);  // at a singer that the player owns; not chosen yet

 private:
  void Created() override;
  void Open(int place);
  void Show(OwnRole role);
  Task<> Choose();
  void Arrange(ArrangeStateInfoModel::ArrangeStateType state);
  void ListRoles(const std::string& in_sight);
  void Fill(RoleCell& cell, size_t index);
  void Refresh();                             // what depends on who is chosen
  int PlaceOf(const std::string& rid) const;  // -1: nowhere
  void Trace(const std::string& label) const;

  RoleEditorUse use;
  int place = 0;
  OwnRole shown;
  std::vector<OwnRole> roles;
  std::function<void()> find_more;

  FigureStage* stage = Object(ui("stage")).Add<FigureStage>();
  Button tapArea = ui("tapArea"), chooseButton = ui("chooseButton");
  Text name = ui("name"), note = ui("note");
  Object inUse = ui("inUse"), tabs = ui("tabs");
  Button pinButton = ui("pinButton"), hideButton = ui("hideButton"), sortButton = ui("sortButton"),
         helpButton = ui("helpButton");
  List list = ui("list");
};

}  // namespace game
