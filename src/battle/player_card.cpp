#include "battle/player_card.h"

#include "battle/match.h"
#include "foundation/i18n.h"
#include "models/season.h"
#include "roles/team_roles.h"
#include "shell/user_profile_manager.h"

namespace game {

PlayerInfoModel Self() {
  PlayerInfoModel self;
  if (const UserModel* user = UserProfileManager::Instance().User()) {
    self.User = *user;
    const TeamRoles::Team team = TeamRoles::Instance().Now();
    self.User->BattleBFs = {team.begin(), team.end()};
  }
  if (AppState::Season && AppState::Season->Record) self.RankInfo = AppState::Season->Record->RankInfo;
  if (const auto& guild = AppState::Guild.Get()) self.Guild = *guild;
  return self;
}

void PlayerCard::Show(const PlayerInfoModel& player, bool is_me, size_t singers) {
  rank->Show(player.RankInfo);
  name->Show(player);
  you.SetActive(is_me);
  auto roles = TeamOf(player.User.value_or(UserModel()));
  if (roles.size() > singers) roles.resize(singers);
  team->Show(roles);
}

void PlayerCard::Show(const Fighter& fighter, const Match& match) {
  Show(fighter.card, &fighter == &match.fighters[match.self]);
  const std::string& sings = fighter.side == PlayType::Boss ? match.stage.BossName : match.stage.BFName;
  Note(sings.empty() ? "" : I18N::TextWithArgs("vs_as_sb", {sings}));
  if (!fighter.part.empty()) Note(fighter.part);
  if (match.mode != PlayMode::Arena) return;
  rank->object.SetActive(false);
  wins.SetActive(fighter.arena_wins.value_or(0) > 0);
  Text(wins.FindBelow("count")) = std::to_string(fighter.arena_wins.value_or(0));
}

void PlayerCard::Note(std::string_view text, const char* color) {
  note = text;
  note.SetColor(StyleColor(color));
}

// Who he is stands in the middle, however long his name is: beside his rank, or above it where there is no room for both.
void PlayerCard::Late() {
  if (!who) return;
  constexpr float kNarrow = 280, kRank = 96, kSmall = 60, kGap = 8;
  const bool narrow = who.Size().x < kNarrow;
  const float noted = note.Get().empty() ? 0 : note.part()->OwnSize().x, size = narrow ? kSmall : kRank;
  const float left = narrow && noted == 0 ? std::max(0.f, name->Width() - size) / 2 : 0, low = narrow ? 0 : kGap;
  rank->object.Parent().SetEdges(left, low, -left - size, -low - size);
  name->object.Parent().SetEdges(narrow ? 0 : size + kGap, 52, 0, -112);
  note.SetEdges(size + 12, 4, 0, -48);
  const float room = name->object.Size().x, below = narrow && noted > 0 ? noted + size + kGap : noted;
  const float after = std::max(0.f, room - std::max(name->Width(), below));
  const float before = rank->object.Active() || wins.Active() ? 0 : who.Size().x - room;
  who.SetPosition({(after - before) / 2, who.Position().y});
}

void PlayerCard::Say(const EmoticonInfoModel& emoticon) const {
  RoleDecorContainer::LoadEmoticon(says, emoticon, true);
}

void ShowVisitor(Object place, const PlayerInfoModel& player, std::string_view about) {
  place.DestroyChildren();
  auto* card = MakeLayout("Visitor", place).Add<PlayerCard>();
  card->Show(player, false);
  card->Note(about);
}

}  // namespace game
