#include "shell/user_profile_manager.h"

#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/boot.h"

namespace game {
namespace {

const BootStep kProfile(BootPhase::Known, [] { return UserProfileManager::Instance().FetchUserProfileAsync(); });

Task<> Post(int64_t parts, Json body, std::stop_token stop) {
  body.Set("client_id", NetworkHelper::GetNewClientID()).Set("mflag", parts);
  const auto reply = co_await NetworkHelper::SimplePostRequestAsync<Json>(URLHelper::ONLINE_ROLE_CONFIG, {}, body, stop);
  reply.ThrowIfRefused();
}

}  // namespace

Task<> UserProfileManager::FetchUserProfileAsync(std::stop_token stop) {
  auto profile = co_await ExceptionHelper::FilterHTTPServerException(
      NetworkHelper::SimpleGetRequestAsync<ProfileModel>(URLHelper::V2_USER_PROFILE, {}, stop));
  if (!profile) throw NoResponseException();
  Profile = std::move(profile);
  ProfileFetched();
}

UserModel* UserProfileManager::User() { return Profile && Profile->user ? &*Profile->user : nullptr; }

std::optional<std::string> UserProfileManager::GetCurrentPlayerID() {
  if (!Profile) return "";
  return User() ? std::optional(User()->PlayerID) : std::nullopt;
}

Task<> UserProfileManager::UpdateBFAsync(CustomBfModel role, std::stop_token stop) {
  const auto shown = role.ConstructPreviewingBF();
  if (!shown) throw std::invalid_argument("roleModel info is null");
  co_await Post(MFlag::BF, Json::Object{{"bf", shown->ConvertBFToPostInfo()}}, stop);
  if (UserModel* user = User()) user->BF = shown;
}
Task<> UserProfileManager::UpdateGFAsync(RoleModel role, std::stop_token stop) {
  co_await Post(MFlag::GF, Json::Object{{"gf", role.Rid}}, stop);
  if (UserModel* user = User()) user->GF = role;
}
Task<> UserProfileManager::UpdateReviveAsync(RoleModel role, std::stop_token stop) {
  co_await Post(MFlag::Revive, Json::Object{{"revive", role.Rid}}, stop);
  if (UserModel* user = User()) user->Revive = role;
}

Task<> UserProfileManager::UpdateCacheRolesAsync(std::optional<CustomBfModel> bf, std::optional<RoleModel> gf,
                                                 std::optional<RoleModel> revive, std::stop_token stop) {
  int64_t parts = 0;
  Json body = Json::Object{};
  const auto add = [&](int64_t part, const char* name, Json role) { parts |= part, body.Set(name, std::move(role)); };
  if (const auto shown = bf ? bf->ConstructPreviewingBF() : std::nullopt; shown && !shown->Rid.empty())
    add(MFlag::BF, "bf", shown->ConvertBFToPostInfo());
  if (gf) add(MFlag::GF, "gf", gf->Rid);
  if (revive) add(MFlag::Revive, "revive", revive->Rid);
  return Post(parts, std::move(body), std::move(stop));
}

}  // namespace game
