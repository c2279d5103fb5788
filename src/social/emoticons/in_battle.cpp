// Emoticons in a battle: the drawer to send one, and a button to see none of the others'.

#include "battle/battle_room.h"
#include "content/web_cache.h"
#include "playroom/play_load.h"
#include "social/emoticons/drawer.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

class BattleEmoticons : public View {
 public:
  void Begin(Battle& battle) {
    const std::string& page = battle.match.page;
    drawer->SendFrom(page);
    const std::string whom = battle.match.fighters.size() == 2 ? "_opponent" : "";
    mute.OnClick([page, whom] {
      Value<bool>& muted = Emoticons::Instance().muted;
      muted = !muted;
      Tracker::Send("v2_battle_mode_" + page, (muted ? "mute" : "unmute") + whom);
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

const MechanicKind kEmoticons{"emoticon drawer", [](const Match&) { return true; },
                              [](BattleRoom& room) {
                                platform::Open<BattleEmoticons>(room.object.FindBelow("emoticons"))->Begin(room.battle);
                                return std::make_unique<Mechanic>();
                              }};

// No picture is fetched in the middle of a play.
Task<> LoadPictures(StageMetaModel, std::shared_ptr<PlayAssets>) {
  if (FactsOf(AppState::App).met == 0) co_return;  // he sings alone
  Emoticons& emoticons = Emoticons::Instance();
  if (emoticons.All.empty()) co_await emoticons.Fetch();
  std::vector<Task<TexturePtr>> pictures;
  for (const EmoticonInfoModel& emoticon : emoticons.Usable())
    pictures.push_back(WebCacher::Load(emoticon.Cover.URL()));
  for (const auto& picture : pictures) co_await picture;
}
const PlayLoad kPictures(LoadPictures, PlayLoad::Ornament);

}  // namespace
}  // namespace game
