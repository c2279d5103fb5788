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

}  // namespace

void PlayTracker::Trace(const char* point) { Tracker::Trace(point, Play::Latest->Meta().Sid); }

void PlayTracker::Entered() {
  Tracker::Send("sv_game_room", "enter", WithRefer(Song()).Set("mode", ToReportString(Play::Latest->mode)).Members());
  Tracker::SendBoth("game_room_play_room", "enter", WithRoles(SongAndStory()).Members());
}

void PlayTracker::ReviveOffered() { Tracker::Send("v2_game_room_revive", "display", WithRoles(Song()).Members()); }
void PlayTracker::ReviveClicked() {
  Tracker::SendBoth("game_room_revive", "click_ad_revive", SongAndStory().Members());
}
void PlayTracker::Revived() {
  Tracker::Send("sv_game_room_revive", "revive", WithRefer(SongAndStory()).Set("reason", "ad").Members());
}
void PlayTracker::GaveUp() {
  Tracker::Send("sv_game_result_revive", "click_abort", WithRefer(SongAndStory()).Members());
  Tracker::SendBoth("game_room_revive", "click_abort", SongAndStory().Members());
}

}  // namespace game
