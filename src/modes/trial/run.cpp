// A climb is match after match against the gods' records, a recording one after another until the god is content.

#include "battle/load.h"
#include "battle/player_card.h"
#include "battle/report.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "modes/trial/deeds.h"
#include "modes/trial/god.h"
#include "modes/trial/opinions.h"
#include "modes/trial/tower.h"
#include "net/app_manager.h"
#include "net/exception_helper.h"
#include "platform/data/digest.h"
#include "playroom/gamepad.h"
#include "shell/iris.h"
#include "shell/widgets/players.h"
#include "versus/hub/trouble.h"
#include "versus/results/battle_end.h"

namespace game {
namespace {

constexpr int kStandsWithPlayer = 8;  // a reward of this type, on the result's page

// The player gives up when it can't be had.
Task<> LoadRecord(std::shared_ptr<Match> match, TrialRecord of) {
  const auto told = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(
      [id = of.process] {
        return NetworkHelper::TrySimpleGetRequestAsync<platform::Json>("/korvandel/battle/trial/process/resource",
                                                                       {{"process_id", id}});
      },
      nullptr);
  if (!told) co_return match->Leave();
  const platform::Json& process = (*told)["process"];
  auto record = FromJson<HitRecord>(process);
  for (const GodsDeed& deed : EventsIn<GodsDeed>(process["god_effects"]))
    if (deed.type == GodsDeed::RoleChange) record.changes.push_back(deed.ts);
  for (const char* more : {"free_moves", "god_effects"}) match->detail.Set(more, process[more]);
  match->fighters[match->shown].record = std::make_shared<const HitRecord>(std::move(record));
}

// The lanes look as the god likes them.
Task<> LoadChallenge(std::shared_ptr<Match> match, TrialRecord of, std::function<void(float)> progress) {
  const Task<> record = LoadRecord(match, of);
  co_await LoadMatch(match, std::move(progress));
  co_await record;
  try {
    match->assets->Of<GamePadAppearanceConfig>() = std::make_shared<GamePadAppearanceConfig>(
        co_await GamePadResourceManager::LoadConfig(of.arrow, of.click_effect));
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

// What came of it, as the result's page reads it. The player gives up when the server can't be reached; a refused play
// brings no stars.
Task<platform::Json> ReportChallenge(std::string level, platform::Json play) {
  const platform::Json& battle = play["battle"];
  platform::Json body = platform::Json::Object{{"client_id", play["client_id"]},
                                               {"season_id", AppState::SeasonID()},
                                               {"level_id", level},
                                               {"game_mode", "trial"},
                                               {"has_full_combo", play["miss"].Int() == 0},
                                               {"bfs", battle["battle_bfs"]},
                                               {"exbf_levels", battle["battle_exbf_level"]},
                                               {"arrow", battle["arrow"]},
                                               {"click_effect", battle["click_effect"]}};
  for (const char* same : {"sid", "aid", "progress", "score", "perfect", "great", "good", "miss", "full_score"})
    body.Set(same, play[same]);
  const auto reply = co_await ExceptionHelper::ManualRetry([=] {
    return NetworkHelper::SimplePostRequestAsync<platform::Json>("/korvandel/battle/trial/report", MarkOf(body), body);
  });
  if (!reply) Match::Current->Leave();
  if (reply && reply->Refused() && !reply->ErrorMsg.empty()) Prompt::Alert(reply->ErrorMsg);
  if (!reply || reply->Status != 1) co_return platform::Json();
  const platform::Json told = reply->Data.value_or(platform::Json());
  const platform::Json diamonds =
      platform::Json::Object{{"type", kStandsWithPlayer}, {"diamond", told["basic_diamond"].Int()}};
  co_return platform::Json::Object{{"result", told["stars"].Int() > 0},
                                   {"stars", told["stars"].Int()},
                                   {"rewards", platform::Json::Array{diamonds}},
                                   {"extra_rewards", told["rewards"]},
                                   {"summon_rewards", told["summon_rewards"]}};
}

// Gods sing at the left.
std::shared_ptr<Match> MakeMatch(const StageMetaModel& stage, const RemoteLocationModel& asset,
                                 const platform::Json& skills, PlayType side) {
  const auto match = std::make_shared<Match>();
  match->mode = PlayMode::Trial;
  match->label = "trial";
  match->detail = platform::Json::Object{{"skill_effects", skills}};
  match->stage = stage;
  match->stage.PlayTypeValue = int(side);
  if (asset.Exists()) {
    auto& look = match->stage.GameConfig ? *match->stage.GameConfig : match->stage.GameConfig.emplace();
    (look.VSAsset.URLStr.empty() ? look.NormalAsset : look.VSAsset) = asset;
  }
  match->next = [] {
    AppManager::ChangeLocation(AppLocation::Trial, GameLocation::PlayRoomResult);
    GoThroughIris("BattleEnd");
  };
  AppManager::ChangeLocation(AppLocation::Trial, GameLocation::Loading);
  return match;
}
UserModel& Arriving(Fighter& god) {
  UserModel& user = god.card.User ? *god.card.User : god.card.User.emplace();
  god.part = I18N::Text("trial_maker");
  user.EntryEffects = {EntryEffectModel{.EFID = EntryEffectModel::GOD_ENTRY_EFID}};
  return user;
}

std::shared_ptr<Match> Against(const TrialLevel& level) {
  const auto match = MakeMatch(level.stage, level.asset, level.skills, PlayType::Bf);
  const PlayerInfoModel self = Self();
  match->fighters = {
      {.id = self.PlayerID(), .name = NameOf(self.User), .side = PlayType::Bf, .card = self},
      {.id = level.god.PlayerID(), .name = NameOf(level.god.User), .side = PlayType::Boss, .card = level.god}};
  match->Self().part = I18N::Text("trial_challenger");
  Fighter& god = match->fighters[match->shown];
  if (god.id == match->Self().id) god.id = level.id;  // he sings against his own record
  Arriving(god).BattleBFs = level.record.singers;
  match->load = [match = std::weak_ptr(match), record = level.record](Object, auto progress) {
    return LoadChallenge(match.lock(), record, std::move(progress));
  };
  match->report = [id = level.id](platform::Json play) { return ReportChallenge(id, std::move(play)); };
  return match;
}

void Leave(TrialRun::Choice choice) {
  TrialRun::Instance().choice = choice;
  Match::Current->Leave();
}
std::function<void()> Leaves(TrialRun::Choice choice) {  // for a button
  return [=] {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    Leave(choice);
  };
}

// --- a god's recording ---

class TrialStart : public View {  // the song waits for him
 public:
  Task<> Wait() {
    tips = I18N::TextWithArgs("trial_game_introduce", {std::to_string(TrialGod::Instance().desk.least)});
    co_await Until([this] { return started; });
    object.SetActive(false);
  }

 private:
  void Created() override {
    start.OnClick([this] {
      SEPlayer::Instance().PlayOneShot("SE_Tap");
      started = true;
    });
  }
  Text tips = ui("tips");
  Button start = ui("start");
  bool started = false;
};

// He has looked away: the song waits until he sings on, or begins anew.
class TrialPause : public View {
 public:
  Task<> Wait() {
    left.Until(TrialGod::Instance().songs.Now->end, TextKey("ends_in"), TextKey("trial_record_timeout"));
    co_await Until([this] { return goes_on; });
    object.SetActive(false);
  }

 private:
  void Created() override {
    go_on.OnClick([this] {
      SEPlayer::Instance().PlayOneShot("SE_Tap");
      goes_on = true;
    });
    anew.SetTask(BeginAnew);
  }
  static Task<> BeginAnew() {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    if (!co_await DialogTool::Ask(
            {.message = I18N::Text("trial_game_abandon"), .doneText = I18N::Text("trial_record_again")}))
      co_return;
    Leave(TrialRun::Choice::Again);
  }
  TimeLeft left = ui("left");
  Button go_on = ui("goOn"), anew = ui("anew");
  bool goes_on = false;
};

Task<Response<platform::Json>> SendRecord(platform::Json body) {
  HttpRequest request = NetworkHelper::POSTRequest("/korvandel/battle/trial/prepare/record/report", MarkOf(body), {});
  request.headers.emplace_back("Content-Encoding", "gzip");
  request.body = co_await OnWorker([body] { return Gzip(body.Text(true)); });
  co_return co_await NetworkHelper::SendForResponse<platform::Json>(std::move(request));
}

// What he did beside singing, as his result's page shows it.
platform::Json CountDeeds(const platform::Json& process) {
  int64_t skills = 0, changes = 0;
  for (const GodsDeed& deed : EventsIn<GodsDeed>(process["god_effects"]))
    ++(deed.type == GodsDeed::Skill ? skills : changes);
  return platform::Json::Array{int64_t(process["emoticon_send_actions"].Items().size()), skills, changes};
}

Task<platform::Json> ReportRecord(std::string song, platform::Json play) {
  platform::Json body = platform::Json::Object{{"level_id", song}};
  for (const char* same : {"client_id", "process", "sid", "score", "full_score", "perfect", "great", "good", "miss"})
    body.Set(same, play[same]);
  for (const char* same : {"battle_bfs", "battle_exbf_level", "arrow", "click_effect"})
    body.Set(same, play["battle"][same]);
  body.Set("eff_ids", play["eff_ids"]);
  const auto reply = co_await ExceptionHelper::ManualRetry([=] { return SendRecord(body); });
  if (!reply) Match::Current->Leave();
  const platform::Json told = reply && reply->Status == 1 && reply->Data ? *reply->Data : platform::Json();
  const bool accepted = told["accept"].Int() == 1 && !told.Path("record_info.process_id").String().empty();
  co_return platform::Json::Object{
      {"result", accepted}, {"record_info", told["record_info"]}, {"deeds", CountDeeds(play["process"])}};
}

struct Studio {  // GET /korvandel/battle/trial/prepare/record
  StageMetaModel stage;
  RemoteLocationModel asset;
  platform::Json skills;
  std::optional<RoleModel> rival;
  void Json(JsonFields& f) { f.Vital("stage", stage)("asset", asset)("skill_effects", skills)("rival_bf", rival); }
};

std::shared_ptr<Match> Recording(const Studio& studio, const std::string& song) {
  const auto match = MakeMatch(studio.stage, studio.asset, studio.skills, PlayType::Boss);
  const PlayerInfoModel self = Self();
  match->fighters = {
      {.id = self.PlayerID(), .name = NameOf(self.User), .side = PlayType::Boss, .card = self},
      {.name = I18N::Text("trial_challenger"), .side = PlayType::Bf, .worth = 0.9f, .loaded = 1}};  // by the computer,
  // which never misses
  match->free_touches = true;
  Arriving(match->Self());
  match->fighters[1].card.User =
      UserModel{.ScreenName = I18N::Text("trial_challenger"), .BF = studio.rival, .BattleBFs = {studio.rival}};
  match->wait = [](Object more) { return Open<TrialStart>(more)->Wait(); };
  match->hold = [](Object screen) { return Open<TrialPause>(screen)->Wait(); };
  match->report = [song](platform::Json play) { return ReportRecord(song, std::move(play)); };
  return match;
}

// --- the result ---

bool IsRecording(const Match& match) { return match.fighters[match.self].side == PlayType::Boss; }

Task<bool> AskToAbandon() {  // what he has recorded
  return DialogTool::Ask({.message = I18N::Text("trial_result_abandon"), .doneText = I18N::Text("trial_discard")});
}

class TrialRecorded : public View {  // what others will have to sing, or why it doesn't count
 public:
  void Show(const Match& match) {
    const bool accepted = match.result["result"].Bool();
    marks->object.SetActive(accepted);
    const auto record = FromJson<TrialRecord>(accepted ? match.result["record_info"] : platform::Json::Object{});
    if (accepted) marks->Show(record.marks, match.FullScore(), SingersOf(record, Self()).front());
    const platform::Json& deeds = match.result["deeds"];
    for (int i = 0; i < counts.ChildCount(); ++i)
      Text(counts.Child(i).FindBelow("count")) = std::to_string(deeds[size_t(i)].Int());
    const int64_t end = TrialGod::Instance().songs.Now->end;
    choices.SetActive(end > AppState::ServerTime());
    left.Until(end, TextKey("ends_in"), TextKey("trial_record_timeout"), [this] { choices.SetActive(false); });
    why.SetActive(!accepted);
    why = I18N::TextWithArgs("trial_result_unqualified", {std::to_string(TrialGod::Instance().desk.least)});
    again.OnClick(Leaves(TrialRun::Choice::Again));
    away.SetActive(accepted);
    away.SetTask(Discard);
  }

 private:
  static Task<> Discard() {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    if (co_await AskToAbandon()) Leave(TrialRun::Choice::Discard);
  }
  TrialMarks* marks = Open<TrialMarks>(ui("marks"));
  Object counts = ui("counts"), choices = ui("choices");
  TimeLeft left = ui("left");
  Text why = ui("why");
  Button again = ui("again"), away = ui("away");
};

class TrialOutcome : public View {
 public:
  void Show(const Match& match) {
    TrialRun& run = TrialRun::Instance();
    score_ = match.fighters[match.self].tally.Points();
    const bool won = match.result["stars"].Int() > 0;
    marks->Show(run.Level().record.marks, 0, SingersOf(run.Level().record, run.Level().god).front());
    rating->Show(run.level);
    again.OnClick(Leaves(TrialRun::Choice::Again));
    next.OnClick(Leaves(TrialRun::Choice::Next));
    next.SetActive(won && run.level + 1 < run.lighthouse.levels.size());
  }
  Task<> Ask() {
    co_await AskOpinion(TrialRun::Instance().Level().stars == 0);
    rating->Show(TrialRun::Instance().level);
  }

 private:
  Task<> Start() override {
    co_await Delay(600);  // the score counts up meanwhile
    co_await marks->Rise(score_);
  }
  TrialMarks* marks = Open<TrialMarks>(ui("marks"));
  TrialRating* rating = Object(ui("TrialRating")).Add<TrialRating>();
  Button again = ui("again"), next = ui("next");
  int score_ = 0;
};

void ShowEnd(Object more, const Match& match) {
  if (IsRecording(match)) Open<TrialRecorded>(more)->Show(match);
  else Open<TrialOutcome>(more)->Show(match);
}
std::string VerdictOf(const Match& match, bool won) {
  if (!IsRecording(match)) return "";
  return I18N::Text(won ? TextKey("trial_recorded") : TextKey("trial_not_recorded"));
}
Task<> AskOpinionOn(Object more) {  // not on a god's own recording
  for (TrialOutcome* outcome : more.AllBelow<TrialOutcome>()) co_return co_await outcome->Ask();
}
const BattleEndRow kEnd{PlayMode::Trial, "trial_end_page", {"battle_reward"}, nullptr,
                        ShowEnd,         nullptr,          VerdictOf,         AskOpinionOn};

}  // namespace

Task<> TrialRun::ClimbFrom(size_t first) {
  std::exception_ptr failure;
  std::shared_ptr<Match> last;
  for (level = first; level < lighthouse.levels.size() && !failure; level += choice == Choice::Next) {
    choice = Choice::Back;
    AppManager::ChangeLocation(AppLocation::Trial, GameLocation::Loading);
    const auto match = Against(Level());
    if (last && last->stage.Sid == match->stage.Sid) match->TakeAssets(*last);
    last = match;
    failure = co_await PlayThrough(match);
    Level().Rise(int(match->result["stars"].Int()), match->result.IsNull() ? 0 : match->Self().tally.Points());
    if (choice == Choice::Back) break;
  }
  GoToTower("TrialPrepare");
  if (failure) Prompt::Alert(WhyNoMatch(failure));
}

Task<> TrialGod::RecordSong() {
  std::exception_ptr failure;
  auto& choice = TrialRun::Instance().choice;
  do {
    const auto studio =
        ExceptionHelper::NullIfFail(co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([id = song.id] {
          return ExceptionHelper::FilterHTTPServerException(NetworkHelper::SimpleGetRequestAsync<Studio>(
              "/korvandel/battle/trial/prepare/record", {{"level_id", id}}));
        }));
    if (!studio) break;
    choice = TrialRun::Choice::Back;
    const auto match = Recording(*studio, song.id);
    failure = co_await PlayThrough(match);
    const bool in_time = songs.Now->end >= AppState::ServerTime();
    if (!failure && in_time && choice == TrialRun::Choice::Back && match->result["result"].Bool())
      co_await Keep(FromJson<TrialRecord>(match->result["record_info"]));
  } while (!failure && choice == TrialRun::Choice::Again);
  returns = true;
  GoToTower("TrialPrepareGod");
  if (failure) Prompt::Alert(WhyNoMatch(failure));
}

Task<> TrialGod::Keep(TrialRecord record) {
  const platform::Json body = platform::Json::Object{
      {"client_id", NetworkHelper::GetNewClientID()}, {"level_id", song.id}, {"process_id", record.process}};
  const auto confirm = [=] { return PostForGods("confirm", body); };
  while (!co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(confirm))
    if (co_await AskToAbandon()) co_return;
  desk.record = std::move(record);
}

}  // namespace game
