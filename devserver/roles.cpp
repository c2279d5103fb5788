// What the player owns of characters and decorations, and what he wears.

#include "devserver/roles.h"

#include <algorithm>
#include <set>

#include "devserver/belongings.h"
#include "devserver/challenges.h"
#include "devserver/content.h"
#include "devserver/prizes.h"
#include "platform/data/files.h"
#include "roles/own_roles_manager.h"

namespace game::devserver {
namespace {

struct Kind {
  const char *name, *content;  // in the profile; what its bundles hold
  RoleType type;
  OwnRolesModel::Roles OwnRolesModel::* list;
  const char* default_rid;  // that of the game
};
constexpr Kind kKinds[] = {
    {"bf", "/bf_play.txt", RoleType::Bf, &OwnRolesModel::bfs, OwnRolesManager::DEFAULT_BF_RID},
    {"gf", "/gf_play.txt", RoleType::Gf, &OwnRolesModel::gfs, OwnRolesManager::DEFAULT_GF_RID},
    {"revive", "/bf_death.txt", RoleType::Revive, &OwnRolesModel::revives, OwnRolesManager::DEFAULT_REVIVES_RID},
};

// Characters that can rise, to which EX level. The look of level 2 is the bundle NAME_ex2, or else the first one's.
const std::map<std::string, int> kHighestLevel{{"rain_fox", 3}, {"sunday_hedge", 3}, {"snail_porter", 2}};
const std::string kLevel = "_ex";

// Decorations that float above a character; all others stand beside it.
const std::set<std::string> kFloating{"paper_friend", "spare_moon", "rain_for_one",
                                      "bright_idea",  "paper_gull", "sky_lantern"};

struct Wardrobe {
  static constexpr const char* kKept = "wardrobe";
  std::map<std::string, platform::Json> worn{
      // by its name in the profile
      {"bf", Json::Object{{"rid", "rain_fox"}, {"decors", Json::Object{{"7", Json::Object{{"did", "neon_cat"}}}}}}},
      {"gf", Json::Object{{"rid", "moon_keeper"}}},
      {"revive", Json::Object{{"rid", "night_moth"}}}};
  std::vector<platform::Json> team = std::vector<platform::Json>(3);  // who fights: like "bf", or null
  std::vector<std::string> effects = {"", ""};                        // at the entry, and what follows it
  std::map<std::string, RoleStatePreviewModel> levels;                // the EX levels that the player shows, by rid
  std::map<std::string, ArrangeStateInfoModel> arranged;              // pinned and hidden ones, by rid
  void Json(JsonFields& f) {
    f("worn", worn)("team", team)("effects", effects)("levels", levels)("arranged", arranged);
  }
};

// All that there is, as replies describe it. Made at first use: bundles take a moment to pack.
struct Catalogue {
  std::map<std::string, RoleModel> roles;
  std::map<std::string, DecorModel> decors;
};

std::string FolderOf(const std::string& name) { return platform::PackageDirectory() + "/assets/bundles/" + name; }

const Kind& KindOf(const std::string& rid) {
  for (const Kind& kind : kKinds)
    if (platform::FileExists(FolderOf("roles/" + rid + kind.content))) return kind;
  throw std::out_of_range("no character is called " + rid);
}

// What floats above the others would hide the hats of these.
const std::map<std::string, float> kTall{{"broom_major", 3.35f}, {"sunday_hedge_ex3", 3.25f}, {"pepper_aunt", 2.9f}};

// Around every BF, by his look. There is no room for a partner above it.
RoleModel::DecorDict Places(const std::string& folder) {
  RoleModel::DecorDict places = *OwnRolesManager::DisplayBfModel().RoleLocationDecorInfoDict;
  if (const auto tall = kTall.find(folder); tall != kTall.end())
    places[DecorLocation::CenterTop].anchor.y = tall->second;
  for (auto& [location, place] : places)
    place.supportDecorFlags = location == DecorLocation::CenterTop ? MFlag::Role_Decor : MFlag::Role_Decor | MFlag::GF;
  return places;
}

RoleModel Look(const Request& request, const std::string& rid, const std::string& folder) {
  const Kind& kind = KindOf(rid);
  RoleModel role{.Rid = rid, .Title = TitleOf(rid), .type = static_cast<int>(kind.type)};
  role.Icon = Painted(request, folder);
  role.HeadIcon = Painted(request, folder + "_iconO");
  role.HeadIconDark = Painted(request, folder + "_iconG");
  role.rarityV2 = RarityV2Type::Rare;
  if (kind.type == RoleType::Bf) role.RoleLocationDecorInfoDict = Places(folder);
  role.AnimationAsset = BundleOf(request, "roles/" + folder);
  if (const std::string wins = "wins/" + rid; platform::FileExists(FolderOf(wins) + "/kill_effect_config.json"))
    role.WinAction = WinActionModel{.Type = 1, .AnimationAsset = BundleOf(request, wins)};
  return role;
}

const RoleModel& RoleOf(const Request& request, const std::string& rid) {
  auto& roles = request.Common<Catalogue>().roles;
  if (const auto known = roles.find(rid); known != roles.end()) return known->second;
  RoleModel role = Look(request, rid, rid);
  if (role.GetRoleType() == RoleType::Gf)
    role.AsDecorInfo = RoleAsDecorInfo{.locations = {{DecorLocation::LeftBottom}, {DecorLocation::RightBottom}},
                                       .Animation = role.AnimationAsset};
  if (const auto highest = kHighestLevel.find(rid); highest != kHighestLevel.end()) {
    role.EXLevel = 1;
    role.exRoles.emplace();
    for (int level = 2; level <= highest->second; ++level) {
      const std::string folder = rid + kLevel + std::to_string(level);
      role.exRoles->push_back(
          Look(request, rid, platform::DirectoryExists(FolderOf("roles/" + folder)) ? folder : rid));
      role.exRoles->back().EXLevel = level;
    }
  }
  return roles[rid] = role;
}

const DecorModel& DecorOf(const Request& request, const std::string& did) {
  auto& decors = request.Common<Catalogue>().decors;
  if (const auto known = decors.find(did); known != decors.end()) return known->second;
  const bool floats = kFloating.contains(did);
  return decors[did] = {.Did = did,
                        .Title = TitleOf(did),
                        .Locations = floats ? std::vector<DecorLocationInfo>{{DecorLocation::CenterTop}}
                                            : std::vector<DecorLocationInfo>{{DecorLocation::LeftBottom},
                                                                             {DecorLocation::RightBottom}},
                        .Icon = Painted(request, did),
                        .AnimationAsset = BundleOf(request, "decors/" + did)};
}

int LevelOf(const Request& request, const std::string& rid) {
  const auto& counts = request.Mine<Belongings>().counts;
  const auto level = counts.find("ex/" + rid);
  return level == counts.end() ? 1 : level->second;
}

// As the player owns it.
CustomBfModel Entry(const Request& request, const std::string& rid) {
  Wardrobe& mine = request.Mine<Wardrobe>();
  CustomBfModel entry{.Role = RoleOf(request, rid), .ArrangeInfo = mine.arranged[rid]};
  entry.Challenge = ChallengeOf(request, entry.Role);
  entry.Restriction =
      RestrictionModel{.UnlockStatus = true, .UnlockTs = request.Mine<Belongings>().since["role/" + rid]};
  if (!entry.Role.IsEX()) return entry;
  entry.Restriction->UnlockedEXLevel = LevelOf(request, rid);
  entry.PreviewState = ShownLevels(request, rid);
  return entry;
}

bool Has(const Request& request, const Kind& kind, const std::string& rid) {
  return rid == kind.default_rid || (Owns(request, "role/" + rid) && KindOf(rid).type == kind.type);
}

// A character with all that stands around it, at the EX level that the player shows there.
Json Dressed(const Request& request, const Json& choice, int RoleStatePreviewModel::* level) {
  const std::string rid = choice["rid"].String();
  if (!Owns(request, "role/" + rid)) {
    const Kind* kind = std::ranges::find(kKinds, rid, &Kind::default_rid);
    const RoleType type = kind == std::end(kKinds) ? RoleType::Bf : kind->type;
    Json role = Json::Object{{"rid", rid}, {"type", static_cast<int>(type)}};
    if (type != RoleType::Bf) return role;
    return role.Set("icon", platform::WriteJson(Painted(request, "BF_Default")))
        .Set("head_icon", platform::WriteJson(Painted(request, "BF_Default_iconO")));
  }
  RoleModel role = RoleOf(request, rid);
  if (role.IsEX()) role = role.TryConstructRoleModelForEXLevel(ShownLevels(request, rid).*level).value_or(role);
  if (!role.RoleLocationDecorInfoDict) return platform::WriteJson(role);
  for (auto& [location, place] : *role.RoleLocationDecorInfoDict) {
    const Json& content = choice["decors"][std::to_string(static_cast<int>(location))];
    const std::string did = content["did"].String(), partner = content["rid"].String();
    place.RoleDecor.reset();
    if (Owns(request, "decor/" + did))
      place.RoleDecor = RoleDecorModel{.Type = RoleDecorType::Decor, .Decor = DecorOf(request, did)};
    if (Owns(request, "role/" + partner))
      place.RoleDecor =
          RoleDecorModel{.Type = RoleDecorType::GF, .Role = std::make_shared<RoleModel>(RoleOf(request, partner))};
  }
  return platform::WriteJson(role);
}

const Route own("GET", "/korvandel/role/own", [](const Request& request) {
  OwnRolesModel own{.bfs = {{}}, .revives = {{}}, .gfs = {{}}, .decors = {{}}};
  for (const auto& [thing, since] : Belongings(request.Mine<Belongings>()).since) {
    const std::string id = thing.substr(thing.find('/') + 1);
    if (thing.starts_with("role/"))
      (own.*KindOf(id).list)->push_back(std::make_shared<CustomBfModel>(Entry(request, id)));
    if (thing.starts_with("decor/"))
      own.decors->push_back(
          {.Decor = DecorOf(request, id), .Restriction = RestrictionModel{.UnlockStatus = true, .UnlockTs = since}});
  }
  return Ok(platform::WriteJson(own));
});

const Route info("GET", "/korvandel/role/info", [](const Request& request) {
  const std::string rid = request.Query("rid");
  if (!Owns(request, "role/" + rid)) return Refuse(6, "You don't have this character.");
  return Ok(platform::WriteJson(Entry(request, rid)));
});

const Route preview("POST", "/korvandel/role/preview", [](const Request& request) {
  const std::string rid = request.body["rid"].String();
  const int level = static_cast<int>(request.body["ex_level"].Int());
  if (!Owns(request, "role/" + rid) || !kHighestLevel.contains(rid) || level < 1 || level > LevelOf(request, rid))
    return Refuse(6, "You don't have this level.");
  RoleStatePreviewModel& shown = ShownLevels(request, rid);
  (request.body["type"].Int() == 0 ? shown.BFExLevel : shown.BattleBFExLevel) = level;
  return Ok();
});

const Route arrange("POST", "/korvandel/role/action", [](const Request& request) {
  for (const Json& rid : request.body["ids"].Items()) {
    if (!Owns(request, "role/" + rid.String())) return Refuse(6, "You don't have this character.");
    request.Mine<Wardrobe>().arranged[rid.String()] = {
        static_cast<ArrangeStateInfoModel::ArrangeStateType>(request.body["state"].Int()), request.Now()};
  }
  return Ok();
});

// A character comes as its id, or as an object with the id, its EX level and its decorations.
const Route choose("POST", "/korvandel/role/config", [](const Request& request) {
  Wardrobe& mine = request.Mine<Wardrobe>();
  for (const Kind& kind : kKinds) {
    const Json& choice = request.body[kind.name];
    if (choice.IsNull()) continue;
    const Json record = choice.IsObject() ? choice : Json::Object{{"rid", choice}};
    if (!Has(request, kind, record["rid"].String())) return Refuse(6, "You don't have this character.");
    mine.worn[kind.name] = record;
  }
  const auto& team = request.body["battle_bfs"].Items();
  for (size_t i = 0; i < std::min(team.size(), mine.team.size()); ++i) mine.team[i] = team[i];
  const auto& effects = request.body["entry_effects"].Items();
  for (size_t i = 0; i < std::min(effects.size(), mine.effects.size()); ++i) mine.effects[i] = effects[i].String();
  return Ok(Json::Object{{"result", 0}});
});

// Null for what the player can't wear.
Json Effect(const Request& request, const std::string& id) {
  if (id == EntryEffectModel::RANK_EFID || id == "__VIP_ENTRY__")  // everybody has these
    return platform::WriteJson(EntryEffectModel{.EFID = id});
  return Owns(request, "effect/" + id) ? platform::WriteJson(EntryEffect(request, id)) : Json();
}

}  // namespace

std::vector<std::string> RoleIds() {
  std::vector<std::string> ids = BundleNames("roles");
  std::erase_if(ids, [](const std::string& name) { return name.find(kLevel) != std::string::npos; });
  return ids;
}

RoleStatePreviewModel& ShownLevels(const Request& request, const std::string& rid) {
  return request.Mine<Wardrobe>().levels.try_emplace(rid, RoleStatePreviewModel{1, 1}).first->second;
}

int NextLevel(const Request& request, const std::string& rid) {
  const auto highest = kHighestLevel.find(rid);
  const int next = LevelOf(request, rid) + 1;
  return highest != kHighestLevel.end() && next <= highest->second ? next : 0;
}

RewardModel RoleReward(const Request& request, const std::string& rid) {
  RewardModel reward{.Type = RewardType::Role, .Quantity = 1, .Role = RoleOf(request, rid)};
  if (!Owns(request, "role/" + rid)) reward.BFChallenge = ChallengeOf(request, *reward.Role);
  if (!reward.Role->IsEX()) return reward;
  const int level = Owns(request, "role/" + rid) ? NextLevel(request, rid) : 1;
  reward.UnlockedEXLevel = level > 0 ? level : LevelOf(request, rid);
  reward.BFPreview = level > 0 ? RoleStatePreviewModel{level, level} : ShownLevels(request, rid);
  return reward;
}
RewardModel DecorReward(const Request& request, const std::string& did) {
  return {.Type = RewardType::Decor, .Quantity = 1, .Decor = DecorOf(request, did)};
}

void BeginWith(const Request& request, const std::string& rid) {
  auto& since = request.Mine<Belongings>().since;
  since.erase("role/rain_fox");
  since["role/" + rid] = 0;
  request.Mine<Wardrobe>().worn["bf"] = Json::Object{{"rid", rid}};
}

Json Worn(const Request& request) {
  const Wardrobe& mine = request.Mine<Wardrobe>();
  Json all = Json::Object{};
  for (const Kind& kind : kKinds)
    if (const auto choice = mine.worn.find(kind.name); choice != mine.worn.end())
      all.Set(kind.name, Dressed(request, choice->second, &RoleStatePreviewModel::BFExLevel));
  Json team = Json::Array{};
  for (const Json& member : mine.team)
    team.Add(member.IsNull() ? Json() : Dressed(request, member, &RoleStatePreviewModel::BattleBFExLevel));
  Json effects = Json::Array{};
  for (const std::string& id : mine.effects) effects.Add(Effect(request, id));
  all.Set("battle_bfs", team).Set("entry_effects", effects);
  return all;
}

}  // namespace game::devserver
