#pragma once
// The entries of the dynamic configuration: content of seasons and events that changes without an update of the game.

#include <map>
#include <optional>

#include "models/files.h"

namespace game {

// A downloadable archive.
struct RemoteDataPackModelBase {
  std::optional<RemoteLocationModel> Android;
  std::optional<RemoteLocationModel> RemoteLocation() const { return Android; }
  void Json(platform::JsonFields& f) { f("android", Android); }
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
  void Json(platform::JsonFields& f) {
    RemoteDataPackModelBase::Json(f);
    f("name", Name);
  }
};

struct SeasonGuideDialogModel {
  std::string ColorSeason = "#FF8800", TitleSeasonOverride;
  bool UseNoTitle = false;
  std::optional<RemoteLocationModel> BackgroundMusic;
  std::optional<RemoteBundleItemModel> RemoteBackgroundPrefabOverride;
  void Json(platform::JsonFields& f) {
    f("color", ColorSeason)("title_season_override", TitleSeasonOverride)("use_no_title", UseNoTitle);
    f("background_music", BackgroundMusic);
    f("remote_background_prefab_override", RemoteBackgroundPrefabOverride);
  }
};

struct SingleDisplayPages {
  enum class DisplayType { Title, VideoTitleDown, VideoTitleUp, NameBox, HeroDisplay };
  struct TitleKeyFrame {
    double Time = 0;
    std::string Title;
    void Json(platform::JsonFields& f) { f("time", Time)("title", Title); }
  };
  DisplayType DisplayTypeValue = DisplayType::Title;
  std::optional<RemoteLocationModel> Resource;
  std::string ColorTitle = "#AD4AFF", Title, ButtonText;
  std::vector<TitleKeyFrame> TitleTimeLine;
  int ButtonDelayTs = 0;
  bool IsLoop = true, MuteBGM = false;
  std::vector<platform::Json> NameBoxes;  // cards of players
  std::optional<RemoteBundleItemModel> RemotePrefabOverride;
  void Json(platform::JsonFields& f) {
    f("display_type", DisplayTypeValue)("resource", Resource)("color_title", ColorTitle)("title", Title);
    f("title_timeline", TitleTimeLine)("button_text", ButtonText)("button_delay_ts", ButtonDelayTs);
    f("is_loop", IsLoop)("name_boxes", NameBoxes)("mute_bgm", MuteBGM);
    f("remote_prefab_override", RemotePrefabOverride);
  }
};

struct SeasonGuideModel {
  int Season = 0;
  std::optional<SeasonGuideDialogModel> Dialog;
  std::vector<SingleDisplayPages> Pages;
  void Json(platform::JsonFields& f) { f("season", Season)("dialog", Dialog)("pages", Pages); }
};

struct RoleCollectionDescriptorModel {
  std::vector<std::string> rids;
  int AutoUnlockCount = 0;
  void Json(platform::JsonFields& f) { f("rids", rids)("auto_unlock_count", AutoUnlockCount); }
};

struct DynamicCollectionListModel {
  std::string Description;
  std::optional<CoverModel> EntryCover;
  std::optional<RemoteBundleItemModel> Prefab;
  std::optional<RoleCollectionDescriptorModel> CollectionDescriptor;
  void Json(platform::JsonFields& f) {
    f("description", Description)("entry_cover", EntryCover)("remote_prefab", Prefab);
    f("collection_descriptor", CollectionDescriptor);
  }
};

struct HolidayActivityModel {
  std::optional<CoverModel> EntryCover;
  std::string EntryTitle, EntryTitleColor, EntryTimeColor, TokenNotEnoughMessage;
  std::optional<RemoteBundleItemModel> PopupWindow, MainWindow, PlayRoomConfig;
  void Json(platform::JsonFields& f) {
    f("entry_cover", EntryCover)("entry_title", EntryTitle)("entry_title_color", EntryTitleColor);
    f("entry_time_color", EntryTimeColor)("token_not_enough_message", TokenNotEnoughMessage);
    f("popup_window", PopupWindow)("main_window", MainWindow)("playroom_config", PlayRoomConfig);
  }
};

struct HolidayBackgroundReplacementModel {
  std::optional<RemoteDataPackModelBase> BackgroundPack;
  std::optional<RemoteBundleItemModel> BackgroundPrefabPack;
  void Json(platform::JsonFields& f) {
    f("background_pack", BackgroundPack)("background_prefab_pack", BackgroundPrefabPack);
  }
};

struct SeasonHotfixBundleConfigModel {
  std::optional<RemoteBundleItemModel> Main, Attract, TeamVS;
  void Json(platform::JsonFields& f) { f("main", Main)("attract", Attract)("teamvs", TeamVS); }
};

struct TeamVSTermModel {
  struct FactionalTermModel {
    std::string Name, Color = "#FFFFFF", BorderColor = "#000000";
    void Json(platform::JsonFields& f) { f("name", Name)("color", Color)("border_color", BorderColor); }
  };
  std::string FightFor, Win, Lose;
  std::map<std::string, FactionalTermModel> Faction;  // by the faction's name or number
  void Json(platform::JsonFields& f) { f("fight_for", FightFor)("win", Win)("lose", Lose)("faction", Faction); }
};

struct WorldBattleModel {
  struct Faction {
    std::string Name, Color;
    void Json(platform::JsonFields& f) { f("name", Name)("color", Color); }
  };
  struct Rank {
    std::string Title;
    void Json(platform::JsonFields& f) { f("title", Title); }
  };
  std::string WorldRankDesc;
  std::map<int, Faction> Factions;
  std::map<int, Rank> Ranks;
  void Json(platform::JsonFields& f) { f("world_rank_desc", WorldRankDesc)("factions", Factions)("ranks", Ranks); }
};

}  // namespace game

template <>
struct std::hash<game::RemoteBundleItemInfo> {
  size_t operator()(const game::RemoteBundleItemInfo& item) const {
    return std::hash<game::RemoteLocationModel>()(item.Model) * 31 + std::hash<std::string>()(item.Name);
  }
};
