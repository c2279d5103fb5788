#pragma once
// Stages (songs that can be played), stories and adventure chapters, as the server describes them.

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "models/files.h"
#include "platform/data/json.h"

namespace game {

enum class PlayType { Normal = 0, Bf = 1, Boss = 2, None = -99 };  // the side that a player plays
std::string_view ToDescription(PlayType side);                     // its name in reports

enum class HitType { ALL = 0, BOSS = 1, BF = 2 };  // the side that a note belongs to

enum class BeatmapDifficulty { Easy = 1, Normal, Hard, Expert, Insane, Ultimate, Nightmare, Omega };

struct RestrictionModel {
  enum Type { Ad = 1, DailyFree = 2 };
  int UnlockType = 0;
  bool UnlockStatus = false;  // true once unlocked
  int Quantity = 0;
  int64_t UnlockTs = 0;  // ms
  std::optional<int> UnlockedEXLevel;

  bool Locked() const { return !UnlockStatus && UnlockType == Ad; }
  void Json(platform::JsonFields& f);
};

// The reply of an unlock request.
struct StageUnlockRespModel {
  bool UnlockStatus = false;
  std::string Sid, StoryID;
  void Json(platform::JsonFields& f);
};

// What a stage asks of the play room: its bundle and the names of its characters and backgrounds.
struct GameConfigure {
  RemoteLocationModel NormalAsset, VSAsset, VSEndAsset;
  std::vector<std::string> BfList, GfList, BossList, BgList, OtherList;
  std::vector<int> GroupList;  // how many extra characters stand in each group
  platform::Json RaceCoinModel;

  const RemoteLocationModel& CurrentAsset() const { return VSAsset.URLStr.empty() ? NormalAsset : VSAsset; }
  void Json(platform::JsonFields& f);
};

struct ProgressIconModel {
  CoverModel Light, Dark;
  void Json(platform::JsonFields& f);
};

struct SubMarkModel {
  static constexpr int New = 1;
  int Tag = 0;
  void Json(platform::JsonFields& f);
};

struct StageMetaModel {
  enum AssertFlag { Default = 0, SupportCustomBF = 1, SupportCustomGF = 2 };  // bits of assetFlag

  std::string Sid, Aid, Title, Artist;
  CoverModel Cover;
  int Difficulty = 0;
  int Hp = 0;            // as the server gave it; a play starts with at least 1
  int64_t Duration = 0;  // ms; 0 when the stage gives none
  int PlayTypeValue = 0;
  int assetFlag = Default;
  RemoteLocationModel Beatmap;      // the chart
  RemoteLocationModel BeatmapData;  // the music
  std::optional<GameConfigure> GameConfig;
  std::optional<ProgressIconModel> ProgressIcon;
  std::optional<SubMarkModel> SubMark;
  platform::Json Audition;  // only its presence means something
  std::string BossName, BFName;
  std::vector<std::string> Genres;
  int64_t CreateTs = 0;

  int CurrentDifficulty() const;  // within the values of BeatmapDifficulty
  PlayType GetPlayType() const;   // None for a number without a meaning
  HitType GetHitType() const;     // the notes of the side that is played
  void Json(platform::JsonFields& f);
};

struct AchievementModel {
  std::optional<int> TopProgress;  // percent
  void Json(platform::JsonFields& f);
};

// A record whose songs can be favourites.
struct IFavoriteSids {
  virtual ~IFavoriteSids() = default;
  virtual std::string GetSelfSid() const = 0;
  virtual std::vector<std::string> GetAllSids() const = 0;
  virtual bool IsFavorite(bool inner) const = 0;  // inner: only the record itself, not its other versions
};

// A song of the list, with its other versions.
struct StageModel : IFavoriteSids {
  StageMetaModel MetaModel;
  AchievementModel Achievement;
  std::optional<RestrictionModel> Restriction;
  std::vector<StageModel> MoreStageModels;
  int64_t FavoriteTs = 0;  // ms; above 0 for a favourite

  // The version with this id; the song itself when no version has it.
  const StageModel& SelectForSid(std::string_view sid) const;
  std::string GetSelfSid() const override { return MetaModel.Sid; }
  std::vector<std::string> GetAllSids() const override;
  bool IsFavorite(bool inner) const override;
  void Json(platform::JsonFields& f);
};

struct FreePlayProgressModel {
  int Current = 0, Max = 0;
  void Json(platform::JsonFields& f);
};

// The daily free song.
struct FreePlayModel : StageModel {
  enum class State { Progressing = 0, CanGet = 1, Finished = 2 };
  int64_t expiration = 0;  // server time, ms
  std::optional<FreePlayProgressModel> Progress, Unlock;

  State GetState() const;
  void Json(platform::JsonFields& f);
};

struct ChapterModel {
  StageModel Stage;
  RemoteLocationModel BeginAnimation, EndAnimation;  // videos
  void Json(platform::JsonFields& f);
};

struct StoryModel {
  std::string StoryID, Title;
  CoverModel Cover;
  std::vector<ChapterModel> ChapterModels;
  AchievementModel Achievement;
  std::optional<RestrictionModel> Restriction;

  std::vector<const StageModel*> ChildStages() const;
  const ChapterModel* ChapterModelForSid(std::string_view sid) const;  // null when absent
  const StageModel* NextStageModelForSid(std::string_view sid) const;  // null after the last
  void Json(platform::JsonFields& f);
};

// The banner of a song filter.
struct EntryModel {
  std::vector<std::string> Covers;
  std::string OpenUrl;
  int Style = 0;
  std::string id;  // that of the filter
  void Json(platform::JsonFields& f);
};

struct FilterModel {
  enum class Type { All = 0, Genre = 1, Tag = 2, Favorite = 3 };
  std::string id, title;
  Type filterType = Type::All;
  int tag = 0;
  std::string genre;
  std::optional<EntryModel> entryModel;
  void Json(platform::JsonFields& f);
};

}  // namespace game
