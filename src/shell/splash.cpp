// The first screen: it starts everything up, and leads to the main room.

#include <algorithm>
#include <array>

#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "foundation/screen_helpers.h"
#include "foundation/sounds.h"
#include "foundation/utilities.h"
#include "models/replies.h"
#include "net/ab_manager.h"
#include "net/app_config_manager.h"
#include "net/app_dynamic_config_manager.h"
#include "net/app_init.h"
#include "net/app_run_helper.h"
#include "net/network_helper.h"
#include "net/time_correction.h"
#include "net/udid_manager.h"
#include "platform/data/files.h"
#include "platform/data/preferences.h"
#include "platform/system/device.h"
#include "platform/system/services.h"
#include "platform/tree/scene.h"
#include "shell/app_status.h"
#include "shell/beginner_guider_helper.h"
#include "shell/boot.h"
#include "shell/login_manager.h"
#include "shell/scene_helper.h"
#include "telemetry/ad_helper.h"
#include "telemetry/ad_network.h"
#include "telemetry/crash_report_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kConfigurationTimeout = 6;  // s; the last one received will do
constexpr ConfigKey<int> kSoundBuffer{"audio_dsp_buffer", 512};
constexpr double kVariantsWait = 10000, kTitleTime = 750;  // ms
constexpr float kFall = 1040, kPace = 1.15f;               // units; shares per second
constexpr int64_t kOneDayLater = 86401000;                 // ms

std::multimap<BootPhase, std::function<Task<>()>>& Steps() {
  static std::multimap<BootPhase, std::function<Task<>()>> steps;
  return steps;
}

Task<> RunPhase(BootPhase phase) {
  std::vector<Task<>> running;
  for (auto [step, end] = Steps().equal_range(phase); step != end; ++step) running.push_back(step->second());
  return All(std::move(running));
}

// Once in each run of the program, however often the game starts anew.
bool BeginRun() {
  AppRunHelper::Init();
  OnWorker([directory = PersistentDirectory()] { DeleteAbandoned(directory); });
  return true;
}

// The experiments decide what requests carry. Those of an earlier run will do.
Task<> WaitForVariants() {
  try {
    co_await UntilWithin(kVariantsWait, [] { return ABManager::FetchedFinishedOnce(); });
  } catch (const TimeoutError&) {
    ABManager::ForceSetFetchFinishedOnce();
  }
}

