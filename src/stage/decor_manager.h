#pragma once
// What stands around the player's characters: the choices for the common BF and the three of the battle team, as the
// server has them and as the player is just trying them. Also loads the templates of decorations.

#include "content/memory_cacher.h"
#include "foundation/singleton.h"
#include "models/shop.h"
#include "platform/tree/template.h"

namespace game {

enum class BFTeamMemberType { Unknown = -1, BF1, BF2, BF3 };
enum class DecorPanelType { TeamPartner, TeamDecor, NormalDecor };

struct VSRoomDecorAssetsModel {  // what a private room is decorated with
  TemplatePtr backgroundObj, foregroundObj, foregroundEffectObj;
};

class DecorManager : public Singleton<DecorManager> {
 public:
  // A place that is missing was never chosen for; an empty record there is the choice of nothing.
  using Choices = std::map<DecorLocation, std::optional<RoleDecorModel>>;
  struct Dicts {
    Choices saved, preview;
  };
  Dicts common;
  std::map<BFTeamMemberType, Dicts> team;

  DecorManager();  // follows the player's profile from here on
  void RefreshProfileModel();
  static RoleModel::Decorations Chosen(const Choices& choices);  // without the places that were never chosen for
  void ResetNormalPreviewDict() { common.preview = common.saved; }
  void ReSetTeamPreviewDict();

  // A decoration, a GF, or neither: then the place counts as never chosen for.
  void SetDecorForCommonBF(DecorLocation location, const DecorModel* decor, const RoleModel* role, bool for_preview);
  void SetDecorForBattleBF(BFTeamMemberType member, DecorLocation location, const DecorModel* decor,
                           const RoleModel* role, bool for_preview);
  // Takes away what the member's role does not accept.
  void RefreshBattleBFsDecorStatus(BFTeamMemberType member, bool for_preview);
  void RemoveNormalSpecifyDecor(DecorLocation location);  // tried on before, now as it was
  void RemoveTeamSpecifyDecor(BFTeamMemberType member, DecorLocation location);
  void RemoveDecorIfContainsForBattleBfs(const std::string& id, RoleDecorType type);  // it stands somewhere else now

  // Where a decoration or GF stands; None when it does not. Decorations and GFs share their ids' space.
  bool UseDefault(DecorLocation location, DecorPanelType panel, BFTeamMemberType member) const;
  DecorLocation DecorUseStatusDuringCommonBFEditing(const std::string& did) const;
  DecorLocation DecorUseLocationDuringNormalEditing(const std::string& id) const;
  std::pair<BFTeamMemberType, DecorLocation> DecorUseLocationDuringBattleBFsEditing(const std::string& id,
                                                                                    bool for_preview) const;

  // The role of a team member, as chosen or as tried; its editor installs itself.
  static inline std::function<std::optional<RoleModel>(BFTeamMemberType, bool preview)> TeamRole = [](auto...) {
    return std::optional<RoleModel>();
  };

  Task<TemplatePtr> LoadPrefabAsync(DecorModel decor, std::stop_token stop = {});  // none for no ornament; throws
  // The last one of each depth; throws when one of them can't be had.
  Task<VSRoomDecorAssetsModel> LoadRoomPrefabsAsync(std::vector<DecorModel> decors, std::stop_token stop = {});
  void CleanLoadedPrefabCache() { loaded_.Clear(); }
  static void CleanAssetIfNeed(int free_megabytes, int wanted_megabytes);  // on any thread

  // Of a private room. They throw; a refusal too.
  static Task<std::vector<Goods<DecorModel>>> GetRoomConfigAsync(std::string room_id, std::stop_token stop = {});
  static Task<> PostRoomConfigAsync(std::string room_id, std::vector<DecorModel> decors, std::stop_token stop = {});

 private:
  MemoryCacher<std::string, TemplatePtr> loaded_{16};  // by id
};

}  // namespace game
