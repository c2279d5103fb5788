// What roles look like, out of the bundles that they bring.

#include "content/downloads.h"
#include "foundation/hooks.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "playroom/play_load.h"
#include "playroom/revive.h"
#include "roles/own_roles_manager.h"

namespace game {
namespace {

constexpr int kAttempts = 4;

const PlayLoad kChosen([](auto&&...) {
  OwnRolesManager::Instance().CleanLoadedPrefabCache();
  return OwnRolesManager::Instance().TryLoadSelectedPrefabAsync();
});

void ShowFallen(Object place) {
  const OwnRolesManager& own = OwnRolesManager::Instance();
  if (!own.deathObject) return;
  const Object before = place.Child(0), made = own.deathObject->Make(place);
  made.SetPosition(before.Position());
  made.SetScale(before.Scale());
  before.Destroy();
  if (own.deathAudio) SEPlayer::Instance().PlaySpecifiedClip(own.deathAudio);
}
const Install kInstalled([] { Revive::ShowFallen = ShowFallen; });

OwnRoleAssetsModel TakeLook(const Bundle& bundle, AniTypes use) {
  const auto take = [&](const std::string& name) {
    const TemplatePtr found = Template::Take(bundle, name);
    return found ? found : Template::Take(bundle, name + "_ugoku");
  };
  OwnRoleAssetsModel look{.type = use};
  if (use == AniTypes::BF) {
    look.prefab = take("bf_play");
    look.giantPrefab = take("bf_play_giant");
    look.corruptPrefab = take("bf_play_erosion");
    look.defendPrefab = take("bf_play_defend");
    if (const auto config = bundle.Take("apocalypse_config.json")) {
      const Json told = Json::Parse(*config);
      look.apocalypsePrefab = take(told["ApocalypsePrefab"].String());
      look.enteringPrefab = take(told["InPrefab"].String());
      look.leavingPrefab = take(told["OutPrefab"].String());
      look.entering = told["InTs"].Int();
      look.leaving = told["OutTs"].Int();
      look.apocalypseHead = told["ApocalypseTexture"].String();
    }
  } else if (use == AniTypes::Gf) {
    look.prefab = take("gf_play");
  } else {
    look.prefab = take("bf_death");
    if (const auto sound = bundle.Take("bf_death_sound")) look.deathSound = AudioClip("bf_death_sound", *sound);
  }
  return look;
}

// The defaults come with the game.
OwnRoleAssetsModel BuiltInLook(const std::string& rid) {
  const auto look = [](AniTypes use, const char* name) {
    return OwnRoleAssetsModel{.IsDefault = true, .type = use, .prefab = Template::Find(name)};
  };
  if (rid == OwnRolesManager::DEFAULT_BF_RID) {
    auto own = look(AniTypes::BF, AppConfigManager::Plain() ? "BF_selfmade" : "BF_Default");
    own.giantPrefab = Template::Find("BF_giant");
    return own;
  }
  if (rid == OwnRolesManager::DESPLAY_BF) return look(AniTypes::BF, "BF_Default");
  if (rid == OwnRolesManager::DEFAULT_GF_RID) return look(AniTypes::Gf, "GF_Default");
  if (rid == OwnRolesManager::DEFAULT_REVIVES_RID) return look(AniTypes::Death, "Bf_Death");
  return {};
}

}  // namespace

Task<OwnRoleAssetsModel> OwnRolesManager::LoadPrefabAsync(std::optional<RoleModel> role, AniTypes use, bool as_decor,
                                                          std::stop_token stop, int timeout) {
  if (!role) co_return OwnRoleAssetsModel();
  const RemoteLocationModel decor =
      as_decor && role->AsDecorInfo ? role->AsDecorInfo->Animation : RemoteLocationModel();
  const bool other = decor.Exists() && decor != role->AnimationAsset;
  const RemoteLocationModel& file = other ? decor : role->AnimationAsset;
  if (!file.Exists()) co_return BuiltInLook(role->Rid);

  auto& cache = other ? loadedAsDecor_ : loaded_;
  if (const auto known = cache.CheckCacheIfHas(role->CacheKey()); known && known->prefab) co_return *known;
  OwnRoleAssetsModel look;
  try {
    look = TakeLook(
        co_await AssetUtils::LoadBundleAsync(file, AssetPathCenter::DefaultDownloadAssetsDirectory, stop, {}, timeout),
        use);
  } catch (const BundleNotFoundException&) {
    co_return OwnRoleAssetsModel();
  }  // another attempt would bring the same
  cache.Add(role->CacheKey(), look);
  co_return look;
}

Task<OwnRoleAssetsModel> OwnRolesManager::TryLoadPrefabAsync(std::optional<RoleModel> role, AniTypes use,
                                                             std::stop_token stop) {
  std::exception_ptr error;
  for (int attempt = 0; attempt < kAttempts; ++attempt) {
    try {
      co_return co_await LoadPrefabAsync(role, use, false, stop);
    } catch (const std::exception&) {
      error = std::current_exception();
    }
  }
  ReportError(error);
  co_return OwnRoleAssetsModel();
}

Task<TemplatePtr> OwnRolesManager::LoadGFDecorPrefabAsync(RoleModel gf, std::stop_token stop) {
  co_return (co_await LoadPrefabAsync(std::move(gf), AniTypes::Gf, true, std::move(stop))).prefab;
}

// One that can't be had leaves the look before it, and so does one that is no longer the chosen one.
Task<> OwnRolesManager::LoadSelected(AniTypes type) {
  const auto looks = [=, this] { return Selected(type)->ConstructPreviewingBF().value_or(Selected(type)->Role); };
  TemplatePtr& shown = type == AniTypes::BF ? roleObject : type == AniTypes::Gf ? gfObject : deathObject;
  const RoleModel chosen = looks();
  if (shown && shown_[size_t(type)] == chosen.CacheKey()) co_return;
  const OwnRoleAssetsModel look = co_await TryLoadPrefabAsync(chosen, type);
  if (!look.prefab || looks().CacheKey() != chosen.CacheKey()) co_return;
  shown = look.prefab;
  shown_[size_t(type)] = chosen.CacheKey();
  if (type == AniTypes::Death) deathAudio = look.deathSound;
}

Task<> OwnRolesManager::TryLoadSelectedPrefabAsync() {
  const Task<> loads[] = {LoadSelected(AniTypes::BF), LoadSelected(AniTypes::Gf), LoadSelected(AniTypes::Death)};
  for (const Task<>& load : loads) co_await load;
  if (IsDefaultBfUsing() && BfPreview.Model && !BfPreview.Prefab)
    BfPreview.Prefab = (co_await TryLoadPrefabAsync(BfPreview.Model, AniTypes::BF)).prefab;
  if (IsDefaultGfUsing() && GfPreview.Model && !GfPreview.Prefab)
    GfPreview.Prefab = (co_await TryLoadPrefabAsync(GfPreview.Model, AniTypes::Gf)).prefab;
}

}  // namespace game
