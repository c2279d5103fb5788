#pragma once
// What could stand at one place around the singer on the stage. It lies over the editor's list of characters.

#include "meta/characters/cast_cell.h"
#include "platform/ui/list.h"
#include "roles/wardrobe.h"

namespace game {

enum class DecorState { Free, Worn, OtherPlace, OtherSinger, Unfit };
DecorState StateOf(const RoleDecorModel& thing, DecorLocation place, int singer);
std::vector<RoleDecorModel> ThingsFor(DecorLocation place, RoleDecorType type);  // nothing, what fits, the rest

struct DecorWearer {
  int singer = Wardrobe::kOwn;
  RoleModel role;
  bool chosen = true;                                         // he has his place already
  bool replaces = false;                                      // else somebody gives way to him
  std::function<Task<>(DecorLocation, RoleDecorModel)> wear;  // chooses him, too
  const char* event;                                          // in the log
};

class DecorPanel : public View {
 public:
  DecorPanel();
  Signal<> Tried, Closed;
  void Open(DecorLocation place, DecorWearer wearer);
  void Close();
  DecorLocation Location() const { return place; }  // None while it is closed

 private:
  void ListThings(RoleDecorType type);
  void LookAt(const RoleDecorModel& thing);
  ItemLook LookOfThing(const RoleDecorModel& thing) const;
  void Fill(CastCell& cell, const RoleDecorModel& thing);
  void Refresh();
  Task<> Wear();
  void Trace(const std::string& label) const;

  DecorLocation place = DecorLocation::None;
  DecorWearer wearer;
  RoleDecorType type = RoleDecorType::Decor;
  std::vector<RoleDecorModel> things;
  RoleDecorModel lookedAt;

  Text name = ui("name");
  Button wearButton = ui("wearButton"), backButton = ui("backButton"), orderButton = ui("orderButton");
  Button decorsButton = ui("decorsButton"), partnersButton = ui("partnersButton");
  Object worn = ui("worn");
  List list = ui("things");
};

}  // namespace game
