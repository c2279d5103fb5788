// A climb: match after match against the gods' records, each with its result.

#include "battle/load.h"
#include "battle/player_card.h"
#include "battle/report.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "models/report_result.h"
#include "modes/trial/trial.h"
#include "net/app_manager.h"
#include "net/exception_helper.h"
#include "playroom/gamepad.h"
#include "shell/iris.h"
#include "shell/widgets/players.h"
#include "shell/widgets/rewards.h"
#include "versus/results/battle_end.h"

namespace game {
namespace {

constexpr int kStandsWithPlayer = 8;  // a reward of this type, on the result's page

Task<> LoadRecord(std::shared_ptr<Match> match, TrialRecord of) {
  const platform::Json told = co_await NetworkHelper::TrySimpleGetRequestAsync<platform::Json>(
      "/korvandel/battle/trial/process/resource", {{"process_id", of.process}});
  match->fighters[match->shown].record = std::make_shared<const HitRecord>(FromJson<HitRecord>(told["process"]));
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
  if (!reply || reply->Status != 1 || !reply->Data) co_return platform::Json();
  const platform::Json& told = *reply->Data;
  const platform::Json diamonds =
      platform::Json::Object{{"type", kStandsWithPlayer}, {"diamond", told["basic_diamond"].Int()}};
  co_return platform::Json::Object{{"result", told["stars"].Int() > 0},
                                   {"stars", told["stars"].Int()},
                                   {"rewards", platform::Json::Array{diamonds}},
                                   {"extra_rewards", told["rewards"]},
                                   {"summon_rewards", told["summon_rewards"]}};
}

std::shared_ptr<Match> Against(const TrialLevel& level) {
  const auto match = std::make_shared<Match>();
  match->mode = PlayMode::Trial;
  match->label = "trial";
  match->stage = level.stage;
  match->stage.PlayTypeValue = int(PlayType::Bf);
  if (level.asset.Exists()) {
    auto& look = match->stage.GameConfig ? *match->stage.GameConfig : match->stage.GameConfig.emplace();
    (look.VSAsset.URLStr.empty() ? look.NormalAsset : look.VSAsset) = level.asset;
  }
  const PlayerInfoModel self = Self();
  match->fighters = {
      {.id = self.PlayerID(), .name = NameOf(self.User), .side = PlayType::Bf, .card = self},
      {.id = level.god.PlayerID(), .name = NameOf(level.god.User), .side = PlayType::Boss, .card = level.god}};
  Fighter& god = match->fighters[match->shown];
  if (god.id == match->Self().id) god.id = level.id;  // he sings against his own record
  UserModel& of = god.card.User ? *god.card.User : god.card.User.emplace();
  of.BattleBFs = level.record.singers;
  of.EntryEffects = {EntryEffectModel{.EFID = EntryEffectModel::GOD_ENTRY_EFID}};
  match->load = [match = std::weak_ptr(match), record = level.record](Object, auto progress) {
    return LoadChallenge(match.lock(), record, std::move(progress));
  };
  match->report = [id = level.id](platform::Json play) { return ReportChallenge(id, std::move(play)); };
  match->next = [] {
    AppManager::ChangeLocation(AppLocation::Trial, GameLocation::PlayRoomResult);
    GoThroughIris("BattleEnd");
  };
  return match;
}

// --- the result ---

class TrialOutcome : public View {
 public:
  void Show(const Match& match) {
    TrialRun& run = TrialRun::Instance();
    score_ = match.fighters[match.self].tally.Points();
    rewards_ = FromJson<ReportResultModel>(match.result).ExtraRewards;
    const bool won = match.result["stars"].Int() > 0;
    marks->Show(run.Level().record.marks, 0);
    const auto leave = [](TrialRun::Choice choice) {
      return [=] {
        TrialRun::Instance().choice = choice;
        Match::Current->Leave();
      };
    };
    again.OnClick(leave(TrialRun::Choice::Again));
    next.OnClick(leave(TrialRun::Choice::Next));
    next.SetActive(won && run.level + 1 < run.lighthouse.levels.size());
  }

 private:
  Task<> Start() override {
    co_await Delay(1400);  // the page counts first
    co_await marks->Rise(score_);
    co_await Delay(600);
    if (!rewards_.empty()) co_await ShowRewardsTogether(MergeByQuantityIgnoreRefer(rewards_));
  }
  TrialMarks* marks = Open<TrialMarks>(ui("marks"));
  Button again = ui("again"), next = ui("next");
  int score_ = 0;
  Rewards rewards_;
};
const BattleEndRow kEnd{PlayMode::Trial,
                        "trial_end_page",
                        {"battle_reward"},
                        [](const Match& match) { return match.result["stars"].Int() > 0; },
                        [](Object more, const Match& match) { Open<TrialOutcome>(more)->Show(match); }};

}  // namespace

Task<> TrialRun::ClimbFrom(size_t first) {
  std::exception_ptr failure;
  for (level = first; level < lighthouse.levels.size() && !failure; level += choice == Choice::Next) {
    choice = Choice::Back;
    AppManager::ChangeLocation(AppLocation::Trial, GameLocation::Loading);
    const auto match = Against(Level());
    if (Match::Current && Match::Current->stage.Sid == match->stage.Sid) match->TakeAssets(*Match::Current);
    failure = co_await PlayThrough(match);
    Level().Rise(int(match->result["stars"].Int()), match->result.IsNull() ? 0 : match->Self().tally.Points());
    if (choice == Choice::Back) break;
  }
  AppManager::ChangeLocation(AppLocation::Trial, GameLocation::Prepare);
  GoThroughIris("TrialPrepare");
  if (failure) Prompt::Alert(I18N::Text("vs_return_by_load_fail"));
}

}  // namespace game
