#include "models/dynamic_config.h"

namespace game {

void RemoteDataPackModelBase::Json(platform::JsonFields& f) { f("android", Android); }
void RemoteBundleItemModel::Json(platform::JsonFields& f) {
  RemoteDataPackModelBase::Json(f);
  f("name", Name);
}
void SeasonGuideDialogModel::Json(platform::JsonFields& f) {
  f("color", ColorSeason)("title_season_override", TitleSeasonOverride)("use_no_title", UseNoTitle);
  f("background_music", BackgroundMusic);
  f("remote_background_prefab_override", RemoteBackgroundPrefabOverride);
}
void SingleDisplayPages::TitleKeyFrame::Json(platform::JsonFields& f) { f("time", Time)("title", Title); }
void SingleDisplayPages::Json(platform::JsonFields& f) {
  f("display_type", DisplayTypeValue)("resource", Resource)("color_title", ColorTitle)("title", Title);
  f("title_timeline", TitleTimeLine)("button_text", ButtonText)("button_delay_ts", ButtonDelayTs);
  f("is_loop", IsLoop)("name_boxes", NameBoxes)("mute_bgm", MuteBGM);
  f("remote_prefab_override", RemotePrefabOverride);
}
void SeasonGuideModel::Json(platform::JsonFields& f) { f("season", Season)("dialog", Dialog)("pages", Pages); }
void RoleCollectionDescriptorModel::Json(platform::JsonFields& f) {
  f("rids", rids)("auto_unlock_count", AutoUnlockCount);
}
void DynamicCollectionListModel::Json(platform::JsonFields& f) {
  f("description", Description)("entry_cover", EntryCover)("remote_prefab", Prefab);
  f("collection_descriptor", CollectionDescriptor);
}
void HolidayActivityModel::Json(platform::JsonFields& f) {
  f("entry_cover", EntryCover)("entry_title", EntryTitle)("entry_title_color", EntryTitleColor);
  f("entry_time_color", EntryTimeColor)("token_not_enough_message", TokenNotEnoughMessage);
  f("popup_window", PopupWindow)("main_window", MainWindow)("playroom_config", PlayRoomConfig);
}
void HolidayBackgroundReplacementModel::Json(platform::JsonFields& f) {
  f("background_pack", BackgroundPack)("background_prefab_pack", BackgroundPrefabPack);
}
void SeasonHotfixBundleConfigModel::Json(platform::JsonFields& f) {
  f("main", Main)("attract", Attract)("teamvs", TeamVS);
}
void TeamVSTermModel::FactionalTermModel::Json(platform::JsonFields& f) {
  f("name", Name)("color", Color)("border_color", BorderColor);
}
void TeamVSTermModel::Json(platform::JsonFields& f) {
  f("fight_for", FightFor)("win", Win)("lose", Lose)("faction", Faction);
}
void WorldBattleModel::Faction::Json(platform::JsonFields& f) { f("name", Name)("color", Color); }
void WorldBattleModel::Rank::Json(platform::JsonFields& f) { f("title", Title); }
void WorldBattleModel::Json(platform::JsonFields& f) {
  f("world_rank_desc", WorldRankDesc)("factions", Factions)("ranks", Ranks);
}

}  // namespace game
