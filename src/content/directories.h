#pragma once
// Where downloaded content is kept. The directories come into being with their first file.

#include <string>

#include "platform/data/files.h"

namespace game {

// A directory below the player's own, as a text:  LoadBundleAsync(file, AssetPathCenter::DecorDirectory)
struct ContentPath {
  const char* name;
  operator std::string() const { return platform::PersistentDirectory() + name; }
};

struct AssetPathCenter {
  static constexpr ContentPath DefaultDownloadAssetsDirectory{
      "/asset"},  // what plays need: charts, music, the bundles of stages
      AdventureDownloadAssetsDirectory{"/download/adventure"}, IntroduceDownloadAssetsDirectory{"/download/introduce"},
      VSCacheDirectory{"/vs/data"}, VSPKSliderCacheDirectory{"/vs/pkslider"}, WinActionDirectory{"/role/win/action"},
      DecorDirectory{"/role/decor"}, EmojiDirectory{"/role/emoji"}, NPCDirectory{"/role/npc"},
      EntryEffectDirectory{"/role/entryeffect"}, ArrowDirectory{"/gamepad/arrow"},
      ClickEffectDirectory{"/gamepad/clickeffect"}, HolidayDialogDirectory{"/holiday/dialog"},
      HolidayTextureDirectory{"/holiday/texture"}, ThemedLotteryDialogDirectory{"/lottery/dialog"},
      SeasonDialogDirectory{"/season/dialog"}, SeasonHotfixMainDirectory{"/season/hotfix/main"},
      SeasonHotfixAttractDirectory{"/season/hotfix/attract"}, SeasonHotfixTeamVSDirectory{"/season/hotfix/teamvs"},
      PlayRoomConfigDirectory{"/config/playroom"}, GameUIConfigDirectory{"/config/gameui"};

  static std::string AdventureInternalAssetsDirectory() { return platform::PackageDirectory() + "/adventure"; }
};

}  // namespace game
