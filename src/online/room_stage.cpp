// What stands in a private room stands behind and before its battles, too.

#include "battle/battle_room.h"
#include "net/app_config_manager.h"
#include "online/room.h"
#include "online/room_decor.h"

namespace game {
namespace {

constexpr float kUnit = 1 / 174.f;  // of the screen, on the stage
constexpr float kFloor = 0.5f;      // where the singers stand

class RoomStage : public Mechanic {
 public:
  explicit RoomStage(BattleRoom&) {
    const auto place = [](const char* name, int layer) {
      const Object made = Object::Make(name);
      made.SetScale(kUnit);
      made.SetPosition({0, kFloor});
      made.SetSorting(layer);
      return made;
    };
    auto* decor = Object::Make("roomDecor").Add<RoomDecor>();
    decor->SetPlaces(place("decorBack", -9), place("decorFront", 20), place("decorEffect", 21));
    decor->Show(FromJson<std::vector<DecorModel>>(Rooms::Instance().Current()->Told.Get()["decors"]));
  }
};

bool InDecoratedRoom(const Match& match) {
  Room* room = Rooms::Instance().Current();
  return room && room->match.get() == &match && AppConfigManager::DecorEnable() && room->Told.Get()["decors"].IsArray();
}
const MechanicKind kRoomStage{"room decor", InDecoratedRoom,
                              [](BattleRoom& room) { return std::make_unique<RoomStage>(room); }};

}  // namespace
}  // namespace game
