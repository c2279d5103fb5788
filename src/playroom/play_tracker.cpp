#include "playroom/play_tracker.h"

#include "playroom/play_report.h"
#include "shell/scene_helper.h"
#include "songs/play_room_center.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

Json Song() {
  const PlayRoomCenter& center = PlayRoomCenter::Instance();
  Json extra = Json::Object{{"role", ToDescription(center.GameType)}};
  if (const auto stage = center.CurrentPlayingStageModel())
    extra.Set("aid", stage->MetaModel.Aid).Set("sid", stage->MetaModel.Sid);
  return extra;
}
Json SongAndStory() {
  const PlayRoomCenter& center = PlayRoomCenter::Instance();
  Json extra = Song();
  if (center.CurrentPlayMode == PlayMode::Story && center.currentStoryModel)
    extra.Set("story_id", center.currentStoryModel->StoryID);
  return extra;
}
Json WithRoles(Json extra) {
  PlayReport::AddRoles(extra);
  return extra;
}
Json WithRefer(Json extra) { return extra.Set("refer", SceneHelper::playRoomRefer); }

// In the old form of the log and in the new one.
void Both(const char* event, const char* label, const Json& extra) {
  Tracker::Send("game_room", event, label, {}, {}, extra.Members());
  Tracker::V2_Send("game_room", event, label, extra.Members());
}

}  // namespace

void PlayTracker::Trace(const char* point) {
  Tracker::SendTrackServerLogForConfigKey("debug_t", point, PlayRoomCenter::Instance().PlayingSid);
}

void PlayTracker::Entered() {
  const PlayMode mode = PlayRoomCenter::Instance().CurrentPlayMode;
  Tracker::V2_AppLog("sv_game_room", "enter", WithRefer(Song()).Set("mode", ToReportString(mode)).Members());
  Both("play_room", "enter", WithRoles(SongAndStory()));
}

void PlayTracker::ReviveOffered() { Tracker::V2_Send("game_room", "revive", "display", WithRoles(Song()).Members()); }
void PlayTracker::ReviveClicked() { Both("revive", "click_ad_revive", SongAndStory()); }
void PlayTracker::Revived() {
  Tracker::V2_AppLog("sv_game_room_revive", "revive", WithRefer(SongAndStory()).Set("reason", "ad").Members());
}
void PlayTracker::GaveUp() {
  Tracker::V2_AppLog("sv_game_result_revive", "click_abort", WithRefer(SongAndStory()).Members());
  Both("revive", "click_abort", SongAndStory());
}

}  // namespace game
