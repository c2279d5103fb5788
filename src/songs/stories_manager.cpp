#include "songs/stories_manager.h"

#include "foundation/preferences.h"
#include "models/replies.h"
#include "net/cacheable_download.h"
#include "songs/play.h"

namespace game {
namespace {
const PlayerPrefNormalString recommended{"Stories.RecommendedIds", "[]"};
}

Task<bool> StoriesManager::Fetch() {
  if (fetching_.Ended()) fetching_ = Load();
  return fetching_;
}

Task<bool> StoriesManager::Load() {
  try {
    auto sent = co_await CacheableDownload::GetData<StoryListModel>(NetworkHelper::GetRequest("/korvandel/story/list"),
                                                                    "story_list");
    if (!sent) throw NoResponseException();
    StoryListModel& reply = *sent;
    mainStoryModels = InOrder(std::move(reply.Items), reply.Recommended, std::mem_fn(&StoryModel::StoryID));
    recommended = ToJson(reply.Recommended);
    hasError = false;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
    hasError = true;
  }
  co_return !hasError;
}

Records<StoryModel> StoriesManager::RecommendedStoryModels() const {
  const auto ids = ParseJson<std::vector<std::string>>(recommended.Get());
  const auto& played = Play::Latest->story;
  Records<StoryModel> offers;
  for (const auto& story : mainStoryModels)
    if (std::ranges::find(ids, story->StoryID) != ids.end() && !(played && played->StoryID == story->StoryID))
      offers.push_back(story);
  return offers;
}

void StoriesManager::RefreshStoryModel(const StoryModel& story, int progress) {
  for (const auto& known : mainStoryModels) {
    if (known->StoryID != story.StoryID) continue;
    std::optional<int>& best = known->Achievement.TopProgress;
    best = std::max(best.value_or(0), std::min(progress, 100));
  }
}

void StoriesManager::StageModelUnlocked(const StageModel& stage) {
  for (const auto& story : mainStoryModels)
    for (ChapterModel& chapter : story->ChapterModels)
      if (chapter.Stage.MetaModel.Sid == stage.MetaModel.Sid) MarkUnlocked(chapter.Stage);
}

}  // namespace game