// The player is asked in the first run. Without an answer of the server the stored flag holds.
Task<> SettleConsent() {
  if (AppRunHelper::LaunchCount <= 1) SetAdConsent(co_await OutsideServices().AskConsent());
  try {
    const auto reply = co_await NetworkHelper::SimpleGetRequestAsync<InitConfigModel>("/common/init/config");
    if (reply.Data) AppInitHelper::SetGDPR(reply.Data->GDPR);
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

// Tells the attribution once that the player has come back.
void TellDayOne() {
  const int64_t now = BaseUtilities::GetTimeStamp();
  if (AppRunHelper::FirstLaunchTime() < 0) AppRunHelper::SetFirstLaunchTime(now);
  if (now - AppRunHelper::FirstLaunchTime() >= kOneDayLater) Tracker::SendAFOnce("day_one_retention");
}

void SetUpSound() {
  const std::string shake = SoundManager::SettingKeyStr(SettingItem::Shake);
  if (!PlayerPrefsSaveManager::HasIntKey(shake)) PlayerPrefsSaveManager::SetInt(shake, 0);
  SoundManager::SetMixerBySettings();
  SetSoundBuffer(kSoundBuffer());
}

// May the player see an advertisement first? One that is still on its way gets a little time.
Task<bool> BeginsWithAd() {
  if (SceneHelper::GetSceneShownCount("Splash") >= 2 || !ADHelper::IsColdOpenADEnable()) co_return false;
  if (!ADHelper::CanShowOpenAds("cold")) co_return false;
  try {
    co_await UntilWithin(double(ABManager::GetOpenADMaxWaitDuration()) * 1000,
                         [] { return ADHelper::IsReady(ADPlacement::open); });
  } catch (const TimeoutError&) {
    co_return false;
  }
  co_return true;
}

bool IsLoginRefused(std::exception_ptr error) {
  try {
    std::rethrow_exception(error);
  } catch (const ServerException& refused) {
    return refused.ErrorCode == static_cast<int>(ResponseErrorCode::LOGIN_INVALID) ||
           refused.ErrorCode == static_cast<int>(ResponseErrorCode::AUID_INVALID);
  } catch (...) {
    return false;
  }
}

// A note that falls to its key.
struct Lane {
  Object note, lit;
  Image part;
  explicit Lane(Object lane) : note(lane.Find("note")), lit(lane.Find("lit")), part(lane.FindBelow("share")) {}
  void Show(float share) const {
    note.SetPosition({0, (1 - share) * kFall});
    note.SetActive(share > 0 && share < 1);
    lit.SetActive(share >= 1);
    part.SetAmount(share);
  }
};

class Splash : public View {
  Text title = ui("title");
  std::array<Lane, 4> lanes{Lane(ui("lane0")), Lane(ui("lane1")), Lane(ui("lane2")), Lane(ui("lane3"))};
  float reached_ = 0, shown_ = 0;  // shares of the start; the picture follows at its own pace

  void Created() override {
    InputHelper::CloseMultiTouch();
    PlayerPrefsSaveManager::ReadData();
    HintTagHelper::Init();
    BaseUtilities::TrySaveLastVersionValue();
    [[maybe_unused]] static const bool begun = BeginRun();
    KeepScreenAwake(true);
    SceneHelper::WatchScenes();
    AppStatus::Instance();
    ABManager::Init();
  }

  Task<> Start() override {
    title = Device().product_name;
    Boot();
    return {};
  }

  void Frame() override {
    shown_ = std::min(reached_, shown_ + static_cast<float>(FrameTime()) * kPace);
    for (size_t i = 0; i < lanes.size(); ++i) lanes[i].Show(std::clamp(shown_ * lanes.size() - i, 0.f, 1.f));
  }

  // It ends with the screen: a restart in the middle begins another one.
  Task<> Boot() {
    std::exception_ptr error;
    try {
      reached_ = shown_ = 0;
      co_await LoadAll();
      PlayerPrefsSaveManager::Save();
      if (!BeginnerGuiderHelper::Showed() && co_await BeginnerGuiderHelper::Open()) co_return;
      const bool ad = co_await BeginsWithAd();
      SceneLoad main_room = LoadScene("MainRoom", true);
      reached_ = 1;
      co_await Delay(kTitleTime);
      if (ad) {
        Tracker::Send("v2_ad_open_cold_ad_open_show", "ad_open_encount");
        co_await ADHelper::Watch(ADPlacement::open);
      }
      main_room.Activate();
      co_return;
    } catch (const std::exception&) {
      error = std::current_exception();
    }
    if (IsLoginRefused(error)) LoginManager::Instance().ShowLoginInvalidDialogWithCleanAUID();
    else AskToRetry(error);
  }

  Task<> LoadAll() {
    const Task<> sounds = SEPlayer::Instance().LoadClips(ContentDirectory() + "/sounds");
    const Task<> consent = SettleConsent();
    TellDayOne();
    co_await WaitForVariants();
    co_await UDIDManager::TryFetchAsync();
    Tracker::SetupLogger();
    CrashReportHelper::Init();
    StartAds();
    reached_ = 0.3f;
    co_await TimeCorrectionManager::FetchServerTimeDeltaAsync();  // the configurations depend on it
    co_await All({AppConfigManager::DidFinishLaunchAsync(kConfigurationTimeout),
                  AppDynamicConfigManager::DidFinishLaunchAsync(kConfigurationTimeout)});
    SetUpSound();
    reached_ = 0.5f;
    co_await RunPhase(BootPhase::Known);
    reached_ = 0.7f;
    co_await RunPhase(BootPhase::Player);
    if (AppInitHelper::NeedAwaitGDPR()) co_await consent;
    co_await sounds;
  }

  void AskToRetry(std::exception_ptr error) {
    auto* dialog = DialogTool::CreateErrorDialog(error, {.doneAction = [self = Ref(this)] {
                                                   if (self) self->Boot();
                                                 }});
    dialog->closeButton.SetActive(false);  // there is nowhere else to go
    dialog->Show();
  }
};
const SceneType<Splash> kSplash;

}  // namespace

BootStep::BootStep(BootPhase phase, std::function<Task<>()> run) { Steps().emplace(phase, std::move(run)); }

}  // namespace game
