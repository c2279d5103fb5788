/*
 * Shows a cell as one character with its marks or as the card for more. Each call switches both
 * halves, so the same cell can change from one to the other.
 */
#include "meta/characters/cast_cell.h"

namespace game {

void CastCell::Show(const ItemLook& look, const CastMarks& marks) {
  one.SetActive(true);
  more.SetActive(false);
  slot->Show(look);
  slot->ShowState(marks.locked ? "locked" : "");
  slot->object.SetAlpha(marks.dim ? 0.4f : 1);
  lookedAt.SetActive(marks.looked_at);
  isNew.SetActive(marks.is_new);
  pinned.SetActive(marks.pinned);
  away.SetActive(marks.away);
  // Place 0 lights inUse and check without a number, place 2 lights inUse and shows 2, and -1
  // shows none of them.
  inUse.SetActive(marks.place >= 0);
  check.SetActive(marks.place == 0);
  challenge.SetActive(marks.challenge.has_value());
  beaten.SetActive(marks.challenge == RoleChallengeState::Complete);
  number = marks.place > 0 ? std::to_string(marks.place) : "";
}

void CastCell::ShowMore() {
  one.SetActive(false);
  more.SetActive(true);
}

}  // namespace game
