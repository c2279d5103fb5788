#pragma once
// What the server changes of the game's looks for the present season, in place of the built-in content.
//
//   const auto hotfix = co_await SeasonHotfixManager::Instance().Attract.LoadAsync();
//   if (hotfix) look = Template::Take(hotfix->bundle, hotfix->overrides["attractEffectOverride"].String());

#include "content/downloads.h"
#include "foundation/singleton.h"
#include "models/dynamic_config.h"
#include "platform/tree/object.h"

namespace game {

struct SeasonHotfix {
  Bundle bundle;
  Json overrides;  // for each thing that is replaced, the name of another one in the bundle
};
using SeasonHotfixPtr = std::shared_ptr<const SeasonHotfix>;

class SeasonHotfixSlot : public Owner {
 public:
  using Source = std::optional<RemoteBundleItemModel> SeasonHotfixBundleConfigModel::*;
  SeasonHotfixSlot(Source source, ContentPath directory) : source_(source), directory_(directory) {}

  void StartPreload();
  Task<SeasonHotfixPtr> LoadAsync();  // none: the season changes nothing here, or the player gave up
  SeasonHotfixPtr CachedAsset() const { return cached_; }  // the last one loaded
  void TryRelease() { cached_.reset(); }

 private:
  RemoteBundleItemInfo Wanted() const;
  Source source_;
  ContentPath directory_;
  RemoteBundleItemInfo item_;
  SeasonHotfixPtr cached_;
};

class SeasonHotfixManager : public Singleton<SeasonHotfixManager> {
 public:
  // A drawing as the season wants it, else the built-in one of that name. `group` is one of the overrides. None: there is
  // neither.
  static Object Draw(const char* group, const std::string& name, Object parent);

  SeasonHotfixSlot Main{&SeasonHotfixBundleConfigModel::Main, AssetPathCenter::SeasonHotfixMainDirectory},
      Attract{&SeasonHotfixBundleConfigModel::Attract, AssetPathCenter::SeasonHotfixAttractDirectory},
      TeamVS{&SeasonHotfixBundleConfigModel::TeamVS, AssetPathCenter::SeasonHotfixTeamVSDirectory};

  // Once the season is known.
  void StartPreload() { Main.StartPreload(), Attract.StartPreload(), TeamVS.StartPreload(); }
};

}  // namespace game
