#pragma once
// What stands around the player's singers: decorations, and partners. As the server has it, and as the player is just
// trying it on.
//
//   Wardrobe::Instance().Try(Wardrobe::kOwn, DecorLocation::LeftBottom, {RoleDecorType::Decor, cat});

#include <array>

#include "foundation/singleton.h"
#include "roles/own_roles_manager.h"

namespace game {

class Wardrobe : public Singleton<Wardrobe> {
 public:
  static constexpr int kOwn = -1;         // the singer of single plays; those of the battle team count from 0
  using Things = RoleModel::Decorations;  // by place; one that is missing is empty

  Wardrobe();  // follows the player's profile from here on
  const Things& Worn(int singer) const { return Of(singer).worn; }
  const Things& Tried(int singer) const { return Of(singer).tried; }

  // A thing has one place, with the own singer as well as in the team: it leaves the one before.
  void Try(int singer, DecorLocation place, RoleDecorModel thing);
  void Wear(int singer, DecorLocation place, RoleDecorModel thing);
  // Of the own singer, whom the server is told at once. It is put back when he can't be told; throws.
  Task<> WearAndTell(OwnRole singer, DecorLocation place, RoleDecorModel thing);
  void StopTrying();
  void TakeFromProfile();                                              // drops what the server wasn't told
  [[nodiscard]] Scope Dressing();                                      // until it closes, no profile that comes does so
  void Take(int singer, const std::optional<RoleModel>& role);         // what he brings along
  void KeepFitting(int singer, const std::optional<RoleModel>& role);  // he has a new role

  struct Place {
    int singer;
    DecorLocation location;
    bool operator==(const Place&) const = default;
  };
  std::optional<Place> WhereWorn(int singer, const std::string& id) const;  // with the own singer, or in his team

 private:
  struct Set {
    Things worn, tried;
  };
  const Set& Of(int singer) const { return sets_[size_t(singer + 1)]; }
  Set& Of(int singer) { return sets_[size_t(singer + 1)]; }
  std::array<Set, 4> sets_;
  int dressing_ = 0;
};

// What of it the role has places for.
RoleModel::Decorations Fitting(const RoleModel& role, RoleModel::Decorations things);

}  // namespace game
