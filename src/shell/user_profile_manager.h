#pragma once
// The player, as the server knows them: name, roles, lanes, progress.

#include "foundation/singleton.h"
#include "models/dynamic_config.h"
#include "models/user.h"

namespace game {

struct AdventureProgress {
  int ChapterIndex = 0, SectionIndex = 0;
  void Json(JsonFields& f) { f("chapter_id", ChapterIndex)("section_id", SectionIndex); }
};

struct ProfileModel {
  std::optional<UserModel> user;
  int64_t UserTs = 0;                  // only odd or even counts
  std::optional<int> changeNamePrice;  // diamonds
  std::optional<AdventureProgress> advProgress;
  int PlayCount = 0;
  std::optional<RemoteBundleItemModel> UIConfig;  // the theme
  void Json(JsonFields& f) {
    f("user", user)("user_ts", UserTs)("change_name_price", changeNamePrice);
    f("adventure_progress", advProgress)("play_count", PlayCount);
    f("ui_config", UIConfig);
  }
};

enum class UpdateProfileResult {
  Exception = -9999,
  Success = 0,
  NameFormat,
  NameRule,
  NameUpdateLimit,
  NameInterval,
  LengthLimit,
  NotChange,
};

class UserProfileManager : public Singleton<UserProfileManager> {
 public:
  std::optional<ProfileModel> Profile;  // none before it is loaded
  Signal<> ProfileFetched;              // what hangs on the profile follows it

  Task<> FetchUserProfileAsync(std::stop_token stop = {});  // throws
  UserModel* User();                                        // null without a profile, or when it has no user
  std::optional<std::string> GetCurrentPlayerID();          // "" without a profile, none when it has no user
  bool MatchUserTs() const { return Profile && Profile->UserTs % 2 != 0; }

  // What the player has put around the role, or around a member of the battle team (0 to 2); who keeps it says so here.
  static constexpr int kRole = -1;
  static inline std::function<RoleModel::Decorations(int member)> Worn = [](int) { return RoleModel::Decorations(); };

  // The player's choice of roles. Each posts it, and changes the profile when the server has taken it. They throw.
  Task<> UpdateBFAsync(CustomBfModel role, std::stop_token stop = {});
  Task<> UpdateGFAsync(RoleModel role, std::stop_token stop = {});
  Task<> UpdateReviveAsync(RoleModel role, std::stop_token stop = {});
  // A choice made on this device before; the profile has it already. Absent roles are not sent.
  Task<> UpdateCacheRolesAsync(std::optional<CustomBfModel> bf, std::optional<RoleModel> gf,
                               std::optional<RoleModel> revive, std::stop_token stop = {});

  // For battles: three roles and two entry effects, where a place may be empty. Chosen in a room, they carry its token.
  Task<> UpdateVSBattleBFsAsync(std::vector<std::optional<RoleModel>> roles, std::string token = "",
                                std::stop_token stop = {});
  Task<> UpdateEntryEffectAsync(std::vector<std::optional<EntryEffectModel>> effects, std::string token = "",
                                std::stop_token stop = {});  // the caller changes the profile

  Task<UpdateProfileResult> UpdateNameBoxAsync(BoxModel box);
};

}  // namespace game
