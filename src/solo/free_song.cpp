#include "solo/free_song.h"

#include <cmath>

#include "foundation/app_state.h"
#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/scopes.h"
#include "foundation/sounds.h"
#include "foundation/toast.h"
#include "net/ab_manager.h"
#include "net/app_config_manager.h"
#include "net/network_helper.h"
#include "platform/tree/tween.h"
#include "shell/beginner_guider_helper.h"
#include "shell/boot.h"
#include "shell/places.h"
#include "shell/push.h"
#include "shell/scene_helper.h"
#include "shell/user_info_manager.h"
#include "solo/song_portrait.h"
#include "solo/unlock.h"
#include "songs/play.h"
#include "songs/songs_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

using State = FreePlayModel::State;

const PlayerPrefNormalLong shown_until{"FREE_SONGS_LAST_SHOWN_TIMESTAMP", -1};  // server time, ms
bool shown_in_this_run = false;
bool played_before = false;  // the first run is for singing, not for offers

bool Progressive() { return ABManager::GetFreeSongPolicy() == 1; }
bool Started(const FreePlayModel& offer) { return !offer.Progress || offer.Progress->Current > 0; }

const BootStep kLoad(BootPhase::Player, [] {
  played_before = UserInfoManager::GamePlayCount > 0;
  FreeSong::Instance().Load();
  return Task<>();
});
const Popup kPopup(Popup::Tasks, 0,
                   {.due = [] { return played_before && FreeSong::Instance().Due(); }, .show = ShowFreeSong});

}  // namespace

// --- the offer ---

