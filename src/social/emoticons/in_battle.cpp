// Emoticons in a battle: the drawer to send one, and a button to see none of the others'.

#include "battle/battle_room.h"
#include "social/emoticons/drawer.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

class BattleEmoticons : public View {
 public:
  void Begin(Battle& battle) {
    drawer->SendFrom("game_room");
    mute.OnClick([] {
      Value<bool>& muted = Emoticons::Instance().muted;
      muted = !muted;
      Tracker::Send("battle_mode", "game_room", muted ? "mute_opponent" : "unmute_opponent");
    });
    Emoticons::Instance().muted.Subscribe(this, [this, battle = &battle](bool muted) {
      battle->muted = muted;
      crossed.SetActive(muted);
    });
  }

 private:
  EmoticonDrawer* drawer = platform::Open<EmoticonDrawer>(ui("drawer"));
  Button mute = ui("mute");
  Object crossed = ui("crossed");
};

const MechanicKind kEmoticons{"emoticon drawer", [](const Match&) { return true; }, [](BattleRoom& room) {
                                platform::Open<BattleEmoticons>(room.object.FindBelow("emoticons"))->Begin(room.battle);
                                return std::make_unique<Mechanic>();
                              }};

}  // namespace
}  // namespace game
