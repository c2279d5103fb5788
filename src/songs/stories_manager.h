#pragma once
// The stories of the server: songs in a row, each with its own chapter.

#include "models/stage.h"
#include "songs/catalogue.h"

namespace game {

class StoriesManager : public Singleton<StoriesManager> {
 public:
  Records<StoryModel> mainStoryModels;  // the recommended ones in front
  Task<bool> Fetch();                   // false on failure, and the present stories stay; a second call joins the first
  bool hasError = false;                // of the last fetch

  Records<StoryModel> RecommendedStoryModels() const;             // to offer after a play
  void RefreshStoryModel(const StoryModel& story, int progress);  // percent
  void StageModelUnlocked(const StageModel& stage);               // once the server has confirmed it

 private:
  Task<bool> Load();
  Task<bool> fetching_;
};

}  // namespace game