Task<bool> FreeSong::Load(int retries) {
  for (; stale_ || !Ready || AppState::ServerTime() >= Offer->expiration; --retries) {
    try {
      auto reply = co_await NetworkHelper::SimpleGetRequestAsync<FreePlayModel>("/korvandel/stage/free");
      Take(reply.Status == 1 ? std::move(reply.Data) : std::nullopt);
      co_return true;
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
    if (retries <= 0) co_return false;
    co_await UnscaledDelay(8000);
  }
  co_return true;
}

bool FreeSong::Take(std::optional<FreePlayModel> offer) {
  const auto mark = [](const std::optional<FreePlayModel>& of) {
    if (!of) return std::string();
    const RestrictionModel lock = of->Restriction.value_or(RestrictionModel());
    return of->MetaModel.Sid + " " + std::to_string(lock.UnlockType) + std::to_string(lock.UnlockStatus) + " " +
           (of->Progress ? std::to_string(of->Progress->Current) : "");
  };
  const bool changed = mark(Offer) != mark(offer);
  Offer = std::move(offer);
  stale_ = false;
  Ready = Offer && !Offer->MetaModel.Sid.empty() && Offer->Restriction;
  return changed;
}

Task<bool> FreeSong::Unlock() {
  stale_ = true;
  const StageModel song = *Offer;
  const bool opened = co_await game::Unlock(song, "unlock_1", "daily_free");
  if (opened && Offer && Offer->MetaModel.Sid == song.MetaModel.Sid) Offer->Restriction->UnlockStatus = true;
  co_return opened;
}

bool FreeSong::Due() const {
  const Json& window = ABManager::GetABDict()["launch_daily_song_window"];
  if (window == Json(false) || window.String() == "false" || AppConfigManager::Plain()) return false;
  if (shown_in_this_run || !Ready || Offer->Restriction->UnlockStatus) return false;
  if (Offer->Restriction->UnlockType != RestrictionModel::DailyFree || (Progressive() && !Started(*Offer)))
    return false;
  return shown_until < AppState::ServerTime();
}

// --- its dialog ---

namespace {

class FreeSongDialog : public BaseDialog {
 public:
  bool playing = false;  // he went to play
  void Refresh(bool grown = false);
  void CloseSoon() { closes_in_ = 5; }

 private:
  void Created() override;
  void Frame() override;
  Task<> Play();
  void ShowProgress(const FreePlayProgressModel& progress, bool grown);

  Object song = ui("song"), next = ui("next"), steps = ui("steps");
  SongPortrait* portrait = Open<SongPortrait>(song);
  Image bar = ui("bar");
  Text countDown = ui("countDown"), taken = ui("taken");
  double closes_in_ = 0;  // s, while nothing lies above it
  bool reload_ = true;    // once, when the time is over
};

void FreeSongDialog::Created() {
  Tracker::Send("v2_home_free_song", "enter");
  SongsManager::Instance().FavoritesChanged.Subscribe(this, [] { SongsManager::Instance().RenewFavorites(); });
  doneButton.SetCaption(I18N::Text("free_song_play"));
  cancelButton.SetCaption(I18N::Text("free_song_soon"));
  doneButton.SetTask([this] { return Play(); });
  for (const Button& button : {closeButton, cancelButton})
    button.SetClick([this] {
      Tracker::Send("v2_home_free_song", next.Active() ? "click_come_back_soon" : "click_later");
      PushManager::Offer();
      DismissWithCancelSE();
    });
}

void FreeSongDialog::Refresh(bool grown) {
  const FreePlayModel& offer = *FreeSong::Instance().Offer;
  if (offer.expiration > 0) shown_until = offer.expiration;
  const State state = offer.GetState();
  const bool hidden = state == State::Finished || !Started(offer);
  song.SetActive(!hidden);
  next.SetActive(hidden);
  doneButton.SetActive(state == State::CanGet);
  cancelButton.SetActive(state != State::CanGet);
  steps.SetActive(state != State::Finished && offer.Progress);
  if (offer.Progress) ShowProgress(*offer.Progress, grown);
  taken.SetActive(offer.Unlock.has_value());
  if (offer.Unlock)
    taken = I18N::TextWithArgs("free_song_today",
                               {std::to_string(offer.Unlock->Current), std::to_string(offer.Unlock->Max)});

  SetTitle(I18N::Text(state == State::Finished ? "free_song_next" : "free_song_title"));
  static constexpr const char* kMessages[] = {TextKey("free_song_progress"), TextKey("free_song_message"),
                                              TextKey("free_song_taken")};  // by state
  SetMessage(I18N::Text(kMessages[static_cast<int>(state)]));
  portrait->Show(offer);
}

// The first mark is the start of the bar.
void FreeSongDialog::ShowProgress(const FreePlayProgressModel& progress, bool grown) {
  const auto share = [&](int current) {
    return float(std::max(0, current - 1)) / float(std::max(1, progress.Max - 1));
  };
  const Object marks = steps.Find("marks");
  marks.DestroyChildren();
  for (int i = 0; i < progress.Max; ++i) {
    const Object mark = MakeLayout("FreeSongMark", marks);
    const float place = progress.Max > 1 ? float(i) / float(progress.Max - 1) : 0;
    mark.SetAnchors({place, 0.5f}, {place, 0.5f});
    mark.SetPosition({0, 0});
    const bool last = grown && i == progress.Current - 1;
    mark.Find("lit").SetActive(i < progress.Current && !last);
    if (last) Invoke("mark", i == 0 ? 0.2 : 1, [=] { mark.Find("lit").SetActive(true); });
  }
  bar.SetAmount(share(grown ? progress.Current - 1 : progress.Current));
  if (grown) FillTo(bar, share(progress.Current), 1);
}

void FreeSongDialog::Frame() {
  const auto dialogs = DialogManager::DialogParent().Children();
  if (closes_in_ > 0 && !dialogs.empty() && dialogs.back() == object) {
    closes_in_ -= FrameTime();
    cancelButton.SetCaption(I18N::Text("free_song_soon") + " (" + std::to_string(int(std::ceil(closes_in_))) + ")");
    if (closes_in_ <= 0) return Dismiss();
  }
  if (!FreeSong::Instance().Ready) return Dismiss();  // its day is over, and there is no other one
  const auto& offer = FreeSong::Instance().Offer;
  if (offer->expiration <= 0) return;
  const int64_t seconds = (offer->expiration - AppState::ServerTime()) / 1000;
  if (seconds >= 0) {
    char text[32];
    std::snprintf(text, sizeof(text), "%02d:%02d:%02d", int(seconds / 3600), int(seconds / 60 % 60), int(seconds % 60));
    countDown = text;
  } else if (std::exchange(reload_, false)) {
    ShowFreeSong();  // the next one is there: it fills this dialog anew
  }
}

Task<> FreeSongDialog::Play() {
  PushManager::Offer();
  Tracker::Send("v2_home_free_song", "click_get_play");
  const Scope mask = LoadingDialogDisplayScope();
  const StageModel offer = *FreeSong::Instance().Offer;
  const std::string sid = offer.MetaModel.Sid;
  if (!offer.Restriction->UnlockStatus && !co_await FreeSong::Instance().Unlock()) co_return;
  const auto known = SongsManager::Instance().Find(sid);
  Tracker::SendBoth("push_push_dialog", "click_play", {{"sid", sid}});
  SoundManager::Instance().Play(SoundType::Play);
  playing = true;
  Dismiss();
  SceneHelper::TryShowPlayRoomWithLoading(known ? *known : offer, sid, "home");
}

const AddOn kButton(AddOn::Home, 12, [](Object row) {
  const Button button(MakeLayout("FreeSongButton", row));
  button.SetTask([]() -> Task<> { co_await ShowFreeSong(); });
  FreeSong::Instance().Ready.Subscribe(button.part(), [=](bool ready) { button.SetActive(ready); });
});

}  // namespace

Task<bool> ShowFreeSong() {
  shown_in_this_run = true;
  bool answered = false;
  {
    const Scope mask = LoadingDialogDisplayScope();
    answered = co_await FreeSong::Instance().Load(0);
  }
  if (!FreeSong::Instance().Ready) {  // who has all songs gets none
    if (!answered) ToastManager::Show(I18N::Text("loading_fail_retry_later"));
    co_return true;
  }
  auto* dialog = DialogManager::GetDialog<FreeSongDialog>();
  dialog->Refresh();
  if (!dialog->IsShowing()) dialog->Show();
  auto playing = std::make_shared<bool>(false);
  dialog->OnDismissAction([=] { *playing = dialog->playing; });
  co_await dialog->WaitForDismiss();
  co_return !*playing;
}

Task<> IntroduceFreeSong() {
  if (shown_until >= 0 || Progressive() || AppConfigManager::Plain()) co_return;
  co_await FreeSong::Instance().Load();
  if (FreeSong::Instance().Ready) co_await ShowFreeSong();
}

void ShowFreeSongProgress(const std::optional<FreePlayModel>& offer) {
  auto& today = FreeSong::Instance();
  if (!offer || !Progressive() || AppConfigManager::Plain()) return;
  const Play& play = *Play::Latest;  // the player may have gone on to another one
  const bool page =
      SceneHelper::IsInScene("EndRoom") && play.mode == PlayMode::Stage && play.Meta().Sid != BeginnerGuiderHelper::SID;
  if (!today.Take(offer) || !page || !today.Ready || offer->GetState() == State::Finished || !Started(*offer)) return;
  auto* dialog = DialogManager::GetDialog<FreeSongDialog>();
  dialog->Refresh(true);
  dialog->Show();
  if (offer->GetState() != State::CanGet) dialog->CloseSoon();
}

}  // namespace game
