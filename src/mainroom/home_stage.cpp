// The player's characters, who dance above the song list, and a rival. In a layout:
//   object stage +HomeStage

#include "stage/menu_stage.h"

namespace game {
namespace {

class HomeStage : public Component {
  MenuStage* const stage_ = object.Add<MenuStage>();
  void Shown() override {  // the player's own may have changed
    stage_->Follow(&SoundManager::audioBGM, SoundManager::BGMBpm());
    stage_->Show({.background = Template::Find("BG_1"), .rival = Template::Find("BOSS_selfmade")});
  }
};
const LayoutComponent<HomeStage> kHomeStage("HomeStage");

}  // namespace
}  // namespace game
