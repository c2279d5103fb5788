#include "solo/results/result_reporter.h"

#include "net/network_helper.h"
#include "playroom/play_report.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/result_reports.h"
#include "shell/scene_helper.h"
#include "shell/user_info_manager.h"
#include "shell/widgets/rewards.h"
#include "solo/free_song.h"
#include "solo/results/diamonds.h"
#include "songs/stories_manager.h"

namespace game {
namespace {

bool InEndRoom() { return SceneHelper::IsInScene("EndRoom") || SceneHelper::IsInScene("RoleChallengeEndRoom"); }

Json Sids(const SongsManager::Songs& songs) {
  Json sids = Json::Array{};
  for (const auto& song : songs)
    if (const Json sid = song->MetaModel.Sid; std::ranges::find(sids.Items(), sid) == sids.Items().end()) sids.Add(sid);
  return sids;
}

// Ends with the player's data.
Task<> ShowAtHome(UserInfoManager&, std::shared_ptr<Play::Gains> gains) {
  do {
    co_await Until([] { return SceneHelper::IsInScene("MainRoom"); });
    co_await UntilNoDialog();
  } while (!SceneHelper::IsInScene("MainRoom"));
  co_await ShowRewards(std::exchange(gains->rewards, {}));
}

}  // namespace

SingleplayerResultReporter::SingleplayerResultReporter(Json::Object mode)
    : CurrentStageModel(Play::Latest->stage),
      RecommendedStageModels(SongsManager::Instance().RecommendedStageModels()),
      CurrentResultSummary(Play::Latest->results.empty() ? ResultSummary() : Play::Latest->results.back()) {
  const Play& play = *Play::Latest;
  if (!CurrentStageModel || CurrentResultSummary.sid != play.Meta().Sid || SceneHelper::OneSongOnly) return;

  SongsManager::Instance().RefreshStageModel(*CurrentStageModel, CurrentResultSummary);
  if (play.story) {
    StoriesManager::Instance().RefreshStoryModel(*play.story, play.StoryProgress());
    mode.emplace_back("story", PlayReport::StoryPart(play, true));
  }
  ReportBody = PlayReport::Body(play, CurrentResultSummary);
  for (auto& [name, value] : mode) ReportBody.Set(name, std::move(value));
  if (!RecommendedStageModels.empty()) ReportBody.Set("rsids", Sids(RecommendedStageModels));
  if (!play.extra_hp.empty()) ReportBody.Set("extra_blood", WriteJson(play.extra_hp));
}

Task<> SingleplayerResultReporter::ReportResult(std::shared_ptr<SingleplayerResultReporter> reporter) {
  return Report(UserInfoManager::Instance(), std::move(reporter));
}

// Ends with the player's data, not with a screen.
Task<> SingleplayerResultReporter::Report(UserInfoManager&, std::shared_ptr<SingleplayerResultReporter> reporter) {
  if (reporter->ReportBody.IsNull()) co_return;
  const Scope running = Purse::Running();
  const auto reply = co_await ResultReports::Send(reporter->ReportBody, InEndRoom);
  reporter->Waits = !reply;
  if (!reply) co_return;
  if (const auto result = NetworkHelper::DataInResponse<ReportResultModel>(*reply)) reporter->HandleResult(*result);
}

void SingleplayerResultReporter::HandleResult(const ReportResultModel& reply) {
  Won = reply.Result.value_or(0) != 0;
  if (reply.newRecord) NewRecord = *reply.newRecord;
  LastDiamonds = reply.gainDiamond.value_or(0);
  if (reply.MultipleFactors.size() == kRewardZones) Multiples = reply.MultipleFactors;
  TakeGains(*play_, reply);
  Diamonds = play_->gains->diamonds;
  Rewards = play_->gains->rewards;
  UserInfoManager::Instance().LoadFetchAsync();
  ShowFreeSongProgress(reply.Free);
}

void TakeGains(Play& play, const ReportResultModel& reply) {
  Rewards won = reply.Rewards;
  won.insert(won.end(), reply.ExtraRewards.begin(), reply.ExtraRewards.end());
  Take(won);
  UserInfoManager::Instance().AddDiamond(reply.gainDiamond.value_or(0));
  play.gains->diamonds += reply.gainDiamond.value_or(0);
  play.gains->rewards.insert(play.gains->rewards.end(), won.begin(), won.end());
  if (!won.empty()) ShowAtHome(UserInfoManager::Instance(), play.gains);
}

Task<> SingleplayerResultReporter::ShowPrizes() {
  play_->gains->rewards.clear();
  return ShowRewards(Rewards);
}

}  // namespace game
