// A season introduces itself: a few pages, each with a picture or a film and a sentence, and music behind them.

#include "versus/seasons/introduction.h"

#include <algorithm>

#include "content/net_prefab.h"
#include "foundation/app_state.h"
#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/languages.h"
#include "foundation/sounds.h"
#include "models/player.h"
#include "net/app_dynamic_config_manager.h"
#include "net/exception_helper.h"
#include "online/interruptions.h"
#include "platform/tree/tween.h"
#include "platform/video/video.h"
#include "shell/places.h"
#include "shell/widgets/players.h"
#include "shell/widgets/rank_text.h"
#include "stage/entry_effects.h"
#include "telemetry/tracker.h"
#include "versus/seasons/media.h"

namespace game {
namespace {

constexpr float kMusicFade = 0.5f;                     // s
constexpr double kTurn = 0.4, kToBlack = 1;            // s
constexpr double kNextSlides = 0.7, kNextArrives = 2;  // s from one player to the next
constexpr float kOutside = -6;                         // left of the screen, in units of the stage

class IntroductionPage : public View {
 public:
  void Show(SingleDisplayPages shown, int of_season) {
    page = std::move(shown);
    season = of_season;
    words.SetParent(page.DisplayTypeValue == SingleDisplayPages::DisplayType::VideoTitleUp ? above : below);
    Say(page.Title);
    title.SetColor(ParseColor(page.ColorTitle).value_or(Color()));
    film->prepared.Subscribe(this, [this] {
      film->object.SetScale(std::max(1.f, CanvasSize().y / film->object.Size().y));  // to the edges of tall screens
      film->object.SetActive(true);
    });
    film->sound.SetGroup(GroupName(MixerGroupType::BGM));
    film->sound.SetMute(!SoundManager::IsEnableForType(SettingItem::Voice));
    ShowFilm();
    ShowPicture();
  }

 private:
  void Say(const std::string& text) { title = LocalizationManager::ReplacePlaceHolder(text, {std::to_string(season)}); }

  void ShowFilm() {  // over the picture, as soon as there is a frame
    film->SetLoop(page.IsLoop);
    film->SetSource(SeasonMedia::PathOf(page.Resource));
    film->Play();
  }

  // The players of the page come one after the other. Where the picture has places for them, they are seen to: below
  // `sliding` from the left, below `arriving` with the light of their rank, or as gods, where there is an aura for one.
  Task<> ShowPicture() {
    Object shown;
    if (const auto& look = page.RemotePrefabOverride) shown = co_await picture->Load(look->Android, look->Name);
    const auto sliding = shown.FindBelow("sliding").Children(), arriving = shown.FindBelow("arriving").Children();
    const double pause = arriving.empty() ? kNextSlides : kNextArrives;
    for (const auto* places : {&sliding, &arriving})
      for (size_t i = page.NameBoxes.size(); i < places->size(); ++i) (*places)[i].SetActive(false);
    for (size_t i = 0; i < page.NameBoxes.size(); ++i) {
      const auto player = FromJson<PlayerInfoModel>(page.NameBoxes[i]);
      const double start = 0.4 + pause * static_cast<double>(i);
      ShowPlayer(player, i, start);
      if (i < sliding.size()) SlideIn(sliding[i], start);
      if (i < arriving.size()) ArriveAt(arriving[i], player.RankInfo.value_or(VSRankModel()).GetRank(), start);
    }
  }
  static void SlideIn(Object figure, double start) {
    const float x = figure.Position().x;
    figure.SetPosition({kOutside, figure.Position().y});
    MoveXTo(figure, x, kNextSlides).After(start);
  }
  Task<> ArriveAt(Object place, Ranks rank, double start) {  // the place has the name of who stands there
    const Ref<RoleDecorContainer> singer = Object::Make("singer", place).Add<RoleDecorContainer>();
    singer->object.SetPosition(singer->UpdateRoleFromPrefab(Template::Find(place.Name()), true).Position() * -1);
    place.SetActive(false);
    const char* const way = place.Find("GodsAura") ? EntryEffectModel::GOD_ENTRY_EFID : EntryEffectModel::RANK_EFID;
    const auto light = co_await LoadEntryEffect(EntryEffectModel{.EFID = way}, rank);
    co_await Delay(start * 1000);
    place.SetActive(true);
    co_await Arrive(singer, {light}, false);
  }

  Task<> ShowPlayer(PlayerInfoModel player, size_t place, double start) {  // with a thump
    PlayerRow* row = Open<PlayerRow>(names);
    row->Show(player, player.RankInfo ? RankText(*player.RankInfo) : "");
    row->object.SetAlpha(0);
    row->object.SetScale(4);
    row->object.SetAngle(place % 2 == 0 ? 20 : -20);
    co_await FadeTo(row->object, 1, 0.4, Ease::InQuad)
        .With(ScaleTo(row->object, 1, 0.4, Ease::InQuad))
        .With(RotateTo(row->object, 0, 0.4, Ease::InQuad))
        .After(start);
    SoundManager::Instance().Play(SoundType::UpStar);
  }

  void Frame() override {  // the title changes with the film, in each of its rounds
    const double now = film->Position();
    if (now < film_time) told = 0;
    film_time = now;
    for (; told < page.TitleTimeLine.size() && now > page.TitleTimeLine[told].Time; ++told) {
      const std::string& text = page.TitleTimeLine[told].Title;
      Say(text.empty() ? page.Title : text);
    }
  }

