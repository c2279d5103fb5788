// The page after the last section of a chapter: what the chapter brought, and what the next one promises.

#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "platform/tree/scene.h"
#include "shell/scene_helper.h"
#include "shell/screen_wipe.h"
#include "shell/widgets/items.h"
#include "shell/widgets/rewards.h"
#include "solo/adventure/adventure.h"
#include "solo/adventure/section_bar.h"
#include "solo/results/diamonds.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {
using namespace platform;

constexpr double kBarSeconds = 3;

class AdventureEndRoom : public View {
  const std::shared_ptr<Play> play = Play::Latest;
  const std::shared_ptr<SingleplayerResultReporter> result = Adventure::Instance().Result;
  Text title = ui("title"), nextTitle = ui("nextTitle");
  Object beaten = ui("beaten"), next = ui("next"), noNext = ui("noNext");
  Image rival = ui("rival"), cover = ui("cover");
  Button returnButton = ui("returnButton"), nextButton = ui("nextButton");
  SectionBar* bar = Open<SectionBar>(ui("bar"));
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  ResultDiamondPart* diamonds = object.Add<ResultDiamondPart>();

  void Created() override {
    Tracker::Send("v2_adventure_chapter_end_page", "enter");
    ScreenWipeManager::Instance().ReadyToOut();
    title = play->chapter->Title;
    Pictures::Load(rival, play->chapter->Cover, {}, rival.Parent().Size());
    bar->Show(*play->chapter, 0, false);
    returnButton.OnClick(GoHome);
  }

  static void PlayNext(const AdventureChapter& chapter) {
    Tracker::Send("v2_adventure_chapter_end_page", "click_next_chapter");
    SoundManager::Instance().Play(SoundType::Play);
    SceneHelper::TryShowPlayRoomWithLoading(chapter, 1, "home");
  }
  static void GoHome() {
    Tracker::Send("v2_adventure_chapter_end_page", "click_back");
    SoundManager::Instance().Play(SoundType::Back);
    ScreenWipeManager::Instance().FadeIn(SceneHelper::ShowMainList);
  }

  Task<> Start() override {
    const Scope held = result->Rewards.empty() ? Scope() : HoldButtons({returnButton, nextButton});
    ShowNext(co_await Adventure::Instance().Find(Adventure::Instance().Place.ChapterIndex));
    ScreenWipeManager::Instance().FadeOut();
    bar->RunToEnd(kBarSeconds);
    diamonds->Show(result->Diamonds, result->LastDiamonds, result->Multiples);
    beaten.SetActive(
        !ResultDiamondPart::Offered(result->LastDiamonds, result->Multiples));  // the offer needs its place
    SoundManager::Instance().PlayBGM();
    if (result->Rewards.empty()) co_return;
    co_await Delay(kBarSeconds * 1000);
    co_await result->ShowPrizes();
  }

  void ShowNext(Adventure::Chapter chapter) {
    next.SetActive(static_cast<bool>(chapter));
    noNext.SetActive(!chapter);
    const bool goes_on = chapter && !chapter->Sections.empty();
    returnButton.SetActive(goes_on);
    if (!goes_on) nextButton.SetCaption(I18N::Text("ok"));
    nextButton.OnClick([=] { goes_on ? PlayNext(*chapter) : GoHome(); });
    if (!chapter) return;
    nextTitle = chapter->Title;
    Pictures::Load(cover, chapter->Cover, {}, cover.Parent().Size());
    prize->object.SetActive(!chapter->Rewards.empty());
    if (!chapter->Rewards.empty()) prize->Show(chapter->Rewards.front());
  }
};
const SceneType<AdventureEndRoom> kAdventureEndRoom;

}  // namespace
}  // namespace game
