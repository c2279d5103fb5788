#include "models/role.h"

#include <algorithm>
#include <charconv>

namespace game {
namespace {

using platform::Json;
using platform::JsonFields;
using platform::Vec2;

void Point(JsonFields& f, const char* name, Vec2& point) {
  f.As(
      name, point,
      [](const Json& from) {
        return Vec2{static_cast<float>(from[size_t{0}].Double()), static_cast<float>(from[1].Double())};
      },
      [](Vec2 from) { return Json(Json::Array{Json(double{from.x}), Json(double{from.y})}); });
}

// Written as numbers; read from names, too.
DecorLocation LocationOf(const std::string& key) {
  constexpr std::pair<std::string_view, DecorLocation> kNames[] = {{"CenterTop", DecorLocation::CenterTop},
                                                                   {"CenterMid", DecorLocation::CenterMid},
                                                                   {"LeftBottom", DecorLocation::LeftBottom},
                                                                   {"RightBottom", DecorLocation::RightBottom}};
  for (const auto& [name, location] : kNames)
    if (name == key) return location;
  int number = -1;
  std::from_chars(key.data(), key.data() + key.size(), number);
  return static_cast<DecorLocation>(number);
}

bool Has(const std::vector<DecorLocationInfo>& locations, DecorLocation location) {
  return std::ranges::find(locations, location, &DecorLocationInfo::Location) != locations.end();
}

}  // namespace

void DecorLocationInfo::Json(JsonFields& f) {
  f("location", Location);
  Point(f, "anchor", anchor);
}

std::string LocationLetters(std::vector<DecorLocationInfo> locations) {
  std::ranges::stable_sort(locations, {}, &DecorLocationInfo::Location);
  std::string letters;
  for (const auto& info : locations) {
    if (info.Location == DecorLocation::CenterTop) letters += 'T';
    if (info.Location == DecorLocation::LeftBottom) letters += 'L';
    if (info.Location == DecorLocation::RightBottom) letters += 'R';
  }
  return letters;
}

bool DecorModel::HasLocation(DecorLocation location) const { return Has(Locations, location); }
void DecorModel::Json(JsonFields& f) {
  f.Vital("did", Did)("type", BelongingType)("locations", Locations)("title", Title)("icon", Icon);
  f("depth", Depth)("animation", AnimationAsset);
}

std::string RoleDecorModel::UniqueID() const {
  if (Type == RoleDecorType::GF) return Role ? Role->Rid : "";
  return Type == RoleDecorType::Decor && Decor ? Decor->Did : "";
}
void RoleDecorModel::Json(JsonFields& f) { f("type", Type)("decor", Decor)("role", Role); }

bool RoleLocationDecorInfo::IsSupportDecor(RoleDecorType type) const {
  if (type == RoleDecorType::GF) return supportDecorFlags & MFlag::GF;
  return type == RoleDecorType::Decor && supportDecorFlags & MFlag::Role_Decor;
}
void RoleLocationDecorInfo::Json(JsonFields& f) {
  f("mflag", supportDecorFlags);
  Point(f, "anchor", anchor);
  f("decor", RoleDecor);
}

RoleType RoleModel::GetRoleType() const {
  return type >= 0 && type <= 2 ? static_cast<RoleType>(type) : RoleType::Unknown;
}

std::optional<RarityV2Type> RoleModel::RarityV2() const {
  if (EXLevel) return static_cast<RarityV2Type>(100 + *EXLevel);
  return rarityV2 && *rarityV2 >= RarityV2Type::EX_BASE ? RarityV2Type::Ultra : rarityV2;
}

int RoleModel::MaxEXLevelForFullModel() const {
  if (!EXLevel) throw std::logic_error("the role " + Rid + " has no EX levels");
  return exRoles ? static_cast<int>(exRoles->size()) + 1 : 1;
}

std::optional<RoleModel> RoleModel::TryConstructRoleModelForEXLevel(int level) const {
  if (!exRoles || level < 1 || level - 2 >= std::ssize(*exRoles)) return std::nullopt;
  RoleModel made = level == 1 ? *this : (*exRoles)[static_cast<size_t>(level - 2)];
  if (level == 1) made.exRoles.reset();
  if (!made.RoleLocationDecorInfoDict) made.RoleLocationDecorInfoDict = RoleLocationDecorInfoDict;
  return made;
}

std::string RoleModel::GetDecorLocationInfo() const {
  return AsDecorInfo ? LocationLetters(AsDecorInfo->locations) : "";
}
bool RoleModel::HasLocation(DecorLocation location) const {
  return AsDecorInfo && Has(AsDecorInfo->locations, location);
}

std::vector<std::pair<DecorLocation, RoleDecorModel>> RoleModel::Standing(const Decorations* decorations) const {
  std::vector<std::pair<DecorLocation, RoleDecorModel>> standing;
  if (!RoleLocationDecorInfoDict) return standing;
  for (const auto& [location, place] : *RoleLocationDecorInfoDict) {
    if (!decorations && place.RoleDecor) standing.emplace_back(location, *place.RoleDecor);
    if (decorations && decorations->contains(location)) standing.emplace_back(location, decorations->at(location));
  }
  return standing;
}

RoleModel RoleModel::Wearing(const Decorations& decorations) const {
  RoleModel dressed = *this;
  if (!dressed.RoleLocationDecorInfoDict) dressed.RoleLocationDecorInfoDict.emplace();
  for (auto& [location, place] : *dressed.RoleLocationDecorInfoDict) {
    const auto choice = decorations.find(location);
    place.RoleDecor = choice == decorations.end() ? std::nullopt : std::optional(choice->second);
  }
  return dressed;
}

Json RoleModel::ConvertBFToPostInfo(const Decorations* decorations) const {
  platform::Json around(Json::Object{});
  for (const auto& [location, content] : Standing(decorations)) {
    platform::Json entry;
    entry.Set("type", static_cast<int>(content.Type));
    if (content.Type == RoleDecorType::Decor) entry.Set("did", content.UniqueID());
    if (content.Type == RoleDecorType::GF) entry.Set("rid", content.UniqueID());
    around.Set(std::to_string(static_cast<int>(location)), std::move(entry));
  }
  platform::Json info;
  info.Set("rid", Rid).Set("decors", std::move(around));
  if (EXLevel) info.Set("ex_level", *EXLevel);
  return info;
}

std::map<int, std::string> RoleModel::ConvertBFToPostIntInfo(const Decorations* decorations) const {
  std::map<int, std::string> info;
  for (const auto& [location, content] : Standing(decorations))
    if (content.IsValidRoleDecorType()) info[static_cast<int>(location)] = content.UniqueID();
  return info;
}

void RoleModel::Json(JsonFields& f) {
  f.Vital("rid", Rid)("type", type)("rarity", Rarity)("title", Title)("icon", Icon);
  f("head_icon", HeadIcon)("head_icon_dark", HeadIconDark)("rarity_v2", rarityV2)("animation", AnimationAsset);
  f("win_action", WinAction)("as_decor_info", AsDecorInfo);
  f.As(
      "decor_info", RoleLocationDecorInfoDict,
      [](const platform::Json& from) {
        DecorDict places;
        for (const auto& [key, place] : from.Members())
          places[LocationOf(key)] = platform::FromJson<RoleLocationDecorInfo>(place);
        return std::optional(places);
      },
      [](const std::optional<DecorDict>& from) { return platform::WriteJson(from); });
  f("ex_roles", exRoles)("ex_level", EXLevel);
}

void RoleChallengeModel::Json(JsonFields& f) {
  f("sid", Sid)("title", Title)("mode", Mode)("rpg_mode", RPG)("win_condition", WinCondition);
}

std::optional<RoleModel> CustomBfModel::AtLevel(std::optional<int> level) const {
  // A reward may bring only the look that was won.
  return Role.IsEX() && Role.IsFullEX() && level ? Role.TryConstructRoleModelForEXLevel(*level) : Role;
}
std::optional<RoleModel> CustomBfModel::ConstructPreviewingBF() const {
  return AtLevel(PreviewState ? std::optional(PreviewState->BFExLevel) : std::nullopt);
}
std::optional<RoleModel> CustomBfModel::ConstructPreviewingBattleBF() const {
  return AtLevel(PreviewState ? std::optional(PreviewState->BattleBFExLevel) : std::nullopt);
}
std::optional<RoleModel> CustomBfModel::ConstructUnlockedLevelBF() const {
  return AtLevel(Restriction ? Restriction->UnlockedEXLevel : std::nullopt);
}
void CustomBfModel::Json(JsonFields& f) {
  f.Vital("role", Role)("restriction", Restriction)("preview", PreviewState)("challenge", Challenge);
  f("arrange_state", ArrangeInfo);
}

void EntryEffectModel::Json(JsonFields& f) {
  f.Vital("efid", EFID)("type", Type)("title", Title)("rarity", Rarity)("cover", Cover);
  f("animation", Animation);
}

void DecorInfoModel::Json(platform::JsonFields& f) { f("decor", Decor)("restriction", Restriction); }
void WinActionModel::Json(platform::JsonFields& f) { f("type", Type)("animation", AnimationAsset); }
void RoleAsDecorInfo::Json(platform::JsonFields& f) { f("locations", locations)("animation", Animation); }
void RoleStatePreviewModel::Json(platform::JsonFields& f) {
  f("bf_ex_lv", BFExLevel)("battle_bf_ex_lv", BattleBFExLevel);
}
void RoleChallengeModel::RPGMode::Json(platform::JsonFields& f) { f("boss_hp", BossHP)("charge_count", ChargeCount); }
void RoleChallengePreviewModel::Json(platform::JsonFields& f) {
  f("state", State)("role", Role)("challenge", Challenge);
}
void ArrangeStateInfoModel::Json(platform::JsonFields& f) { f("state", State)("ts", Ts); }
void OwnRolesModel::Json(platform::JsonFields& f) {
  f("bfs", bfs)("revives", revives)("gfs", gfs)("decors", decors);
  f("default_bf", DefBf)("default_gf", DefGf)("default_revive", DefRevive);
  f("default_bf_singleplayer", BfSinglePlayer)("default_gf_singleplayer", GfSinglePlayer);
}

}  // namespace game
