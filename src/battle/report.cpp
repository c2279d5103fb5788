#include "battle/report.h"

#include <algorithm>
#include <cmath>

#include "models/report.h"
#include "models/report_result.h"
#include "models/season.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "platform/data/digest.h"
#include "playroom/gamepad.h"
#include "roles/team_roles.h"
#include "shell/purse.h"
#include "shell/result_reports.h"
#include "shell/user_info_manager.h"

namespace game {
namespace {

constexpr int kUploads = 4;

enum Outcome { Lost, Draw, Won };

// Who was chosen for each place of the team, and what stands around him.
void AddTeam(Json& about, const Fighter& self) {
  Json singers{Json::Array{}}, levels{Json::Array{}}, decors{Json::Array{}};
  for (const auto& member : TeamRoles::Instance().Now()) {
    const RoleModel role = member.value_or(RoleModel());
    singers.Add(role.Rid);
    levels.Add(role.EXLevel ? Json(*role.EXLevel) : Json());
    decors.Add(WriteJson(role.ConvertBFToPostIntInfo()));
  }
  about.Set("battle_bfs", singers).Set("battle_exbf_level", levels).Set("battle_decors", decors);
  Json effects{Json::Array{}};
  if (self.card.User)
    for (const auto& effect : self.card.User->EntryEffects) effects.Add(effect ? Json(effect->EFID) : Json());
  about.Set("entry_effects", effects);
}

void AddRival(Json& about, const Fighter& self, const Fighter& rival) {
  const Tally& made = rival.tally;
  const int lead = LeadOver(rival, self);
  about.Set("result", int(lead == 0 ? Draw : lead > 0 ? Won : Lost));
  if (rival.card.User) about.Set("rival_auid", rival.card.User->AUID);
  if (rival.card.RankInfo) about.Set("rival_rank_info", WriteJson(rival.card.RankInfo));
  about.Set("rival_score", made.Points());
  about.Set("rival_perfect", made.Count(InnerHitResult::Perfect)).Set("rival_great", made.Count(InnerHitResult::Great));
  about.Set("rival_good", made.Count(InnerHitResult::Good)).Set("rival_miss", made.Count(InnerHitResult::Miss));
}

}  // namespace

// In a team mode each of "rewards" is {"type", "diamond", "reward", "args"}; elsewhere they only repeat the "extra_rewards".
void Credit(const Json& result) {
  if (!result.IsObject()) return;
  auto got = FromJson<ReportResultModel>(result);
  int diamonds = got.gainDiamond.value_or(0);
  for (const Json& line : result["rewards"].Items())
    if (line["reward"].IsObject()) got.ExtraRewards.push_back(FromJson<RewardModel>(line["reward"]));
    else diamonds += int(line["diamond"].Int());
  UserInfoManager::Instance().AddDiamond(diamonds);
  Take(got.ExtraRewards);
  for (const SummonRewardModel& summoned : got.SummonRewards) Take(summoned.Rewards);
  ResultReports::Counted(got);
  UserInfoManager::Instance().LoadFetchAsync();
}

int LeadOver(const Fighter& rival, const Fighter& self) {
  const int lead = self.tally.Points() - rival.tally.Points();
  return lead == 0 && rival.presence == Presence::Left ? 1 : lead;
}

void SetEvents(Json& play, const std::vector<ActionEvent>& done, int player_class) {
  if (!play["process"].IsObject()) return;
  Json events = Json::Array{};
  for (const ActionEvent& event : done)
    events.Add(Json::Object{{"id", event.id}, {"ts", event.ts}, {"type", event.type}, {"ori_type", event.cause}});
  play.Set("process", Json(play["process"]).Set("action_events", events).Set("player_class", player_class));
}

Params MarkOf(const Json& play) {
  return {{"rjm", ReportMark(play["score"].Int(), UDIDManager::UDID(), UDIDManager::AUID(), play["client_id"].String(),
                             play["sid"].String())}};
}

Task<> UploadRecord(Json play) {
  if (!play["process"].IsObject()) co_return;
  HttpRequest request = NetworkHelper::POSTRequest("/korvandel/battle/process/report", MarkOf(play), {});
  request.headers.emplace_back("Content-Encoding", "gzip");
  request.body = co_await OnWorker([play] { return Gzip(play.Text()); });
  for (int upload = 0; upload < kUploads; ++upload) {
    if (upload > 0) co_await UnscaledDelay(upload * 1000);
    try {
      co_await NetworkHelper::Send(request);
      co_return;
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
  }
}

Json PlayOf(const Battle& battle) {
  const Match& match = battle.match;
  const Fighter &self = match.fighters[match.self], &rival = match.fighters[match.shown];
  const auto skin = match.assets->Of<GamePadAppearanceConfig>();

  Json about = Json::Object{{"match_id", match.detail["match_id"]}, {"result", int(Lost)}, {"result_status", 0}};
  if (match.season) about.Set("season_id", match.season->SeasonID);
  if (match.season && match.season->Record) {
    about.Set("rank_info", WriteJson(match.season->Record->RankInfo));
    about.Set("max_rank_info", WriteJson(match.season->Record->MaxRankInfo));
  }
  if (match.fighters.size() == 2) AddRival(about, self, rival);  // the server counts those of more
  AddTeam(about, self);
  about.Set("arrow", (skin && skin->ArrowModel ? *skin->ArrowModel : ArrowModel()).ArrowID);
  about.Set("click_effect",
            (skin && skin->ClickEffectModel ? *skin->ClickEffectModel : ClickEffectModel()).ClickEffectID);
  about.Set("world_faction", int(self.faction)).Set("c_count", 0);  // clicks are told of the play
  if (!match.room.IsNull()) about.Set("room", match.room);

  const auto own = [](const Note& note) { return !note.IsCPUCell() && !note.action->IsInvalidNode(); };
  const auto passed = [&](const Note& note) { return own(note) && note.counted_results > 0; };
  const Json record = WriteJson(RecordOf(battle)).Set("err_code", Json()).Set("action_events", Json());
  Json play = Json::Object{{"client_id", match.report_id},
                           {"sid", match.stage.Sid},
                           {"aid", match.stage.Aid},
                           {"progress", std::min(int(100 * battle.Share()), 100)},
                           {"score", self.tally.Points()},
                           {"interrupt_score", self.tally.score},
                           {"full_score", match.FullScore()},
                           {"perfect", self.tally.Count(InnerHitResult::Perfect)},
                           {"great", self.tally.Count(InnerHitResult::Great)},
                           {"good", self.tally.Count(InnerHitResult::Good)},
                           {"miss", self.tally.Count(InnerHitResult::Miss)},
                           {"pass_note_count", std::ranges::count_if(battle.timeline.notes, passed)},
                           {"total_note_count", std::ranges::count_if(battle.timeline.notes, own)},
                           {"total_combo_count", battle.timeline.Steps(self.side, true)},
                           {"bf", OwnRolesManager::SelectedRoleRid.Get()},
                           {"play_type", int(self.side)},
                           {"stats", match.detail["stats"]},
                           {"back_run", battle.absences},
                           {"net_unstable", battle.breaks},
                           {"c_count", battle.clicks},
                           {"battle", about},
                           {"process", record}};
  for (const auto& mechanic : battle.mechanics) platform::Guarded([&] { mechanic->Report(play); });
  return play;
}

}  // namespace game
