#include "roles/wardrobe.h"

#include "foundation/hooks.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

constexpr int kTeam = 3;

// All among whom a thing has one place.
std::pair<int, int> GroupOf(int singer) {
  return singer == Wardrobe::kOwn ? std::pair(Wardrobe::kOwn, Wardrobe::kOwn) : std::pair(0, kTeam - 1);
}

void Put(Wardrobe::Things& things, DecorLocation place, const RoleDecorModel& thing) {
  if (thing.IsValidRoleDecorType()) things[place] = thing;
  else things.erase(place);
}

const Install kWornKnown([] {
  UserProfileManager::Worn = [](int singer) { return Wardrobe::Instance().Worn(singer); };
});

}  // namespace

RoleModel::Decorations Fitting(const RoleModel& role, RoleModel::Decorations things) {
  const auto places = role.RoleLocationDecorInfoDict.value_or(RoleModel::DecorDict());
  std::erase_if(things, [&](const auto& thing) {
    const auto place = places.find(thing.first);
    return place == places.end() || !place->second.IsSupportDecor(thing.second.Type);
  });
  return things;
}

Wardrobe::Wardrobe() {
  TakeFromProfile();
  UserProfileManager::Instance().ProfileFetched.Subscribe(this, [this] {
    if (dressing_ == 0) TakeFromProfile();
  });
}

Scope Wardrobe::Dressing() {
  ++dressing_;
  return Scope([self = Ref(this)] {
    if (self) --self->dressing_;
  });
}

void Wardrobe::TakeFromProfile() {
  const UserModel* user = UserProfileManager::Instance().User();
  Take(kOwn, user ? user->BF : std::nullopt);
  for (int member = 0; member < kTeam; ++member)
    Take(member, user && size_t(member) < user->BattleBFs.size() ? user->BattleBFs[size_t(member)] : std::nullopt);
}

void Wardrobe::Take(int singer, const std::optional<RoleModel>& role) {
  Things things;
  if (role && role->RoleLocationDecorInfoDict)
    for (const auto& [location, place] : *role->RoleLocationDecorInfoDict)
      if (place.RoleDecor && place.RoleDecor->IsValidRoleDecorType()) things[location] = *place.RoleDecor;
  Of(singer) = {things, things};
}

void Wardrobe::StopTrying() {
  for (Set& set : sets_) set.tried = set.worn;
}

void Wardrobe::Try(int singer, DecorLocation place, RoleDecorModel thing) {
  const auto [first, last] = GroupOf(singer);
  for (int other = first; other <= last; ++other) {
    Set& set = Of(other);
    for (const auto& [at, tried] : Things(set.tried)) {
      if (tried.UniqueID() != thing.UniqueID()) continue;
      const auto worn = set.worn.find(at);
      Put(set.tried, at,
          worn == set.worn.end() || worn->second.UniqueID() == thing.UniqueID() ? RoleDecorModel() : worn->second);
    }
  }
  Put(Of(singer).tried, place, thing);
}

void Wardrobe::Wear(int singer, DecorLocation place, RoleDecorModel thing) {
  if (const auto before = WhereWorn(singer, thing.UniqueID())) Of(before->singer).worn.erase(before->location);
  Try(singer, place, thing);
  Put(Of(singer).worn, place, thing);
}

Task<> Wardrobe::WearAndTell(OwnRole singer, DecorLocation place, RoleDecorModel thing) {
  const Things before = Worn(kOwn);
  Wear(kOwn, place, std::move(thing));
  try {
    co_await OwnRolesManager::Instance().Choose(AniTypes::BF, std::move(singer));
  } catch (...) {
    Of(kOwn) = {before, before};
    throw;
  }
}

void Wardrobe::KeepFitting(int singer, const std::optional<RoleModel>& role) {
  Set& set = Of(singer);
  set.worn = role ? Fitting(*role, std::move(set.worn)) : Things();
  set.tried = set.worn;
}

std::optional<Wardrobe::Place> Wardrobe::WhereWorn(int singer, const std::string& id) const {
  const auto [first, last] = GroupOf(singer);
  for (int other = first; other <= last && !id.empty(); ++other)
    for (const auto& [location, thing] : Worn(other))
      if (thing.UniqueID() == id) return Place{other, location};
  return std::nullopt;
}

}  // namespace game
