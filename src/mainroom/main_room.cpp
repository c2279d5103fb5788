#include "platform/scene.h"

namespace game {
namespace {

class MainRoom : public View {};
const SceneType<MainRoom> kMainRoom;

}  // namespace
}  // namespace game
