#pragma once
// The entries of the dynamic configuration: content of seasons and events that changes without an update of the game.

#include <map>
#include <optional>

#include "models/files.h"
#include "models/rank.h"

namespace game {

// A downloadable archive.
struct RemoteDataPackModelBase {
  std::optional<RemoteLocationModel> Android;
  std::optional<RemoteLocationModel> RemoteLocation() const { return Android; }
  void Json(platform::JsonFields& f);
};

// One thing in such an archive, as caches know it.
struct RemoteBundleItemInfo {
  RemoteLocationModel Model;
  std::string Name;
  bool operator==(const RemoteBundleItemInfo&) const = default;
};

struct RemoteBundleItemModel : RemoteDataPackModelBase {
  std::string Name;
  RemoteBundleItemInfo ToInfo() const { return {Android.value_or(RemoteLocationModel()), Name}; }
  void Json(platform::JsonFields& f);
};

struct SeasonGuideDialogModel {
  std::string ColorSeason = "#FF8800", TitleSeasonOverride;
  bool UseNoTitle = false;
  std::optional<RemoteLocationModel> BackgroundMusic;
  std::optional<RemoteBundleItemModel> RemoteBackgroundPrefabOverride;
  void Json(platform::JsonFields& f);
};

struct SingleDisplayPages {
  enum class DisplayType { Title, VideoTitleDown, VideoTitleUp, NameBox, HeroDisplay };
  struct TitleKeyFrame {
    double Time = 0;
    std::string Title;
    void Json(platform::JsonFields& f);
  };
  DisplayType DisplayTypeValue = DisplayType::Title;
  std::optional<RemoteLocationModel> Resource;
  std::string ColorTitle = "#AD4AFF", Title, ButtonText;
  std::vector<TitleKeyFrame> TitleTimeLine;
  int ButtonDelayTs = 0;
  bool IsLoop = true, MuteBGM = false;
  std::vector<platform::Json> NameBoxes;  // cards of players
  std::optional<RemoteBundleItemModel> RemotePrefabOverride;
  void Json(platform::JsonFields& f);
};

struct SeasonGuideModel {
  int Season = 0;
  std::optional<SeasonGuideDialogModel> Dialog;
  std::vector<SingleDisplayPages> Pages;
  void Json(platform::JsonFields& f);
};

struct RoleCollectionDescriptorModel {
  std::vector<std::string> rids;
  int AutoUnlockCount = 0;
  void Json(platform::JsonFields& f);
};

struct DynamicCollectionListModel {
  std::string Description;
  std::optional<CoverModel> EntryCover;
  std::optional<RemoteBundleItemModel> Prefab;
  std::optional<RoleCollectionDescriptorModel> CollectionDescriptor;
  void Json(platform::JsonFields& f);
};

struct HolidayActivityModel {
  std::optional<CoverModel> EntryCover;
  std::string EntryTitle, EntryTitleColor, EntryTimeColor, TokenNotEnoughMessage;
  std::optional<RemoteBundleItemModel> PopupWindow, MainWindow, PlayRoomConfig;
  void Json(platform::JsonFields& f);
};

struct HolidayBackgroundReplacementModel {
  std::optional<RemoteDataPackModelBase> BackgroundPack;
  std::optional<RemoteBundleItemModel> BackgroundPrefabPack;
  void Json(platform::JsonFields& f);
};

struct SeasonHotfixBundleConfigModel {
  std::optional<RemoteBundleItemModel> Main, Attract, TeamVS;
  void Json(platform::JsonFields& f);
};

struct TeamVSTermModel {
  struct FactionalTermModel {
    std::string Name, Color = "#FFFFFF", BorderColor = "#000000";
    void Json(platform::JsonFields& f);
  };
  std::string FightFor, Win, Lose;
  std::map<std::string, FactionalTermModel> Faction;  // by the faction's name or number
  void Json(platform::JsonFields& f);
};

struct WorldBattleModel {
  struct Faction {
    std::string Name, Color;
    void Json(platform::JsonFields& f);
  };
  struct Rank {
    std::string Title;
    void Json(platform::JsonFields& f);
  };
  std::string WorldRankDesc;
  std::map<int, Faction> Factions;
  std::map<int, Rank> Ranks;
  void Json(platform::JsonFields& f);
};

}  // namespace game

template <>
struct std::hash<game::RemoteBundleItemInfo> {
  size_t operator()(const game::RemoteBundleItemInfo& item) const {
    return std::hash<game::RemoteLocationModel>()(item.Model) * 31 + std::hash<std::string>()(item.Name);
  }
};
