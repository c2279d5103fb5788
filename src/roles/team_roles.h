#pragma once
// The battle team: three singers whom the player brings into battles. The first place is never empty, the others may
// be. Who edits it changes a copy, which the profile gets at the end:
//
//   TeamRoles& team = TeamRoles::Instance();
//   team.Edit();
//   team.Choose(1, owned);
//   team.Save();

#include <array>

#include "foundation/singleton.h"
#include "models/user.h"
#include "roles/own_roles_manager.h"

namespace game {

// Whom a player brings into battles, the first one first; without a team the singer of his home. Never empty. All who show
// or load a team ask this.
std::vector<RoleModel> TeamOf(const UserModel& player);
std::vector<RoleModel> OwnTeam();  // as the player's screens, matches and reports have it

class TeamRoles : public Singleton<TeamRoles> {
 public:
  static constexpr int kPlaces = 3;
  using Team = std::array<std::optional<RoleModel>, kPlaces>;

  TeamRoles();
  Team Now() const;    // each with what stands around it
  Signal<> Changed;    // after an edit, or by a new look
  Task<> TellFirst();  // for a profile that has no team yet; throws

  // --- the copy ---

  void Edit();                                       // begins anew
  std::vector<OwnRole> Candidates(int place) const;  // the first one stands for an empty place, and has an id, too
  std::string Chosen(int place) const;               // the id of one of them
  void Choose(int place, OwnRole role);
  // Does nothing without a change. When the server doesn't take it, the player is told, and all is as before.
  Task<> Save(std::string room = "");  // the token of a room that waits for it

 private:
  bool Differs() const;
  Team edited_;
};

}  // namespace game
