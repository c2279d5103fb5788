// A run through the arena: a loop around matches, on a link of its own.

#include "battle/load.h"
#include "battle/report.h"
#include "content/downloads.h"
#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "net/app_manager.h"
#include "net/network_helper.h"
#include "online/room.h"
#include "online/waiting.h"
#include "platform/draw/screen.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "shell/iris.h"
#include "shell/purse.h"
#include "shell/season.h"
#include "shell/user_info_manager.h"
#include "versus/arena/arena.h"
#include "versus/hub/recorded_match.h"

namespace game {
namespace {

constexpr ConfigKey<int> kResend{"arena_ws_retry_interval", 3};  // s
constexpr int kOtherRivals = 3;                                  // when one's record or song is damaged
constexpr double kAnswers = 30'000;                              // ms: a silent server ends the run
constexpr double kGrace = 1000;                                  // ms after a countdown's end
constexpr float kBelowVersus = 770;                              // the panel's middle stands so far below it

const PlayerPrefNormalBool kRunning{"Pref.Arena.IsInArenaGame", false};  // a ticket was paid, and its run has not ended
const PlayerPrefNormalString kTicket{"Pref.Arena.LastTicketID", ""};

// Stands on the loading screen, while the song loads.
class ArenaPanel : public View {
 public:
  Task<ArenaChoice> Ask(ArenaRound round, int number) {
    title = I18N::TextWithArgs("arena_round_num", {std::to_string(number)});
    keep = I18N::Text("arena_keep_escape");
    kept = std::to_string(round.prize);
    get = I18N::Text("arena_get_challenge");
    gotten = std::to_string(round.prize + round.next_prize);
    Pulse();
    const int64_t began = AppState::ServerTime();
    auto choice = ArenaChoice::None;
    while (choice == ArenaChoice::None) {
      title.SetPosition({0, CanvasSize().y - kBelowVersus});  // also in a window that has just got another shape
      const double ms = double(AppState::ServerTime() - began);
      choice = round.Decide(ms, pressed);
      left = I18N::TextWithArgs("arena_escape_with_time",
                                {std::to_string(std::max(0L, std::lround((round.countdown - ms) / 1000)))});
      co_await NextFrame();
    }
    Answer(choice);
    waits.SetActive(false);
    co_return choice;
  }

 private:
  void Created() override {
    sing.OnClick([this] { Answer(ArenaChoice::Sing); });
    escape.OnClick([this] { Answer(ArenaChoice::Escape); });
  }
  void Answer(ArenaChoice answer) {
    if (pressed == ArenaChoice::None) pressed = answer;
    for (const Button& button : {sing, escape}) button.SetActive(false);
    waits.SetActive(true);
  }
  Task<> Pulse() {
    while (true) {
      co_await ScaleTo(sing, 0.94f, 0.52);
      co_await ScaleTo(sing, 1, 0.52);
    }
  }

  Button sing = ui("sing"), escape = ui("escape");
  Text get = ui("get"), gotten = ui("gotten"), keep = ui("keep"), kept = ui("kept"), left = ui("left"),
       waits = ui("waits"), title = ui("number");
  ArenaChoice pressed = ArenaChoice::None;
};

class ArenaRun : public Owner {
 public:
  explicit ArenaRun(const Arena& arena)
      : wins_(arena.record.wins),
        link_(arena.url, {{"season_id", std::to_string(AppState::SeasonID())}},
              {.first = LinkRules::Until::Open, .again = LinkRules::Until::Open, .resend = 1000 * kResend()}) {
    GameRoom::Now = {.link = Ref(&link_), .refer = "arena", .met = FactsOf(AppLocation::VSArena).met};
    link_.Received.Subscribe(this, [this](const Message& message) {
      if (message.type == WSMessageType::Arena_Error) Fail(message);
    });
  }
  ~ArenaRun() override {
    EndTasks();
    GameRoom::Now = {};
  }

