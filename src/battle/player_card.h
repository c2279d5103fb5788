#pragma once
// A player with his team, his rank and his name: in rooms, while a battle loads, at its end.
//
//   PlayerCard* card = Open<PlayerCard>(ui("left"));
//   card->Show(player, is_me);
//   card->Note(I18N::Text("vs_online_ready"), "good");

#include "shell/widgets/players.h"
#include "stage/line_up.h"

namespace game {

struct Fighter;
struct Match;

PlayerInfoModel Self();  // the player's own card: as others see him

class PlayerCard : public View {
 public:
  void Show(const PlayerInfoModel& player, bool is_me, size_t singers = 3);  // at most so many of his team
  void Show(const Fighter& fighter, const Match& match);                     // and what he sings
  void Note(std::string_view text, const char* color = "quiet");             // below his name
  void Say(const EmoticonInfoModel& emoticon) const;                         // above his head
  LineUp* const team = Open<LineUp>(ui("team"));

 private:
  void Late() override;

  RankImage* rank = Open<RankImage>(ui("rank"));
  NameBox* name = Open<NameBox>(ui("name"));
  Object who = ui_if("who");  // these stand not everywhere
  Text note = ui_if("note");
  Object you = ui_if("you"), says = ui_if("says"), wins = ui_if("wins");
};

void ShowVisitor(Object place, const PlayerInfoModel& player, std::string_view about);  // who asks for something

}  // namespace game
