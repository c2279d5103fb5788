#pragma once
// Roles: the game's characters. A player has a BF, who sings and fights, a GF at the side and a revive role for the end.
// Some roles have EX levels, each with its own look. Decorations, and GFs, can stand at places around a role.

#include <map>
#include <memory>

#include "models/stage.h"
#include "platform/draw/geometry.h"

namespace game {

struct RoleModel;

enum class DecorLocation { None = -1, CenterTop = 2, CenterMid = 5, LeftBottom = 7, RightBottom = 9 };
enum class DecorBelongingType { BF, PrivateRoom };
enum class DecorDepth { ForegroundEffect, Foreground, BackgroundEffect, Background };
enum class RoleDecorType { None, Decor, GF };

namespace MFlag {  // what a profile request carries, and what a place accepts
inline constexpr int64_t BF = 1, GF = 2, Revive = 4, Battle_BFs = 8, Role_Decor = 16, Room_Decor = 32,
                         Entry_Effect = 64;
}

struct DecorLocationInfo {
  DecorLocation Location = DecorLocation::None;
  platform::Vec2 anchor;
  void Json(platform::JsonFields& f);
};
std::string LocationLetters(std::vector<DecorLocationInfo> locations);  // "TLR": top, left, right

struct DecorModel {
  std::string Did, Title;
  DecorBelongingType BelongingType = DecorBelongingType::BF;
  std::vector<DecorLocationInfo> Locations;
  CoverModel Icon;
  DecorDepth Depth = DecorDepth::ForegroundEffect;
  RemoteLocationModel AnimationAsset;

  std::string GetDecorLocationInfo() const { return LocationLetters(Locations); }
  bool HasLocation(DecorLocation location) const;
  void Json(platform::JsonFields& f);
};

struct DecorInfoModel {  // one that the player owns
  DecorModel Decor;
  std::optional<RestrictionModel> Restriction;
  void Json(platform::JsonFields& f);
};

struct RoleDecorModel {  // what stands at a place
  RoleDecorType Type = RoleDecorType::None;
  std::optional<DecorModel> Decor;
  std::shared_ptr<RoleModel> Role;  // a GF

  bool IsValidRoleDecorType() const { return Type == RoleDecorType::Decor || Type == RoleDecorType::GF; }
  std::string UniqueID() const;  // "" when empty
  void Json(platform::JsonFields& f);
};

struct RoleLocationDecorInfo {  // a place around a role
  int64_t supportDecorFlags = 0;
  platform::Vec2 anchor;
  std::optional<RoleDecorModel> RoleDecor;

  bool IsSupportDecor(RoleDecorType type) const;
  void Json(platform::JsonFields& f);
};

struct WinActionModel {
  std::optional<int> Type;
  std::optional<RemoteLocationModel> AnimationAsset;
  void Json(platform::JsonFields& f);
};

struct RoleAsDecorInfo {
  std::vector<DecorLocationInfo> locations;
  RemoteLocationModel Animation;
  void Json(platform::JsonFields& f);
};

enum class RoleType { Unknown = -1, Bf, Revive, Gf };
enum class AniTypes { BF, Gf, Death };  // what a role is shown as
enum class RarityV2Type { None = 0, Rare = 10, Super = 20, Ultra = 30, EX_BASE = 100, EX1, EX2, EX3, EX4, EX5, EX6 };

struct RoleModel {
  using DecorDict = std::map<DecorLocation, RoleLocationDecorInfo>;
  struct Key {  // of a role with its look
    std::string RID;
    std::optional<int> EXLevel;
    auto operator<=>(const Key&) const = default;
  };

  std::string Rid, Title;
  int type = 0;
  int Rarity = 0;
  CoverModel Icon, HeadIcon, HeadIconDark;
  std::optional<RarityV2Type> rarityV2;  // as sent
  RemoteLocationModel AnimationAsset;
  std::optional<WinActionModel> WinAction;
  std::optional<RoleAsDecorInfo> AsDecorInfo;
  std::optional<DecorDict> RoleLocationDecorInfoDict;
  std::optional<std::vector<RoleModel>> exRoles;  // the looks of the EX levels from 2 on
  std::optional<int> EXLevel;

