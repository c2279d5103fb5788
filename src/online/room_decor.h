#pragma once
// What stands in a private room, behind and before those who meet there. Its host chooses it.

#include <map>
#include <vector>

#include "models/role.h"
#include "platform/tree/view.h"

namespace game {

class Room;

class RoomDecor : public Component {
 public:
  void SetPlaces(Object background, Object foreground, Object effect);
  void Show(const std::vector<DecorModel>& decors);  // the places of all others are empty
  void Try(const DecorModel& decor);                 // one place only

 private:
  struct Place {
    Object object;
    std::string shown;
    Task<> load;
  };
  Task<> Load(DecorDepth depth, DecorModel decor);
  std::map<DecorDepth, Place> places_;
};

bool HasBackground(const Room& room);
Task<> EditRoomDecor(Ref<Room> room, Ref<RoomDecor> decor);  // a dialog over the room

}  // namespace game
