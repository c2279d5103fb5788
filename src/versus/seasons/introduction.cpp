// A season introduces itself: a few pages, each with a picture or a film and a sentence, and music behind them.

#include "versus/seasons/introduction.h"

#include "content/downloads.h"
#include "content/net_prefab.h"
#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "foundation/sounds.h"
#include "models/player.h"
#include "net/app_config_manager.h"
#include "net/app_dynamic_config_manager.h"
#include "online/interruptions.h"
#include "platform/tree/tween.h"
#include "platform/video/video.h"
#include "shell/places.h"
#include "shell/widgets/players.h"
#include "songs/cipher.h"
#include "telemetry/tracker.h"
#include "versus/ranked/rank_text.h"

namespace game {
namespace {

// Brings an enciphered file, and gives the path of a readable copy.
Task<std::string> Bring(RemoteLocationModel file, std::string name) {
  const std::string directory = AssetPathCenter::IntroducePagesDownloadAssetsDirectory;
  const std::string kept = co_await AssetUtils::LoadBundleAsPathAsync(file, directory);
  const std::string bytes = co_await DecryptorAsync(GetFileName(file.URLStr), co_await OnWorker([=] { return ReadFile(kept); }));
  const std::string path = TemporaryDirectory() + "/introduction_" + name;
  co_await OnWorker([=] { WriteFile(path, bytes); });
  co_return path;
}

class SeasonIntroduction : public BaseDialog {
 public:
  void Begin(SeasonGuideModel shown) {
    guide = std::move(shown);
    next.SetClick([this] { pressed = true; });
    skip.SetClick([this] {
      Tracker::Send("v2_battle_mode_season_introduction", "click_skip");
      DismissWithOKSE();
    });
    Run();
    PlayMusic();
  }

 private:
  void Destroyed() override { music.Stop(); }

  Task<> Run() {
    for (size_t page = 0; page < guide.Pages.size(); ++page) {
      count = std::to_string(page + 1) + " / " + std::to_string(guide.Pages.size());
      Turn(guide.Pages[page], page);
      next.SetActive(false);
      co_await Delay(std::max(guide.Pages[page].ButtonDelayTs, 600));
      next.SetActive(true);
      pressed = false;
      co_await Until([this] { return pressed; });
      SoundManager::Instance().Play(SoundType::Next);
    }
    Dismiss();
  }

  void Turn(const SingleDisplayPages& page, size_t number) {
    title = page.Title;
    title.SetColor(ParseColor(page.ColorTitle).value_or(Color()));
    next.SetCaption(page.ButtonText);
    content.SetAlpha(0);
    FadeTo(content, 1, 0.35, Ease::OutCubic);
    film->Stop();
    film->object.SetActive(false);
    if (page.RemotePrefabOverride) picture->Load(page.RemotePrefabOverride->Android, page.RemotePrefabOverride->Name);
    if (page.Resource) ShowFilm(page, number);
    names.DestroyChildren();
    for (const Json& card : page.NameBoxes) {
      const auto player = FromJson<PlayerInfoModel>(card);
      Open<PlayerRow>(names)->Show(player, player.RankInfo ? RankText(*player.RankInfo) : "");
    }
  }

  // Until it is there, and without it, the picture shows.
  Task<> ShowFilm(SingleDisplayPages page, size_t number) {
    try {
      const std::string path = co_await Bring(*page.Resource, std::to_string(number) + ".mp4");
      if (title.Get() != page.Title) co_return;  // the player has gone on
      film->SetLoop(page.IsLoop);
      film->SetSource(path);
      film->object.SetActive(true);
      film->Play();
    } catch (const std::exception&) { ReportError(std::current_exception()); }
  }

  Task<> PlayMusic() {
    if (!guide.Dialog || !guide.Dialog->BackgroundMusic) co_return;
    try {
      music.SetClip(co_await LoadAudio(co_await Bring(*guide.Dialog->BackgroundMusic, "music.mp3")));
      silence = SoundManager::Instance().AcquireMuteSection();
      music.SetGroup(GroupName(MixerGroupType::BGM));
      music.SetVolume(SoundManager::IsEnableForType(SettingItem::Voice) ? 1 : 0);
      music.PlayAt(0);
    } catch (const std::exception&) { ReportError(std::current_exception()); }
  }

  SeasonGuideModel guide;
  Object content = ui("content"), names = ui("names");
  NetPrefab* picture = Object(ui("picture")).Add<NetPrefab>();
  VideoPlayer* film = Object(ui("film")).Add<VideoPlayer>();
  Text title = ui("title"), count = ui("count");
  Button next = ui("next"), skip = ui("skip");
  AudioSource music;
  Scope silence;
  const Scope alone = KeepOthersOut();
  bool pressed = false;
};

bool Due() {
  const int season = AppState::SeasonID();
  return season > 0 && HintTagHelper::CurrentModel.ShowedIntroduceDialog != season && !AppConfigManager::SHMS() &&
         AppDynamicConfigManager::TryGetSeasonGuideModel(season).has_value();
}
Task<bool> ShowOnce() {
  HintTagHelper::CurrentModel.ShowedIntroduceDialog = AppState::SeasonID();
  co_await IntroduceSeason();
  co_return true;
}
const Popup kIntroduction(Popup::Versus, 0, {.due = Due, .show = ShowOnce});

}  // namespace

Task<> IntroduceSeason() {
  const auto guide = AppDynamicConfigManager::TryGetSeasonGuideModel(AppState::SeasonID());
  if (!guide || guide->Pages.empty()) co_return;
  auto* dialog = DialogManager::GetDialog<SeasonIntroduction>();
  dialog->Begin(*guide);
  dialog->Show();
  co_await dialog->WaitForDismiss();
}

}  // namespace game
