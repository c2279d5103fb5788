#pragma once

#include <memory>

#include "models/report_result.h"
#include "models/result.h"
#include "platform/run/value.h"
#include "songs/play.h"
#include "songs/songs_manager.h"

namespace game {

// Tells the server of the play that has just ended, and takes what it brings. Screens hang on the values.
//
//   const auto reporter = std::make_shared<SingleplayerResultReporter>();
//   co_await SingleplayerResultReporter::ReportResult(reporter);   // goes on without the screen
class SingleplayerResultReporter {
 public:
  explicit SingleplayerResultReporter(Json::Object mode = {});  // what the mode adds to the report; stories know theirs

  std::optional<StageModel> CurrentStageModel;  // that was played
  SongsManager::Songs RecommendedStageModels;   // to play next
  ResultSummary CurrentResultSummary;
  Json ReportBody;  // null when there is nothing to report

  std::optional<bool> Won;  // once the server has said it
  Value<bool> NewRecord = false;
  Value<bool> Waits = false;            // the server could not take the report; it will be sent again
  Value<int> Diamonds = 0;              // won, also by a story's earlier songs or a chapter's earlier sections
  int LastDiamonds = 0;                 // of them, by the last song: an advertisement multiplies these
  Value<std::vector<float>> Multiples;  // by one of these
  game::Rewards Rewards;                // the others, likewise; counted already

  static Task<> ReportResult(std::shared_ptr<SingleplayerResultReporter> reporter);
  Task<> ShowPrizes();  // who has left the result before sees them at home

 private:
  static Task<> Report(class UserInfoManager& wealth, std::shared_ptr<SingleplayerResultReporter> reporter);
  void HandleResult(const ReportResultModel& reply);
  const std::shared_ptr<Play> play_ = Play::Latest;
};

// Counts what the server gives for a song, and keeps it for the result page.
void TakeGains(Play& play, const ReportResultModel& reply);

}  // namespace game
