#include "shell/user_profile_manager.h"

#include "net/network_helper.h"
#include "shell/boot.h"

namespace game {
namespace {

const BootStep kProfile(BootPhase::Known, [] { return UserProfileManager::Instance().FetchUserProfileAsync(); });

Task<> Post(int64_t parts, Json body, std::stop_token stop) {
  body.Set("client_id", NetworkHelper::GetNewClientID()).Set("mflag", parts);
  co_await NetworkHelper::SimplePostGetResultRequestAsync("/korvandel/role/config", {}, body, stop);
}

template <class T, class Form>
Task<> PostPlaces(int64_t part, const char* name, std::vector<std::optional<T>> places, Form form, std::string token,
                  std::stop_token stop) {
  Json entries = Json::Array{};
  for (const auto& content : places) entries.Add(content ? Json(form(*content)) : Json());
  Json body = Json::Object{{name, std::move(entries)}};
  if (!token.empty()) body.Set("token", std::move(token));
  return Post(part, std::move(body), std::move(stop));
}

struct PostProfileResponseModel {
  UpdateProfileResult result = UpdateProfileResult::Exception;
  void Json(JsonFields& f) { f("result", result); }
};

}  // namespace

Task<> UserProfileManager::FetchUserProfileAsync(std::stop_token stop) {
  Profile =
      (co_await NetworkHelper::SimpleGetRequestAsync<ProfileModel>("/korvandel/user/profile/v2", {}, stop)).OrThrow();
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
  const RoleModel dressed = shown->Wearing(Worn(kRole));
  co_await Post(MFlag::BF, Json::Object{{"bf", dressed.ConvertBFToPostInfo()}}, stop);
  if (UserModel* user = User()) user->BF = dressed;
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
    add(MFlag::BF, "bf", shown->Wearing(Worn(kRole)).ConvertBFToPostInfo());
  if (gf) add(MFlag::GF, "gf", gf->Rid);
  if (revive) add(MFlag::Revive, "revive", revive->Rid);
  return Post(parts, std::move(body), std::move(stop));
}

Task<> UserProfileManager::UpdateVSBattleBFsAsync(std::vector<std::optional<RoleModel>> roles, std::string token,
                                                  std::stop_token stop) {
  roles.resize(3);
  for (int member = 0; member < 3; ++member)
    if (auto& role = roles[size_t(member)]) role = role->Wearing(Worn(member));
  const auto form = [](const RoleModel& role) { return role.ConvertBFToPostInfo(); };
  co_await PostPlaces(MFlag::Battle_BFs, "battle_bfs", roles, form, token, stop);
  if (!Profile) co_return;
  if (!Profile->user) Profile->user.emplace();
  Profile->user->BattleBFs = roles;
  ProfileFetched();
}

Task<> UserProfileManager::UpdateEntryEffectAsync(std::vector<std::optional<EntryEffectModel>> effects,
                                                  std::string token, std::stop_token stop) {
  effects.resize(2);
  const auto form = [](const EntryEffectModel& effect) { return effect.EFID; };
  return PostPlaces(MFlag::Entry_Effect, "entry_effects", effects, form, token, stop);
}

Task<UpdateProfileResult> UserProfileManager::UpdateNameBoxAsync(BoxModel box) {
  const auto reply = co_await NetworkHelper::TrySimplePostRequestAsync<PostProfileResponseModel>(
      "/korvandel/user/profile", {}, Json::Object{{"type", "name_box"}, {"box_id", box.boxId}});
  if (UserModel* user = User(); user && reply.result == UpdateProfileResult::Success) user->NameBox = box;
  co_return reply.result;
}

}  // namespace game