  Task<> Buy(int cost) {
    kTicket = "";
    co_await link_.Open();
    const Message offer = co_await Ask(WSMessageType::Arena_PrePurchaseTicket);
    kTicket = GameRoom::Now.token = offer.token;
    link_.SetRoom(offer.token, 0, {});
    const Scope running = Purse::Running();
    kRunning = true;                 // the answer may be lost,
    PlayerPrefsSaveManager::Save();  // and the game end at any time
    try {
      co_await Ask(WSMessageType::Arena_PurchaseTicketConfirm);
    } catch (const ServerException&) {
      kRunning = false;
      throw;
    } catch (const TimeoutError&) {
      UserInfoManager::Instance().LoadFetchAsync();  // it may have been paid
      throw;
    }
    UserInfoManager::Instance().AddDiamond(-cost);
  }

  // To the last round. Who leaves early finds his prize on the tab.
  Task<> Play() {
    std::exception_ptr failure;
    try {
      while (state_.Status == ArenaStatus::Continue) co_await Sing();
      kRunning = false;
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    if (failure) ReportError(failure);
    Finish(failure ? std::nullopt : std::optional(state_), DialogTool::WordsOf(failure));
  }

 private:
  // It ends the run, whether it answers something or not.
  void Fail(const Message& message) {
    const auto error = FromJson<WSArenaErrorModel>(message.payload.Path("event_detail.error"));
    refused_ = std::make_exception_ptr(ServerException(error.Code, error.Text));
    if (const auto match = match_.lock()) match->Leave(refused_);
  }

  // Answers have the next number.
  Task<Message> Ask(WSMessageType type, Json payload = Json::Object{}) {
    Task<Message> asked = link_.Ask(type, payload.Set("round_index", state_.RoundIndex));
    const Scope ends([&] {
      if (!asked.Ended()) asked.Cancel();
    });
    co_await UntilWithin(kAnswers, [&] { return asked.Ended() || refused_; });
    if (refused_) std::rethrow_exception(refused_);
    Message reply = co_await asked;
    const Json& told = reply.payload["event_detail"];
    if (int(reply.type) != int(type) + 1) throw UnexpectedException("the arena answered something else");
    for (const Json* state : {&told["arena_state"], &told["result"]["arena_state"]})
      if (!state->IsNull()) state_ = FromJson<ArenaPendingInfoModel>(*state);
    co_return reply;
  }

  Task<> Sing() {
    std::exception_ptr why;
    for (int retry = 0; retry <= kOtherRivals; ++retry) {
      const auto match = co_await Find(retry);
      choice_ = ArenaChoice::None;
      why = co_await PlayThrough(match);
      if (!why || !IsDamaged(why)) break;
    }
    if (why) std::rethrow_exception(why);
    if (choice_ == ArenaChoice::Sing) co_return;  // his report has brought the state
    {
      const Scope mask = Prompt::LoadingMask();
      co_await Ask(choice_ == ArenaChoice::Escape ? WSMessageType::Arena_Escape
                                                  : WSMessageType::Arena_AttemptNextRound);
    }
    if (choice_ != ArenaChoice::RivalGone) co_return;
    auto* told = DialogTool::CreateAlertDialog({.message = I18N::Text("arena_rival_escaped")});
    told->Show();
    co_await told->WaitForDismiss();
  }
  static bool IsDamaged(const std::exception_ptr& why) {
    try {
      std::rethrow_exception(why);
    } catch (const MD5Exception&) {
      return true;
    } catch (const HttpError& failed) {
      return failed.result.status == 404;
    } catch (...) {
      return false;
    }
  }

  Task<std::shared_ptr<Match>> Find(int retry) {
    const Scope mask = Prompt::LoadingMask();
    Json extra = Json::Object{};
    if (retry > 0) extra.Set("retry_count", retry).Set("match_id", match_id_);
    const Message reply = co_await Ask(WSMessageType::Arena_Match, Json::Object{{"extra", extra}});
    const Json& told = reply.payload["event_detail"]["match"];
    const auto info = FromJson<VSMatchInfoModel>(told);
    if (info.MatchID.empty() || !info.Rival || !info.Stage) throw NoResponseException("no rival in the arena");
    match_id_ = info.MatchID;

    const auto match = AgainstRecord(info, told);
    match_ = match;
    match->mode = PlayMode::Arena;
    match->label = "arena";
    match->fighters[0].arena_wins = wins_;
    match->fighters[1].arena_wins = static_cast<int>(told.Path("rival_info_v2.arena_info.win_count").Int());
    match->load = [run = Ref(this), round = FromJson<ArenaRound>(told["arena_info"])](Object more, auto progress) {
      return Load(run, round, more, std::move(progress));
    };
    match->report = [run = Ref(this)](Json play) { return Report(run, std::move(play)); };
    match->next = [] {
      AppManager::ChangeLocation(AppLocation::VSArena, GameLocation::PlayRoomResult);
      GoThroughIris("VersusPlayRoomEnd");
    };
    AppManager::ChangeLocation(AppLocation::VSArena, GameLocation::Loading);
    co_return match;
  }

  static Task<> Load(Ref<ArenaRun> run, ArenaRound round, Object more, std::function<void(float)> progress) {
    const Task<> decides = Decide(run, round, more);
    co_await LoadMatch(Match::Current, progress);
    co_await decides;
  }
  static Task<> Decide(Ref<ArenaRun> run, ArenaRound round, Object more) {
    const ArenaChoice choice = co_await Open<ArenaPanel>(more)->Ask(round, run ? run->state_.RoundIndex + 1 : 1);
    if (run) run->choice_ = choice;
    if (choice != ArenaChoice::Sing) Match::Current->Leave();
  }

  static Task<Json> Report(Ref<ArenaRun> run, Json play) {
    const Scope waiting = ShowWaiting(I18N::Text("vs_online_waiting_battle_result"), {});
    std::exception_ptr failure;
    try {
      if (!run) throw Cancelled();
      const Json record = play;
      play.Remove("process");
      const Message reply = co_await run->Ask(WSMessageType::Arena_ReportResult, Json::Object{{"result", play}});
      UploadRecord(record);
      co_return reply.payload["event_detail"]["result"];
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    Match::Current->Leave(failure);
    co_return Json();
  }

  static void Finish(std::optional<ArenaPendingInfoModel> ended, const std::string& why);

  const int wins_;  // of all runs before
  Link link_;
  ArenaPendingInfoModel state_;
  ArenaChoice choice_ = ArenaChoice::None;
  std::string match_id_;
  std::weak_ptr<Match> match_;
  std::exception_ptr refused_;  // the server has ended the run
};
std::unique_ptr<ArenaRun> run;

Task<> BackToArena(ArenaPendingInfoModel ended) {
  co_await Until([] { return ActiveScene() == "MainRoom"; });
  co_await ShowArena(ended);
}

void ArenaRun::Finish(std::optional<ArenaPendingInfoModel> ended, const std::string& why) {
  Bury(std::move(run));
  Rooms::Instance().BackToTab(ended || !why.empty() ? why : I18N::Text("vs_return_by_load_fail"));
  if (ended) BackToArena(*ended);
}

const Scope kSettle = Seasons::Fetched.Subscribe([] { SettleArena(); });
const Scope kForget = AppEvents::AccountSwitch.On(20, [] {
  if (run) Bury(std::move(run));  // the next season's reply settles it
});

}  // namespace

ArenaChoice ArenaRound::Decide(double ms, ArenaChoice pressed) const {
  if (pressed == ArenaChoice::Escape) return pressed;
  if (rival_escapes && ms >= rival_decides + kGrace) return ArenaChoice::RivalGone;
  if (pressed == ArenaChoice::None) return ms >= countdown + kGrace ? ArenaChoice::Escape : pressed;
  return !rival_escapes && ms >= rival_decides ? pressed : ArenaChoice::None;
}

bool ArenaSettled() { return !kRunning || run; }
Task<> SettleArena() {
  if (ArenaSettled()) co_return;
  const Json body = Json::Object{
      {"client_id", NetworkHelper::GetNewClientID()}, {"type", 3}, {"action_type", 3}, {"ticket_id", kTicket.Get()}};
  try {
    co_await NetworkHelper::SimplePostRequestAsync<Json>("/korvandel/battle/match/action", {}, body);
    co_await UserInfoManager::Instance().FetchAsync();  // nobody may have heard that the ticket was paid
    kRunning = false;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}
Task<> EnterArena(Arena arena) {
  if (arena.url.empty()) throw NoResponseException("the arena has no address");
  run = std::make_unique<ArenaRun>(arena);
  try {
    co_await run->Buy(arena.tickets.Cost().value_or(0));
  } catch (...) {
    Bury(std::move(run));
    throw;
  }
  run->Play();
}

}  // namespace game
