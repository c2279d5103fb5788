// The hub: the player comes here after the start and after every play.

#include "mainroom/navigation.h"
#include "platform/tree/scene.h"

namespace game {
namespace {

class MainRoom : public View {
  void Created() override { Open<NavigationBar>(object); }
};
const SceneType<MainRoom> kMainRoom;

}  // namespace
}  // namespace game
