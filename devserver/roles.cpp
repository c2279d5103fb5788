// The player's characters, their decorations and the look of the lanes. Everybody owns what lies in
// assets/bundles/roles/ and decors/; what a player has is kept as the record that role/own replies.

#include "devserver/roles.h"

#include <algorithm>

#include "devserver/content.h"
#include "devserver/player.h"
#include "roles/own_roles_manager.h"
#include "platform/data/files.h"

namespace game::devserver {
namespace {

using Owned = std::vector<std::shared_ptr<CustomBfModel>>;

struct Kind {
  const char *name, *content;  // in the profile; what its bundles hold
  RoleType type;
  OwnRolesModel::Roles OwnRolesModel::*list;
  const char *default_rid, *first;  // that of the game, and whom a new player has
};
constexpr Kind kKinds[] = {
    {"bf", "/bf_play.txt", RoleType::Bf, &OwnRolesModel::bfs, OwnRolesManager::DEFAULT_BF_RID, "rain_fox"},
    {"gf", "/gf_play.txt", RoleType::Gf, &OwnRolesModel::gfs, OwnRolesManager::DEFAULT_GF_RID, "moon_keeper"},
    {"revive", "/bf_death.txt", RoleType::Revive, &OwnRolesModel::revives, OwnRolesManager::DEFAULT_REVIVES_RID,
     "night_moth"},
};

// Around every BF. There is no room for a partner above it.
RoleModel::DecorDict Places() {
  RoleModel::DecorDict places = *OwnRolesManager::DisplayBfModel().RoleLocationDecorInfoDict;
  for (auto& [location, place] : places)
    place.supportDecorFlags = location == DecorLocation::CenterTop ? MFlag::Role_Decor : MFlag::Role_Decor | MFlag::GF;
  return places;
}

std::vector<std::string> Folders(const std::string& kind) {
  std::vector<std::string> names = platform::ListDirectories(platform::PackageDirectory() + "/assets/bundles" + kind);
  for (std::string& name : names) name.erase(0, name.rfind('/') + 1);
  return names;
}

// "rain_fox" is the Rain Fox.
std::string TitleOf(std::string name) {
  for (size_t i = 0; i < name.size(); ++i) {
    if (name[i] == '_') name[i] = ' ';
    else if (i == 0 || name[i - 1] == ' ') name[i] = static_cast<char>(std::toupper(name[i]));
  }
  return name;
}

CoverModel Portrait(const Request& request, const std::string& name) {
  const std::string file = "characters/" + name + ".png";
  return Picture(request, file, [&] { return platform::ReadFile(platform::ContentDirectory() + "/" + file); });
}

OwnRolesModel ForEverybody(const Request& request) {
  OwnRolesModel own{.bfs = Owned(), .revives = Owned(), .gfs = Owned(), .decors = std::vector<DecorInfoModel>()};
  const RestrictionModel open{.UnlockStatus = true};
  for (const std::string& name : Folders("/roles")) {
    const std::string folder = platform::PackageDirectory() + "/assets/bundles/roles/" + name;
    for (const Kind& kind : kKinds) {
      if (!platform::FileExists(folder + kind.content)) continue;
      const auto entry = std::make_shared<CustomBfModel>();
      entry->Restriction = open;
      RoleModel& role = entry->Role;
      role = {.Rid = name, .Title = TitleOf(name), .type = static_cast<int>(kind.type)};
      role.Icon = Portrait(request, name);
      role.HeadIcon = Portrait(request, name + "_iconO");
      role.HeadIconDark = Portrait(request, name + "_iconG");
      role.rarityV2 = RarityV2Type::Rare;
      role.AnimationAsset = BundleOf(request, "roles/" + name);
      if (kind.type == RoleType::Bf) role.RoleLocationDecorInfoDict = Places();
      if (kind.type == RoleType::Gf)
        role.AsDecorInfo = RoleAsDecorInfo{.locations = {{DecorLocation::LeftBottom}, {DecorLocation::RightBottom}},
                                           .Animation = role.AnimationAsset};
      (own.*kind.list)->push_back(entry);
    }
  }
  for (const std::string& name : Folders("/decors")) {
    const bool floats = name.starts_with("paper");
    own.decors->push_back({.Decor = {.Did = name,
                                     .Title = TitleOf(name),
                                     .Locations = floats ? std::vector<DecorLocationInfo>{{DecorLocation::CenterTop}}
                                                         : std::vector<DecorLocationInfo>{{DecorLocation::LeftBottom},
                                                                                          {DecorLocation::RightBottom}},
                                     .Icon = Portrait(request, name),
                                     .AnimationAsset = BundleOf(request, "decors/" + name)},
                           .Restriction = open});
  }
  return own;
}

OwnRolesModel& Own(const Request& request) {
  auto& own = request.Mine<OwnRolesModel>();
  if (!own.bfs) own = ForEverybody(request);
  return own;
}

CustomBfModel* Find(const Request& request, const Kind& kind, const std::string& rid) {
  const Owned& owned = *(Own(request).*kind.list);
  const auto found = std::ranges::find(owned, rid, [](const auto& entry) { return entry->Role.Rid; });
  return found == owned.end() ? nullptr : found->get();
}

const Route own("GET", "/korvandel/role/own",
                [](const Request& request) { return Ok(platform::WriteJson(Own(request))); });

const Route info("GET", "/korvandel/role/info", [](const Request& request) {
  const CustomBfModel* role = Find(request, kKinds[0], request.Query("rid"));
  return role ? Ok(platform::WriteJson(*role)) : Refuse(6, "You don't have this character.");
});

const Route preview("POST", "/korvandel/role/preview", [](const Request& request) {
  CustomBfModel* role = Find(request, kKinds[0], request.body["rid"].String());
  const int level = static_cast<int>(request.body["ex_level"].Int());
  if (!role || !role->Restriction || level < 1 || level > role->Restriction->UnlockedEXLevel.value_or(0))
    return Refuse(6, "You don't have this level.");
  RoleStatePreviewModel& shown = role->PreviewState ? *role->PreviewState : role->PreviewState.emplace();
  (request.body["type"].Int() == 0 ? shown.BFExLevel : shown.BattleBFExLevel) = level;
  return Ok();
});

// A role comes as its id, or as an object with the id, its EX level and its decorations.
const Route choose("POST", "/korvandel/role/config", [](const Request& request) {
  std::map<std::string, Json> chosen;
  for (const Kind& kind : kKinds) {
    const Json& choice = request.body[kind.name];
    if (choice.IsNull()) continue;
    const Json record = choice.IsObject() ? choice : Json::Object{{"rid", choice}};
    const std::string rid = record["rid"].String();
    if (rid != kind.default_rid && !Find(request, kind, rid)) return Refuse(6, "You don't have this character.");
    chosen[kind.name] = record;
  }
  for (const auto& [part, choice] : chosen) request.Mine<Player>().chosen[part] = choice;
  return Ok();
});

const Route collection("GET", "/korvandel/role/collection", [](const Request&) {
  return Ok(Json::Object{{"roles", Json::Array{}}});
});

const Route collected("POST", "/korvandel/role/unlocking/v2",
                      [](const Request&) { return Refuse(6, "There is no such collection."); });

const Route skins("GET", "/korvandel/gamepad/list", [](const Request&) {
  return Ok(Json::Object{{"bundles", Json::Array{Json::Object{{"type", 0}}}}});
});

const Route skin("POST", "/korvandel/gamepad/config", [](const Request& request) {
  Player& player = request.Mine<Player>();
  player.chosen["arrow"] = Json::Object{{"arr_id", request.body["arr_id"]}};
  player.chosen["click_effect"] = Json::Object{{"ceff_id", request.body["ceff_id"]}};
  return Ok();
});

}  // namespace

Json ChosenRole(const Request& request, const std::string& part) {
  const Kind& kind = *std::ranges::find(kKinds, part, &Kind::name);
  Json& choice = request.Mine<Player>().chosen[part];
  if (choice.IsNull()) {
    choice.Set("rid", kind.first);
    choice.Set("decors", Json::Object{{"7", Json::Object{{"did", "neon_cat"}}}});
  }
  const CustomBfModel* entry = Find(request, kind, choice["rid"].String());
  if (!entry) return Json::Object{{"rid", choice["rid"]}, {"type", static_cast<int>(kind.type)}};

  RoleModel role = entry->Role;
  if (const auto level = entry->Role.TryConstructRoleModelForEXLevel(static_cast<int>(choice["ex_level"].Int())))
    role = *level;
  if (!role.RoleLocationDecorInfoDict) return platform::WriteJson(role);
  for (auto& [location, place] : *role.RoleLocationDecorInfoDict) {
    const Json& content = choice["decors"][std::to_string(static_cast<int>(location))];
    place.RoleDecor.reset();
    for (const DecorInfoModel& decor : *Own(request).decors)
      if (content["did"] == Json(decor.Decor.Did))
        place.RoleDecor = RoleDecorModel{.Type = RoleDecorType::Decor, .Decor = decor.Decor};
    if (const CustomBfModel* gf = Find(request, kKinds[1], content["rid"].String()))
      place.RoleDecor = RoleDecorModel{.Type = RoleDecorType::GF, .Role = std::make_shared<RoleModel>(gf->Role)};
  }
  return platform::WriteJson(role);
}

}  // namespace game::devserver
