#pragma once
// The characters that the player owns, the chosen ones, and what they look like. The device keeps them too, so that a
// start has them before the server answers.
//
//   OwnRolesManager& roles = OwnRolesManager::Instance();
//   co_await roles.TryLoadSelectedPrefabAsync();   // before a play
//   if (roles.roleObject) roles.roleObject->Make();
//
//   const OwnRoleAssetsModel look = co_await roles.LoadPrefabAsync(role, AniTypes::BF);

#include <array>

#include "content/memory_cacher.h"
#include "foundation/preferences.h"
#include "foundation/singleton.h"
#include "models/dynamic_config.h"
#include "models/role.h"
#include "platform/sound/sound.h"
#include "platform/tree/template.h"

namespace game {

struct RewardModel;

using OwnRole = std::shared_ptr<CustomBfModel>;  // all who hold an entry see its changes

struct OwnRoleAssetsModel {  // of one use of a role; what its bundle lacks is none
  bool IsDefault = false;    // it comes with the game
  AniTypes type = AniTypes::BF;
  TemplatePtr prefab;
  TemplatePtr giantPrefab, corruptPrefab, defendPrefab, apocalypsePrefab;  // other forms of a BF
  TemplatePtr enteringPrefab, leavingPrefab;  // on the way into the last one, and back; each for so many ms
  int64_t entering = 0, leaving = 0;
  std::string apocalypseHead;  // a picture that comes with the game
  AudioClip deathSound;
};

struct PreviewModel {  // stands in where a stage lacks its own
  std::optional<RoleModel> Model;
  TemplatePtr Prefab;
};

enum class BFEditType { BFPanel, BattleBFTeamDialog };  // where a BF is edited
enum class EXUnlockType { None, Upgrade, Max };

class OwnRolesManager : public Singleton<OwnRolesManager> {
 public:
  static constexpr const char *DEFAULT_BF_RID = "__DEFAULT_BF__", *DEFAULT_GF_RID = "__DEFAULT_GF__",
                              *DEFAULT_REVIVES_RID = "__DEFAULT_REVIVES__", *DESPLAY_BF = "__DESPLAY_BF__",
                              *NO_ORNAMENTS = "__NO_ORNAMENTS__";
  static constexpr std::array BattleBFDefaultRids = {DEFAULT_BF_RID, "__DEFAULT_BF2__", "__DEFAULT_BF3__"};
  static bool IsDefaultRid(const std::string& rid);  // one of a team

  // --- the chosen ones ---

  OwnRole selectedRole, selectedRevive, selectGf;  // never none
  bool IsDefaultBfUsing() const { return selectedRole->Role.Rid == DEFAULT_BF_RID; }
  bool IsDefaultGfUsing() const { return selectGf->Role.Rid == DEFAULT_GF_RID; }
  const OwnRole& Selected(AniTypes type) const;
  Task<> Choose(AniTypes type, OwnRole role);  // at once here, then in the profile; throws when that refuses it

  // As reports tell them; they outlive the run.
  static inline const PlayerPrefNormalString SelectedRoleRid{"OwnRolesManager.SELECTED_ROLE_RID", ""},
      SelectedDeathRid{"OwnRolesManager.SELECTED_DEATH_RID", ""}, SelectedGfRid{"OwnRolesManager.SELECTED_GF_RID", ""};
  static inline const PlayerPrefNormalInt SelectedEXLevel{"OwnRolesManager.SELECTED_EXBF_LEVEL", -1};  // -1: none

  // Their looks, for stages that allow them. None until they are loaded.
  TemplatePtr roleObject, gfObject, deathObject;
  AudioClip deathAudio;
  PreviewModel BfPreview, GfPreview;
  Task<> TryLoadSelectedPrefabAsync();  // those that have changed since the last time

  // --- what the player owns ---

  Signal<> Changed;  // entries that were asked for before are outdated

  // For lists on the screen: sorted as the player wants it, with the default first.
  std::vector<OwnRole> GetAniListByType(AniTypes type) const;
  std::vector<DecorInfoModel> GetOwnDecors(DecorLocation location) const;  // those for this place before the others
  OwnRole DefaultModel(AniTypes type) const;
  OwnRole DefaultBfModel() const { return DefaultModel(AniTypes::BF); }
  OwnRole DefaultGfModel() const { return DefaultModel(AniTypes::Gf); }
  static RoleModel DisplayBfModel();  // whom decorations are shown on

