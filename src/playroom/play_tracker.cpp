#include "playroom/play_tracker.h"

#include "playroom/play_report.h"
#include "shell/scene_helper.h"
#include "songs/play.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

Json Song() {
  const StageMetaModel stage = Play::Latest->Meta();
  return Json::Object{{"role", ToDescription(stage.GetPlayType())}, {"aid", stage.Aid}, {"sid", stage.Sid}};
}
Json SongAndStory() {
  Json extra = Song();
  if (const auto& story = Play::Latest->story) extra.Set("story_id", story->StoryID);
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
  Tracker::SendTrackServerLogForConfigKey("debug_t", point, Play::Latest->Meta().Sid);
}

void PlayTracker::Entered() {
  Tracker::V2_AppLog("sv_game_room", "enter",
                     WithRefer(Song()).Set("mode", ToReportString(Play::Latest->mode)).Members());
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
