#pragma once
// A card of the character page's grids: a character, or what stands around one.

#include "shell/widgets/items.h"

namespace game {

struct CastMarks {
  bool looked_at = false, is_new = false, pinned = false, away = false;
  bool dim = false;     // it can't be taken
  bool locked = false;  // it isn't won yet
  int place = -1;       // where it stands, counted from 1; 0: in the only place, -1: nowhere
  std::optional<RoleChallengeState> challenge = {};
};

class CastCell : public View {
 public:
  void Show(const ItemLook& look, const CastMarks& marks);
  void ShowMore();  // there is more of it elsewhere

 private:
  Object one = ui("one"), more = ui("more");
  ItemSlot* slot = Open<ItemSlot>(ui("slot"));
  Object lookedAt = ui("lookedAt"), isNew = ui("isNew"), pinned = ui("pinned"), away = ui("away"), inUse = ui("inUse"),
         check = ui("check"), challenge = ui("challenge"), beaten = ui("beaten");
  Text number = ui("number");
};

}  // namespace game
