#include "solo/results/result_tracker.h"

#include "shell/beginner_guider_helper.h"
#include "shell/scene_helper.h"
#include "solo/results/result_reporter.h"
#include "songs/play.h"

namespace game {
namespace {

bool InStory() { return Play::Latest->mode == PlayMode::Story; }

// The page has a name in the old form of the log and one in the new.
void Old(const char* label, const Json& extra) {
  Tracker::Send(InStory() ? "game_room_week_end_page" : "game_room_end_page", label, extra.Members());
}
void New(const char* label, const Json::Object& extra = {}) {
  Tracker::Send(InStory() ? "v2_game_room_week_end_page" : "v2_game_room_song_end_page", label, extra);
}
void Both(const char* label, const Json& extra) {
  Old(label, extra);
  New(label, extra.Members());
}

Json WithRole(Json extra) { return extra.Set("role", ToDescription(Play::Latest->Side())); }

Json Ids(const std::optional<StageModel>& stage) {
  return stage ? Json::Object{{"aid", stage->MetaModel.Aid}, {"sid", stage->MetaModel.Sid}} : Json::Object{};
}

// What has just been played.
Json LastPlay() {
  const Play& play = *Play::Latest;
  Json played = Ids(play.stage);
  if (play.story) played.Set("story_id", play.story->StoryID);
  return played;
}
// The same by its song, whichever version it was.
Json LastSong() { return InStory() ? LastPlay() : Ids(Play::Latest->song); }

}  // namespace

void SingleplayerResultTracker::SendEnterLogs(const SingleplayerResultReporter& reporter) {
  const Play& play = *Play::Latest;
  if (play.Meta().Sid == BeginnerGuiderHelper::SID) {
    Tracker::SendPlatformAnalyticsOnce("tutorial_complete");
    Tracker::SendAFOnce("finish_tutorial");
  } else {
    Tracker::SendAFOnce("game_finish_1_round");
  }
  Json extra = WithRole(Ids(play.stage));
  extra.Set("refer", SceneHelper::playRoomRefer);
  extra.Set("revive", reporter.ReportBody["revive"]);
  extra.Set("game_result", reporter.ReportBody);
  extra.Set("mode", ToReportString(play.mode));
  Tracker::Send("sv_game_result_ending_page", "enter", extra.Members());
  Tracker::Send("v2_normal_play_result_end_result_end_page", "enter");
}

void SingleplayerResultTracker::SendEndPageEnterLog() {
  const Play& play = *Play::Latest;
  if (!play.stage || play.results.empty()) return;
  if (InStory()) {
    const ResultSummary& last = play.results.back();
    Json extra = LastPlay();
    extra.Set("progress", play.StoryProgress());
    extra.Set("over", last.blood > 0 && last.progress >= 100);
    Both("enter", extra);
  } else if (play.mode == PlayMode::Stage) {
    Both("enter", WithRole(LastPlay()).Set("progress", play.results.back().progress));
  } else if (play.mode == PlayMode::RoleChallenge) {
    Tracker::SendBoth("role_challenge_end_page", "enter");
  }
}

void SingleplayerResultTracker::Clicked(Button button) {
  const char* const labels[] = {"click_back_home", InStory() ? "click_next_week" : "click_next", "click_retry"};
  const Json played = button == Button::Replay ? LastSong() : LastPlay();
  Both(labels[static_cast<int>(button)], InStory() ? played : WithRole(played));
}

void SingleplayerResultTracker::ClickedMoreDiamonds() {
  static constexpr const char* kLabel = "click_ad_multiple_diamond";
  const PlayMode mode = Play::Latest->mode;
  if (mode == PlayMode::RoleChallenge) Tracker::Send("v2_role_challenge_end_page", kLabel);
  else if (mode == PlayMode::Adventure) Tracker::Send("v2_adventure_chapter_end_page", kLabel);
  else New(kLabel);
}

void SingleplayerResultTracker::Selected(const StageModel& song, bool locked) {
  const std::string& sid = song.MetaModel.Sid;
  if (!locked) return New(InStory() ? "click_play_song" : "click_play", Json::Object{{"sid", sid}});
  Json extra = WithRole(LastSong());
  extra.Set("suggest_unlock_aid", song.MetaModel.Aid);
  extra.Set("suggest_unlock_sid", sid);
  Old("click_unlock_suggest_song", extra);
}

void SingleplayerResultTracker::Unlocking(const StageModel& song) {
  New(InStory() ? "click_unlock_play_song" : "click_unlock_play");
  Old("click_unlock_play", Json::Object{{"sid", song.MetaModel.Sid}});
}

void SingleplayerResultTracker::Selected(const StoryModel& story, bool locked) {
  if (!locked) return;
  Old("click_unlock_suggest_week", WithRole(LastSong()).Set("suggest_unlock_story_id", story.StoryID));
  Both("click_unlock_play_week", Json::Object{{"story_id", story.StoryID}});
}

void SingleplayerResultTracker::Played(const std::string& sid) { Old("click_play", Json::Object{{"sid", sid}}); }

void SingleplayerResultTracker::Played(const StoryModel& story, const std::string& sid) {
  Old("click_play", LastPlay().Set("story_id", story.StoryID));
  Tracker::Trace("play_3", sid);
}

}  // namespace game
