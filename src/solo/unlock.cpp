#include "solo/unlock.h"

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/scene_helper.h"
#include "songs/songs_manager.h"
#include "songs/stories_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

// What the server opens is kept, even when the player has left the screen meanwhile: this ends with the catalogue.
Task<bool> Ask(SongsManager&, std::string path, std::string name, std::string id, std::function<void()> mark,
               std::string reason = "ad") {
  const Scope mask = Prompt::LoadingMask();  // the song begins as soon as it is open
  const Json body = Json::Object{{"reason", reason}, {name, id}};
  const auto reply = co_await ExceptionHelper::ManualRetry(  // else he would have to watch another advertisement
      [=] { return NetworkHelper::SimplePostRequestAsync<StageUnlockRespModel>(path, {}, body); }, {});
  if (!reply) co_return false;
  bool opened = false;
  if (reply->Status == 1 && reply->Data && reply->Data->UnlockStatus)
    opened = !id.empty() && id == (name == "sid" ? reply->Data->Sid : reply->Data->StoryID);
  const bool told = reply->ErrorCode && !reply->ErrorMsg.empty();
  if (opened) mark();
  else ToastManager::Show(told ? reply->ErrorMsg : I18N::Text("loading_fail_retry_later"));
  co_return opened;
}

void Mark(const StageModel& song) {  // in both catalogues
  SongsManager::Instance().StageModelUnlocked(song);
  StoriesManager::Instance().StageModelUnlocked(song);
}

void TellAchievement(const std::string& id) {
  Tracker::SendPlatformAnalytics("unlock_achievement", {{"achievement_id", id}});
}

}  // namespace

Task<bool> Unlock(StageModel stage, std::string trace, std::string reason) {
  const std::string sid = stage.MetaModel.Sid;
  return Ask(
      SongsManager::Instance(), "/korvandel/stage/unlocking", "sid", sid,
      [=] {
        Mark(stage);
        TellAchievement("song_" + sid);
        Tracker::Trace(trace, sid);
      },
      reason);
}

Task<bool> Unlock(std::shared_ptr<StoryModel> story) {
  return Ask(SongsManager::Instance(), "/korvandel/story/unlocking", "story_id", story->StoryID, [=] {
    if (!story->Restriction) story->Restriction = RestrictionModel{.UnlockType = RestrictionModel::Ad};
    story->Restriction->UnlockStatus = true;
    if (const auto songs = story->ChildStages(); !songs.empty()) Mark(*songs.front());
    TellAchievement("story_" + story->StoryID);
  });
}

ADPlacement PlacementAtHome() {
  if (SceneHelper::GetSceneShownCount("MainRoom") >= 2) return ADPlacement::manual;
  Tracker::Send("fast_ad_main", "check_ad");
  if (ADHelper::IsReady(ADPlacement::manual)) return ADPlacement::manual;
  Tracker::Send("fast_ad_main", "fast_on");
  if (!ADHelper::IsReady(ADPlacement::fast)) Tracker::Send("fast_ad_main", "fast_not_ready");
  return ADPlacement::fast;
}

Task<bool> Earn(StageModel stage, ADPlacement placement, std::string trace) {
  const bool seen = ADHelper::IsReady(placement);
  if (seen && !co_await ADHelper::Watch(placement)) co_return false;
  co_return co_await Unlock(std::move(stage), std::move(trace), seen ? "ad" : "sung");
}

}  // namespace game
