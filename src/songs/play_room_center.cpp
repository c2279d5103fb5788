/*
 * Holds the state of the play in progress, from the choice of a song to its results. The
 * PrepareLoading methods store the model for their mode and end in Begin, which sets the mode and
 * the sid; CurrentPlayingStageModel later finds the played version through these two. Once the
 * files are loaded, Prepare takes them over and derives the countdown, PrepareHp sets the hp, and
 * CreatePlayer makes the player from the loaded clip. TryDestroyPlayRoom drops the models,
 * resources and results again.
 */
#include "songs/play_room_center.h"

#include <algorithm>
#include <charconv>

#include "foundation/hooks.h"
#include "platform/data/digest.h"

namespace game {

std::string ToReportString(PlayMode mode) {
  // Indexed by the mode's number, so the names must keep the order of the enum; a number beyond
  // the table reads as "free".
  static constexpr const char* kNames[] = {"free",          "story",        "adventure",    "role_challenge",
                                           "match_offline", "match_online", "private_room", "arena",
                                           "boss_fight",    "world_boss",   "team_vs",      "trial"};
  const auto index = static_cast<size_t>(mode);
  return index < std::size(kNames) ? kNames[index] : kNames[0];
}

// --- preparing ---

void PlayRoomCenter::Begin(PlayMode mode, std::string sid, std::string begin_video, std::string end_video) {
  CurrentPlayMode = AppState::Mode = mode;
  PlayingSid = std::move(sid);
  beginVideoPath = std::move(begin_video);
  endVideoPath = std::move(end_video);
  isSingleStageFinished = false;
  // A round gets a new id and a fresh death count, also when the same song is played again.
  RoundID = PlainRandomId();
  deathCount = 0;
}

void PlayRoomCenter::PrepareLoadingStage(StageModel group, std::string sid) {
  currentStageModel = std::move(group);
  Begin(PlayMode::Stage, std::move(sid));
}

void PlayRoomCenter::PrepareLoadingStory(StoryModel story, std::string sid, std::string begin_video,
                                         std::string end_video) {
  // Another song of the same story keeps the results so far. For another story the room is emptied
  // first, as doing it afterwards would drop the new model too.
  if (!currentStoryModel || currentStoryModel->StoryID != story.StoryID) {
    TryDestroyPlayRoom();
    currentStoryModel = std::move(story);
  }
  // A stage played again counts once.
  std::erase_if(resultSummaries, [&](const ResultSummary& earlier) { return earlier.sid == sid; });
  // The sid is moved only now, after the results were compared with it.
  Begin(PlayMode::Story, std::move(sid), std::move(begin_video), std::move(end_video));
}

void PlayRoomCenter::PrepareLoadingAdventure(AdvChapterModel chapter, const std::string& sid) {
  const auto section = std::find_if(chapter.Sections.begin(), chapter.Sections.end(),
                                    [&](const AdvStageModel& candidate) { return candidate.Stage.Sid == sid; });
  CurrentAdvStageModel.reset();
  // Copied before the chapter is moved, as the iterator points into its sections. An unknown sid
  // leaves no section, and then no stage is found for this play.
  if (section != chapter.Sections.end()) CurrentAdvStageModel = *section;
  CurrentAdvChapterModel = std::move(chapter);
  Begin(PlayMode::Adventure, sid);
}

void PlayRoomCenter::VSPrepareLoadingStage(StageModel stage, std::string sid, PlayMode mode) {
  currentStageModel = std::move(stage);
  Begin(mode, std::move(sid));
}

void PlayRoomCenter::ResetStageModel(const StageModel& fresh) {
  const auto replace = [&](StageModel& stage) {
    if (stage.MetaModel.Sid == fresh.MetaModel.Sid) stage = fresh;
  };
  if (CurrentPlayMode == PlayMode::Story && currentStoryModel) {
    for (ChapterModel& chapter : currentStoryModel->ChapterModels) replace(chapter.Stage);
  } else if ((CurrentPlayMode == PlayMode::Stage || CurrentPlayMode == PlayMode::RoleChallenge) && currentStageModel) {
    // Both the list and the song itself are searched, as either may hold the version with this
    // sid.
    for (StageModel& version : currentStageModel->MoreStageModels) replace(version);
    replace(*currentStageModel);
  }
}

void PlayRoomCenter::TryDestroyPlayRoom() {
  assets_.clear();
  currentStageModel.reset();
  currentStoryModel.reset();
  CurrentAdvChapterModel.reset();
  PlayingSid.clear();
  Resources.reset();
  resultSummaries.clear();
}

std::optional<StageModel> PlayRoomCenter::CurrentPlayingStageModel() const {
  if (CurrentPlayMode == PlayMode::Story) {
    const ChapterModel* chapter = currentStoryModel ? currentStoryModel->ChapterModelForSid(PlayingSid) : nullptr;
    return chapter ? std::optional(chapter->Stage) : std::nullopt;
  }
  if (CurrentPlayMode == PlayMode::Adventure) {
    if (!CurrentAdvStageModel) return std::nullopt;
    StageModel stage;
    // Only the meta data is taken from the section, so it is wrapped in a stage that is otherwise
    // empty.
    stage.MetaModel = CurrentAdvStageModel->Stage;
    return stage;
  }
  return currentStageModel ? std::optional(currentStageModel->SelectForSid(PlayingSid)) : std::nullopt;
}

void PlayRoomCenter::Prepare(ResourceWrapper loaded) {
  loaded.beatmapModel.PrepareNotes();
  Resources = std::move(loaded);
  // Read from Resources, since loaded was moved from. At 120 bpm a beat of the countdown lasts 500
  // ms.
  BPM = Resources->beatmapModel.Bpm;
  // In single precision: all players of a room must get the same number.
  CountdownPeriod = BPM > 0 ? static_cast<int>(std::min(60.0f / BPM, 60.0f) * 1000.0f) : 0;
  CountdownTotalDuration = CountdownPeriod * CountdownMax;
}

void PlayRoomCenter::PrepareHp(const std::string& extra_blood) {
  Extras.clear();
  const auto stage = CurrentPlayingStageModel();
  Hp = stage ? stage->MetaModel.Hp : 0;
  int extra = 0;
  const auto [end, error] = std::from_chars(extra_blood.data(), extra_blood.data() + extra_blood.size(), extra);
  // Text left over after the number voids it: "3" gives 3 extra, "3x" none, and Extras stays
  // empty.
  if (error != std::errc() || end != extra_blood.data() + extra_blood.size()) return;
  Hp += extra;
  Extras["ab_extra_hp"] = extra;
}

// --- music ---

struct PlayRoomCenter::Music : Component {
  AudioPlayer player;
  Music(AudioClip clip, float duration) : player(std::move(clip), duration) {}
};

AudioPlayer& PlayRoomCenter::CreatePlayer(Object object) {
  // Else the former song could go on beside the new one.
  if (AudioPlayer* present = APlayer()) present->Stop();
  auto* music = object.Add<Music>(Resources ? Resources->music : AudioClip(), PlayFinishDuration());
  player_ = music;
  // A reference into the component, valid as long as that lives.
  return music->player;
}

AudioPlayer* PlayRoomCenter::APlayer() const {
  Component* music = player_.Get();
  // The cast relies on player_ holding a Music, as CreatePlayer sets it.
  return music ? &static_cast<Music*>(music)->player : nullptr;
}

double PlayRoomCenter::PlayingTime() const {
  const AudioPlayer* player = APlayer();
  return player ? static_cast<double>(player->PlayingTimestamp()) : 0;
}

float PlayRoomCenter::PlayFinishDuration() const {
  if (!Resources) return 60;
  const auto stage = CurrentPlayingStageModel();
  // Qualified, because the method of the same name hides the free function.
  return game::PlayFinishDuration(stage ? stage->MetaModel.Duration : 0, Resources->beatmapModel.TotalTime,
                                  Resources->music);
}

// --- results ---

ResultSummary PlayRoomCenter::GetStageResultSummary() const {
  return resultSummaries.empty() ? ResultSummary() : resultSummaries.front();
}

ResultSummary PlayRoomCenter::GetStoryResultTotalSummary() const {
  ResultSummary total;
  // Without results there is no full combo; otherwise one song that lacks it makes the total
  // false.
  total.allCombo = !resultSummaries.empty();
  for (const ResultSummary& one : resultSummaries) {
    total.perfect += one.perfect;
    total.great += one.great;
    total.good += one.good;
    total.miss += one.miss;
    total.blood += one.blood;
    total.score += one.score;
    total.maxCombo += one.maxCombo;
    total.allCombo = total.allCombo && one.allCombo;
    total.nodeCount += one.nodeCount;
    total.maxScore += one.maxScore;
    total.topStar += one.topStar;
    total.progress += one.progress;
    total.clickCount += one.clickCount;
  }
  return total;
}

int PlayRoomCenter::GetStoryProgress() const {
  const size_t stages = currentStoryModel ? currentStoryModel->ChapterModels.size() : 0;
  if (resultSummaries.empty() || stages == 0) return 0;
  // A last stage below 100 isn't counted yet: 2 results of 5 stages, the last at 70, give 1 * 100
  // / 5 = 20.
  const size_t done = resultSummaries.size() - (resultSummaries.back().progress < 100 ? 1 : 0);
  return static_cast<int>(done * 100 / stages);
}

}  // namespace game