  RoleType GetRoleType() const;
  std::optional<RarityV2Type> RarityV2() const;
  bool IsEX() const { return EXLevel.has_value(); }
  bool IsFullEX() const { return exRoles.has_value(); }
  int MaxEXLevelForFullModel() const;  // throws std::logic_error for a role without EX levels
  Key CacheKey() const { return {Rid, EXLevel}; }
  std::optional<RoleModel> TryConstructRoleModelForEXLevel(int level) const;  // 1 is the role itself
  std::string GetDecorLocationInfo() const;
  bool HasLocation(DecorLocation location) const;

  // The role with what stands around it, as profile requests and reports carry it. Decorations given take the place of
  // the role's own.
  using Decorations = std::map<DecorLocation, RoleDecorModel>;
  RoleModel Wearing(const Decorations& decorations) const;  // in its places, and nothing else
  platform::Json ConvertBFToPostInfo(const Decorations* decorations = nullptr) const;
  std::map<int, std::string> ConvertBFToPostIntInfo(const Decorations* decorations = nullptr) const;
  void Json(platform::JsonFields& f);

 private:
  std::vector<std::pair<DecorLocation, RoleDecorModel>> Standing(const Decorations* decorations) const;
};

struct RoleStatePreviewModel {  // the EX levels that the player chose to show
  int BFExLevel = 0, BattleBFExLevel = 0;
  void Json(platform::JsonFields& f);
};

enum class RoleChallengeState { Unlocked, Complete };
enum class RoleChallengeMode { Default, Attack };

struct RoleChallengeModel {
  struct RPGMode {
    int BossHP = 0, ChargeCount = 0;
    void Json(platform::JsonFields& f);
  };
  std::string Sid, Title;
  RoleChallengeMode Mode = RoleChallengeMode::Default;
  std::shared_ptr<RPGMode> RPG;  // of an attack challenge
  platform::Json WinCondition;
  void Json(platform::JsonFields& f);
};

struct RoleChallengePreviewModel {
  RoleChallengeState State = RoleChallengeState::Unlocked;
  std::shared_ptr<RoleModel> Role;
  std::optional<RoleChallengeModel> Challenge;
  void Json(platform::JsonFields& f);
};

struct ArrangeStateInfoModel {
  enum class ArrangeStateType { Default, Pinned, Hidden };
  ArrangeStateType State = ArrangeStateType::Default;
  int64_t Ts = 0;
  void Json(platform::JsonFields& f);
};

struct CustomBfModel {  // a role that the player owns, of any kind
  RoleModel Role;
  std::optional<RestrictionModel> Restriction;
  std::optional<RoleStatePreviewModel> PreviewState;
  std::optional<RoleChallengePreviewModel> Challenge;
  std::optional<ArrangeStateInfoModel> ArrangeInfo;

  // The role at its shown, fighting or highest unlocked level; none when there is no such level.
  std::optional<RoleModel> ConstructPreviewingBF() const;
  std::optional<RoleModel> ConstructPreviewingBattleBF() const;
  std::optional<RoleModel> ConstructUnlockedLevelBF() const;
  void Json(platform::JsonFields& f);

 private:
  std::optional<RoleModel> AtLevel(std::optional<int> level) const;
};

// GET /korvandel/role/own. What it lacks stays as it was.
struct OwnRolesModel {
  using Roles = std::optional<std::vector<std::shared_ptr<CustomBfModel>>>;
  Roles bfs, revives, gfs;
  std::optional<std::vector<DecorInfoModel>> decors;
  std::optional<RoleModel> DefBf, DefGf, DefRevive;         // for who has chosen none
  std::optional<RoleModel> BfSinglePlayer, GfSinglePlayer;  // the same where a single player's stage has none
  void Json(platform::JsonFields& f);
};

struct EntryEffectModel {  // shown when a player enters a battle
  enum class EffectType { Common, Append };
  static constexpr const char *RANK_EFID = "__RANK_ENTRY__", *VIP_EFID = "__VIP_ENTRY__",
                              *WORLDBOSS_EFID = "__WORLDBOSS_ENTRY__",
                              *GOD_ENTRY_EFID = "__GOD_ENTRY__";  // they come with the game
  std::string EFID, Title;
  EffectType Type = EffectType::Common;
  RarityV2Type Rarity = RarityV2Type::None;
  std::optional<CoverModel> Cover;
  RemoteLocationModel Animation;
  void Json(platform::JsonFields& f);
};

}  // namespace game
