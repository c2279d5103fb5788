// The tab of the adventure: the section that waits for the player, with those who sing in it.

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "roles/own_roles_manager.h"
#include "shell/places.h"
#include "shell/scene_helper.h"
#include "shell/user_name_manager.h"
#include "shell/user_profile_manager.h"
#include "solo/adventure/chapter_window.h"
#include "songs/adventure_files.h"
#include "stage/decor_manager.h"
#include "stage/menu_stage.h"
#include "stage/stage_figures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {
using namespace platform;

std::string StartText(const AdventureSection& section) {
  if (!section.I18NKey.empty()) return I18N::TextWithArgs(section.I18NKey, section.I18NWords);
  return section.StartText.empty() ? I18N::Text("start_game") : section.StartText;
}

class AdventurePage : public NavigationPage {
  Object info = ui("info"), toBeContinued = ui("toBeContinued");
  Text story = ui("story"), title = ui("title"), artist = ui("artist");
  Button startButton = ui("startButton");
  MenuStage* stage = Object(ui("stage")).Get<MenuStage>();
  ChapterWindow* window = platform::Open<ChapterWindow>(object);
  ScreenWipePresenter* curtain = platform::Open<ScreenWipePresenter>(object);  // until all are in their places
  bool opened_ = false;
  int visits_ = 0;

  void Created() override {
    startButton.OnClick([this] { Begin(); });
    curtain->SetMaterialAmount(1);
    curtain->isFadeIn = true;  // it stays closed until then
    covered = true;
  }

  Task<bool> Enter(BusEvent jump) override {
    const int visit = ++visits_;
    const auto gone = [=, this] { return visit != visits_ || !object.ActiveInTree(); };
    while (!co_await Load()) {
      if (gone()) co_return true;  // the next visit tries again
      if (!co_await Prompt::Retry({})) co_return false;
    }
    if (gone()) co_return true;
    Show();
    const int wanted = std::atoi(jump.QueryParams["chapter_reward"].c_str());
    if (wanted > 0 && co_await Adventure::Instance().Find(wanted)) window->Open(wanted);
    co_return true;
  }

  Task<bool> Load() {
    Adventure& adventure = Adventure::Instance();
    if (adventure.Place.ChapterIndex == 0) co_await UserNameManager::Instance().GetProfileModel(true);
    if (!co_await adventure.Prepare()) co_return false;
    OwnRolesManager::Instance().CleanLoadedPrefabCache();
    DecorManager::Instance().CleanLoadedPrefabCache();
    co_await OwnRolesManager::Instance().TryLoadSelectedPrefabAsync();
    try {
      if (const AdventureSection* setting = adventure.Setting()) co_await SetStage(setting->Stage);
    } catch (const std::exception&) {  // its files were cleared away meanwhile
      ReportError(std::current_exception());
      co_return false;
    }
    co_return true;
  }

  // Stages decide whether the player's own characters may stand on them.
  Task<> SetStage(StageMetaModel song) {
    PlayAssets assets;
    auto bundle = co_await AdventureFiles::OpenStage(song);
    if (bundle) assets.Of<Bundle>() = std::make_shared<Bundle>(std::move(*bundle));
    const StageFigures figures(song, assets);
    const OwnRolesManager& own = OwnRolesManager::Instance();
    const bool stage_first = UserProfileManager::Instance().MatchUserTs();
    const bool own_singer =
        song.assetFlag & StageMetaModel::SupportCustomBF && !(stage_first && own.IsDefaultBfUsing());
    const bool own_partner =
        song.assetFlag & StageMetaModel::SupportCustomGF && !(stage_first && own.IsDefaultGfUsing());
    stage->Follow(&SoundManager::advAudioBGM, Adventure::Instance().Bpm);
    stage->Show({.background = figures.background[0].scene,
                 .rival = figures.boss[0],
                 .singer = own_singer ? nullptr : figures.bf[0],
                 .partner = own_partner ? nullptr : figures.gf[0]});
  }

  void Show() {
    Tracker::Send("v2_adventure_home", "enter");
    SoundManager::Instance().PlayAdvBGM();
    const Adventure& adventure = Adventure::Instance();
    const AdventureSection* section = adventure.Section();
    info.SetActive(section);
    startButton.SetActive(section);
    toBeContinued.SetActive(!section);
    if (section) {
      title = section->Stage.Title;
      artist = section->Stage.Artist;
      story = section->Before ? section->Before->Caption : "";
      startButton.SetCaption(StartText(*section));
    }
    const int chapter = section ? adventure.Place.ChapterIndex : adventure.Place.ChapterIndex - 1;
    if (adventure.Known(chapter)) window->Show(chapter);
    else window->ShowNothing();
    if (!std::exchange(opened_, true))
      curtain->FadeOut([this] {
        curtain->object.SetActive(false);
        covered = false;
      });
  }

  void Begin() {
    Tracker::Send("v2_adventure_home", "click_play");
    const Adventure& adventure = Adventure::Instance();
    if (!adventure.Section()) return;
    SoundManager::Instance().Play(SoundType::Play);
    const auto [chapter, section] = adventure.Place;
    SceneHelper::TryShowPlayRoomWithLoading(*adventure.Known(chapter), section, "home");
  }
};
const MainRoomPage kAdventure(NavigationType::Adventure, [](Object parent) { return Open<AdventurePage>(parent); });

}  // namespace
}  // namespace game