  SingleDisplayPages page;
  int season = 0;
  Object names = ui("names"), words = ui("words"), above = ui("above"), below = ui("below");
  NetPrefab* picture = Object(ui("picture")).Add<NetPrefab>();
  VideoPlayer* film = Object(ui("film")).Add<VideoPlayer>();
  Text title = ui("title");
  size_t told = 0;  // titles of the film's present round
  double film_time = 0;
};

// It comes and goes through black.
class SeasonIntroduction : public BaseDialog {
 public:
  void Begin(SeasonGuideModel shown) {
    guide = std::move(shown);
    next.SetClick([this] { pressed = true; });
    skip.SetClick([this] {
      Tracker::Send("v2_battle_mode_open_video", "click_skip");
      SoundManager::Instance().Play(SoundType::Next);
      Close();
    });
    if (guide.Dialog && guide.Dialog->RemoteBackgroundPrefabOverride) {
      const RemoteBundleItemModel& behind = *guide.Dialog->RemoteBackgroundPrefabOverride;
      ground->Load(behind.Android, behind.Name);
    }
  }
  bool seen = false;  // what lies below shows again

 private:
  void Appear() override {
    stage.SetActive(false);
    ThroughBlack([this] {
      stage.SetActive(true);
      Run();
      PlayMusic();
    });
  }
  void Close() {
    if (std::exchange(closing, true)) return;
    ThroughBlack([this] {
      stage.SetActive(false);
      seen = true;
    }).Call([this] { Dismiss(); });
  }
  Tween ThroughBlack(std::function<void()> change) {
    black.SetActive(true);
    black.SetAlpha(0);
    return FadeTo(black, 1, kToBlack, Ease::Linear)
        .Hold(0.2)
        .Call(std::move(change))
        .Next(FadeTo(black, 0, kToBlack, Ease::Linear))
        .Call([this] { black.SetActive(false); });
  }
  void Destroyed() override { music.Stop(); }

  Task<> Run() {
    for (size_t number = 0; number < guide.Pages.size(); ++number) {
      count = std::to_string(number + 1) + " / " + std::to_string(guide.Pages.size());
      skip.SetActive(number > 0 && number + 1 < guide.Pages.size());
      Turn(guide.Pages[number]);
      co_await Delay(guide.Pages[number].ButtonDelayTs);
      pressed = false;
      co_await Until([this] { return pressed; });
      SoundManager::Instance().Play(SoundType::Next);
      if (number == 0) Tracker::Send("v2_battle_mode_open_video", "tab_open_new_season");
    }
    Close();
  }

  void Turn(const SingleDisplayPages& page) {  // one fades into the other
    next.SetCaption(page.ButtonText.empty() ? I18N::Text("intro_next") : page.ButtonText);
    muted = page.MuteBGM;
    for (const Object& before : pages.Children())
      FadeTo(before, 0, kTurn, Ease::Linear).OnEnd([before] { before.Destroy(); });
    auto* coming = Open<IntroductionPage>(pages);
    coming->Show(page, guide.Season);
    coming->object.SetAlpha(0);
    FadeTo(coming->object, 1, kTurn, Ease::Linear);
  }

  void Frame() override {
    const float wanted = !muted && !closing && SoundManager::IsEnableForType(SettingItem::Voice) ? 1 : 0;
    const float step = static_cast<float>(FrameTime()) / kMusicFade;
    music.SetVolume(music.Volume() + std::clamp(wanted - music.Volume(), -step, step));
  }

  Task<> PlayMusic() {
    const std::string path = guide.Dialog ? SeasonMedia::PathOf(guide.Dialog->BackgroundMusic) : "";
    if (path.empty()) co_return;
    try {
      music.SetClip(co_await LoadAudio(path));
      music.SetGroup(kBehindMenus);
      music.SetVolume(0);
      music.SetLoop(true);
      music.Play();
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
  }

  SeasonGuideModel guide;
  Object stage = ui("stage"), pages = ui("pages"), black = ui("black");
  NetPrefab* ground = Object(ui("ground")).Add<NetPrefab>();
  Text count = ui("count");
  Button next = ui("next"), skip = ui("skip");
  AudioSource music;
  const Scope silence = SoundManager::Instance().AcquireMuteSection();
  const Scope alone = KeepOthersOut();
  bool pressed = false, muted = false, closing = false;
};

Task<> UntilSeen(Ref<SeasonIntroduction> shown) {
  co_await Until([=] { return !shown || shown->seen; });
}

}  // namespace

Task<> IntroduceSeason() {
  const auto guide = AppDynamicConfigManager::TryGetSeasonGuideModel(AppState::SeasonID());
  if (!guide || guide->Pages.empty()) co_return;
  const bool ready = co_await ExceptionHelper::ManualRetry([=] { return SeasonMedia::Bring(*guide); });
  if (!AtATab()) co_return;  // it comes when he is back
  HintTagModel& seen = HintTagHelper::CurrentModel;
  seen.ShowedIntroduceVideo = seen.ShowedIntroduceDialog = guide->Season;  // also when the player gives up
  HintTagHelper::Save();
  if (!ready) co_return;
  auto* dialog = DialogManager::GetDialog<SeasonIntroduction>();
  dialog->Begin(*guide);
  dialog->Show();
  co_await UntilSeen(dialog);
}

Task<> IntroduceNewSeason(Object tab) {
  if (DialogManager::IsDialogShowing<SeasonIntroduction>())
    co_return co_await UntilSeen(DialogManager::GetDialog<SeasonIntroduction>());
  if (HintTagHelper::CurrentModel.ShowedIntroduceVideo == AppState::SeasonID()) co_return;
  co_await UntilNoDialog();  // first he reads why he is back
  if (AtATab(tab)) co_await IntroduceSeason();
}

}  // namespace game
