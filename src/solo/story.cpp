// The road through a story: song after song, each with what the server tells of it, to one result.

#include "net/app_config_manager.h"
#include "net/network_helper.h"
#include "playroom/next_scene.h"
#include "playroom/play_report.h"
#include "playroom/road.h"
#include "shell/result_reports.h"
#include "shell/scene_helper.h"
#include "solo/results/result_reporter.h"
#include "songs/song_files.h"
#include "songs/songs_manager.h"

namespace game {
namespace {

Task<> BringNextSong(std::shared_ptr<Play> play, std::stop_token stop) {
  const StageModel* next = play->Next();
  if (!next) co_return;
  try {
    co_await Preload(*play->story->ChapterModelForSid(next->MetaModel.Sid), std::move(stop));
  } catch (const std::exception&) {}  // its own loading tells the player
}

// The last song is reported with the result.
Task<> TellServer(std::shared_ptr<Play> play) {
  const ResultSummary summary = play->results.back();
  if (summary.blood <= 0 || !play->Next()) co_return;
  SongsManager::Instance().RefreshStageModel(*play->stage, summary);
  Json body = PlayReport::Body(*play, summary);
  body.Set("story", PlayReport::StoryPart(*play, false));
  const auto reply = co_await ResultReports::Send(body);
  if (!reply) co_return;
  if (const auto result = NetworkHelper::DataInResponse<ReportResultModel>(*reply)) TakeGains(*play, *result);
}

void GoOn(std::shared_ptr<Play> play) {
  const StageModel* next = play->Passed() ? play->Next() : nullptr;
  if (!next) return Road::ToResult(play);
  const auto way = [story = *play->story, sid = next->MetaModel.Sid] {
    SceneHelper::TryShowPlayRoomWithLoading(story, sid, SceneHelper::playRoomRefer);
  };
  AppConfigManager::IsStoryInternalADNeeded() ? Road::AfterAd(*play, way) : LeaveBy(way);
}

const Road kStory{PlayMode::Story, BringNextSong, TellServer, GoOn};

}  // namespace
}  // namespace game
