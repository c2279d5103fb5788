#include "models/stage.h"

#include <algorithm>

namespace game {
using platform::JsonFields;

namespace {

template <class Items, class SidOf>
size_t IndexOfSid(const Items& items, std::string_view sid, SidOf sid_of) {
  return std::find_if(items.begin(), items.end(), [&](const auto& item) { return sid_of(item) == sid; }) -
         items.begin();
}

bool Reached(const std::optional<FreePlayProgressModel>& progress) {
  return !progress || progress->Current >= progress->Max;
}

}  // namespace

std::string_view ToDescription(PlayType side) {
  switch (side) {
    case PlayType::Normal: return "Normal";
    case PlayType::Bf: return "Bf";
    case PlayType::Boss: return "Boss";
    case PlayType::None: break;
  }
  return "None";
}

int StageMetaModel::CurrentDifficulty() const {
  return std::clamp(Difficulty, int(BeatmapDifficulty::Easy), int(BeatmapDifficulty::Omega));
}

PlayType StageMetaModel::GetPlayType() const {
  return PlayTypeValue >= 0 && PlayTypeValue <= 2 ? PlayType(PlayTypeValue) : PlayType::None;
}

HitType StageMetaModel::GetHitType() const {
  switch (GetPlayType()) {
    case PlayType::Bf: return HitType::BF;
    case PlayType::Boss: return HitType::BOSS;
    default: return HitType::ALL;
  }
}

const StageModel& StageModel::SelectForSid(std::string_view sid) const {
  if (sid.empty() || sid == MetaModel.Sid) return *this;
  const size_t index = IndexOfSid(MoreStageModels, sid, [](auto& version) { return version.MetaModel.Sid; });
  return index < MoreStageModels.size() ? MoreStageModels[index] : *this;
}

std::vector<std::string> StageModel::GetAllSids() const {
  std::vector<std::string> sids{MetaModel.Sid};
  for (const StageModel& version : MoreStageModels) sids.push_back(version.MetaModel.Sid);
  return sids;
}

bool StageModel::IsFavorite(bool inner) const {
  return FavoriteTs > 0 || (!inner && std::any_of(MoreStageModels.begin(), MoreStageModels.end(),
                                                  [](const StageModel& version) { return version.FavoriteTs > 0; }));
}

FreePlayModel::State FreePlayModel::GetState() const {
  const bool unlocked =
      Restriction && Restriction->UnlockStatus && Restriction->UnlockType == RestrictionModel::DailyFree;
  if (unlocked && Reached(Unlock)) return State::Finished;
  return Reached(Progress) ? State::CanGet : State::Progressing;
}

std::vector<const StageModel*> StoryModel::ChildStages() const {
  std::vector<const StageModel*> stages;
  for (const ChapterModel& chapter : ChapterModels) stages.push_back(&chapter.Stage);
  return stages;
}

const ChapterModel* StoryModel::ChapterModelForSid(std::string_view sid) const {
  const size_t index = IndexOfSid(ChapterModels, sid, [](auto& chapter) { return chapter.Stage.MetaModel.Sid; });
  return index < ChapterModels.size() ? &ChapterModels[index] : nullptr;
}

const StageModel* StoryModel::NextStageModelForSid(std::string_view sid) const {
  const size_t index = IndexOfSid(ChapterModels, sid, [](auto& chapter) { return chapter.Stage.MetaModel.Sid; });
  return index + 1 < ChapterModels.size() ? &ChapterModels[index + 1].Stage : nullptr;
}

void RestrictionModel::Json(JsonFields& f) {
  f("unlock_type", UnlockType);
  f("unlock_status", UnlockStatus);
  f("quantity", Quantity);
  f("unlock_ts", UnlockTs);
  f("unlocked_ex_level", UnlockedEXLevel);
}

void StageUnlockRespModel::Json(JsonFields& f) {
  f("unlock_status", UnlockStatus);
  f("sid", Sid);
  f("story_id", StoryID);
}

void GameConfigure::Json(JsonFields& f) {
  f("asset", NormalAsset);
  f("vs_asset", VSAsset);
  f("vs_end_asset", VSEndAsset);
  f("bfs", BfList);
  f("gfs", GfList);
  f("bosses", BossList);
  f("bgs", BgList);
  f("others", OtherList);
  f("groups", GroupList);
  f("race_coin", RaceCoinModel);
}

void ProgressIconModel::Json(JsonFields& f) { f("light", Light)("dark", Dark); }
void SubMarkModel::Json(JsonFields& f) { f("tag", Tag); }
void AchievementModel::Json(JsonFields& f) { f("top_progress", TopProgress); }

void StageMetaModel::Json(JsonFields& f) {
  f.Vital("sid", Sid);
  f("aid", Aid);
  f("title", Title);
  f("artist", Artist);
  f("cover", Cover);
  f("difficulty", Difficulty);
  f("hp", Hp);
  f("duration", Duration);
  f("play_type", PlayTypeValue);
  f("asset_flag", assetFlag);
  f("beatmap", Beatmap);
  f("beatmap_data", BeatmapData);
  f("game_config", GameConfig);
  f("progress_icon", ProgressIcon);
  f("sub_mark", SubMark);
  f("audition", Audition);
  f("boss_name", BossName);
  f("bf_name", BFName);
  f("genres", Genres);
  f("create_ts", CreateTs);
}

void StageModel::Json(JsonFields& f) {
  f.Vital("stage", MetaModel);
  f("achievement", Achievement);
  f("restriction", Restriction);
  f("more", MoreStageModels);
  f("favorite_ts", FavoriteTs);
}

void FreePlayProgressModel::Json(JsonFields& f) { f.Within("current", Current, 0, 100).Within("max", Max, 0, 100); }

void FreePlayModel::Json(JsonFields& f) {
  StageModel::Json(f);
  f("expiration", expiration);
  f("progress", Progress);
  f("unlock", Unlock);
}

void ChapterModel::Json(JsonFields& f) {
  f.Vital("stage", Stage);
  f("begin_animation", BeginAnimation);
  f("end_animation", EndAnimation);
}

void StoryModel::Json(JsonFields& f) {
  f.Vital("story_id", StoryID);
  f("title", Title);
  f("cover", Cover);
  f("chapters", ChapterModels);
  f("achievement", Achievement);
  f("restriction", Restriction);
}

void EntryModel::Json(JsonFields& f) {
  f("covers", Covers);
  f("open_url", OpenUrl);
  f("style", Style);
  f("id", id);
}

void FilterModel::Json(JsonFields& f) {
  f("id", id);
  f("filter_type", filterType);
  f("title", title);
  f("tag", tag);
  f("genre", genre);
  f("entry_model", entryModel);
}

}  // namespace game