  OwnRole GetCustomBFModel(const std::string& rid) const;                          // none when not owned
  Task<> Arrange(std::string rid, ArrangeStateInfoModel::ArrangeStateType state);  // pins or hides a BF, at once here
  std::pair<int, int> GetOwnedAndMaxCount(const RoleCollectionDescriptorModel& collection) const;  // -1: no BF at all

  // EX levels, as rewards and shops show them: the one to unlock next, or the one reached.
  EXUnlockType GetUnlockType(const RoleModel& role) const;
  std::optional<RoleModel> ConstructRewardedRoleForDisplay(const RewardModel& reward) const;  // none without a role

  // --- what the player wins ---

  void AddRewardRole(const RewardModel& reward);
  void AddRole(const RoleModel& role);
  void AddRewardDecor(const RewardModel& reward);

  // --- the server ---

  Task<> InitOwnRoles();                                        // never fails
  Task<> RefreshOwnRolesFromServer();                           // throws
  Task<> PostCacheSelectRoleIfNeed(std::stop_token stop = {});  // what the profile lacks; throws

  static Task<CustomBfModel> GetBFInfoAsync(std::string rid, std::stop_token stop = {});  // with all EX levels; throws
  bool FillBFInfo(const CustomBfModel& info);                                             // false when not owned
  // Shows another EX level. Throws; false when not owned.
  Task<bool> UpdateBFPreviewStateAsync(std::string rid, int ex_level, BFEditType place, std::stop_token stop = {});

  // --- what roles look like ---

  // Without a prefab when the role brings none. Throws when a download fails; the second one tries again, then reports
  // the error. As a decoration a role may look different.
  Task<OwnRoleAssetsModel> LoadPrefabAsync(std::optional<RoleModel> role, AniTypes use, bool as_decor = false,
                                           std::stop_token stop = {}, int timeout = 30);
  Task<OwnRoleAssetsModel> TryLoadPrefabAsync(std::optional<RoleModel> role, AniTypes use, std::stop_token stop = {});
  Task<TemplatePtr> LoadGFDecorPrefabAsync(RoleModel gf, std::stop_token stop = {});  // throws
  void CleanLoadedPrefabCache() { loaded_.Clear(), loadedAsDecor_.Clear(); }          // the chosen ones stay

 private:
  friend class Singleton<OwnRolesManager>;
  struct Kind;  // BF, GF or revive
  static const Kind kKinds[];

  OwnRolesManager();
  void Select();
  void Save() const;
  void KeepEXLevel() const;
  Task<> LoadSelected(AniTypes type);
  Task<> Tell(AniTypes type, OwnRole role, Task<> before);
  RoleModel AtNextLevel(const RoleModel& role) const;

  std::array<std::vector<OwnRole>, 3> owned_;        // by AniTypes; ids are unique
  std::array<std::optional<RoleModel>, 3> default_;  // the server's, by AniTypes
  std::vector<DecorInfoModel> decors_;

  MemoryCacher<RoleModel::Key, OwnRoleAssetsModel> loaded_{8}, loadedAsDecor_{6};
  std::array<RoleModel::Key, 3> shown_;  // whose looks the chosen ones have, by AniTypes
  Task<> told_;                          // the profile's latest change
};

struct OwnRolesHelper {
  // The owned BFs: as they are, by rarity, by the time they were won, or with the hidden ones.
  static inline const PlayerPrefNormalInt RarityOrder{"OwnRolesManager.Sort.Use.Rarity", 0};
  static inline const PlayerPrefNormalInt SortUseDecor{"OwnRolesManager.Decor.Sort.Type", 0};  // 1: the newest first

  // Who stands on a stage, as reports tell it: stages may insist on their own.
  static std::string GetTrackActualBF(const std::optional<StageModel>& stage);
  static std::string GetTrackActualGF(const std::optional<StageModel>& stage);
};

}  // namespace game
