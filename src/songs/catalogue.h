#pragma once
// What the two catalogues share. Screens share the records: a change in one is seen everywhere.

#include <algorithm>
#include <memory>
#include <string>
#include <vector>

#include "foundation/singleton.h"
#include "models/stage.h"
#include "platform/run/task.h"

namespace game {

template <class Item>
using Records = std::vector<std::shared_ptr<Item>>;

// In the server's order, the recommended ones in front; of those, the last one first.
template <class Item, class IdOf>
Records<Item> InOrder(std::vector<Item> items, const std::vector<std::string>& recommended, IdOf id_of) {
  Records<Item> front, rest;
  for (Item& item : items) {
    const bool first = std::ranges::find(recommended, id_of(item)) != recommended.end();
    (first ? front : rest).push_back(std::make_shared<Item>(std::move(item)));
  }
  std::ranges::reverse(front);
  front.insert(front.end(), rest.begin(), rest.end());
  return front;
}

// Without a lock record a stage counts as locked.
inline void MarkUnlocked(StageModel& stage) {
  if (!stage.Restriction) stage.Restriction = RestrictionModel{.UnlockType = RestrictionModel::Ad};
  if (stage.Restriction->Locked()) stage.Restriction->UnlockStatus = true;
}

}  // namespace game
