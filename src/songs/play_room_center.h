#pragma once
// The present play, carried from screen to screen: what is played, what was loaded for it, its music and its results.

#include <any>
#include <map>
#include <memory>
#include <optional>
#include <string>
#include <typeindex>
#include <vector>

#include "foundation/singleton.h"
#include "platform/tree/object.h"
#include "models/locations.h"
#include "models/result.h"
#include "models/stage.h"
#include "songs/audio_player.h"
#include "songs/beatmap.h"

namespace game {

std::string ToReportString(PlayMode mode);  // "free", "story", ...

struct ResourceWrapper {
  BeatmapModel beatmapModel;
  AudioClip music;
};

class PlayRoomCenter : public Singleton<PlayRoomCenter> {
 public:
  // What is played. The records are the play's own copies.
  PlayMode CurrentPlayMode = PlayMode::Stage;   // of the last prepared play; outlives it
  std::optional<StageModel> currentStageModel;  // the song with all its versions
  std::optional<StoryModel> currentStoryModel;
  std::optional<AdvChapterModel> CurrentAdvChapterModel;
  std::optional<AdvStageModel> CurrentAdvStageModel;
  std::string PlayingSid;                // the version being played
  PlayType GameType = PlayType::Normal;  // whose notes are the player's
  std::string RoundID;                   // "client_id" of the play's result

  void PrepareLoadingStage(StageModel group, std::string sid);
  void PrepareLoadingStory(StoryModel story, std::string sid, std::string begin_video = "", std::string end_video = "");
  void PrepareLoadingAdventure(AdvChapterModel chapter, const std::string& sid);
  void VSPrepareLoadingStage(StageModel stage, std::string sid, PlayMode mode);
  void ResetStageModel(const StageModel& fresh);  // in place of the one with the same sid, where this play has it
  void TryDestroyPlayRoom();                      // mode, CurrentIndex and currentNavigationType stay

  // What the playing stage is; none when there is none.
  std::optional<StageModel> CurrentPlayingStageModel() const;

  // What was loaded for it.
  std::optional<ResourceWrapper> Resources;
  void Prepare(ResourceWrapper loaded);
  void PrepareHp(const std::string& extra_blood);  // once the stage is known; an integer raises its HP
  int Hp = 0;                                      // of the stage, with the play's bonuses
  std::map<std::string, int> Extras;               // the bonuses, as reports tell them
  template <class T>
  std::shared_ptr<T>& Asset() {  // other folders keep here what they loaded for the play, one of each type
    std::any& kept = assets_[typeid(T)];
    if (!kept.has_value()) kept = std::shared_ptr<T>();
    return *std::any_cast<std::shared_ptr<T>>(&kept);
  }

  // While it is played.
  float BPM = 0;
  int CountdownPeriod = 0, CountdownMax = 4, CountdownTotalDuration = 0;  // ms; beats; ms
  int64_t CalculateOffsetTs() const { return CountdownTotalDuration; }
  bool NeedUndead = false;
  int deathCount = 0;
  bool isSingleStageFinished = false;
  std::string beginVideoPath, endVideoPath;
  static inline bool isTouch = false;  // a finger is on the lanes

  AudioPlayer& CreatePlayer(Object object);  // with the play's music; ends with the object
  AudioPlayer* APlayer() const;              // none once the object is gone
  double PlayingTime() const;                // ms
  float PlayFinishDuration() const;          // ms

  // Its results, in the order of play.
  void AppendResultSummary(ResultSummary summary) { resultSummaries.push_back(std::move(summary)); }
  std::vector<ResultSummary> resultSummaries;
  ResultSummary GetStageResultSummary() const;  // the first one
  ResultSummary GetStoryResultTotalSummary() const;
  int GetStoryProgress() const;  // whole percent

  // The main room's memory.
  int CurrentIndex = 0;           // of the song list: 0 its top, then its rows
  int currentNavigationType = 0;  // tab

 private:
  struct Music;
  void Begin(PlayMode mode, std::string sid, std::string begin_video = "", std::string end_video = "");
  std::map<std::type_index, std::any> assets_;
  Ref<Component> player_;
};

}  // namespace game
