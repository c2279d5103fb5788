#pragma once
// Both scores of a battle, and a bar between them that leans towards who leads. He wears the crown. Sides of several show
// their sums, and a strip for each singer.

#include "battle/match.h"
#include "platform/tree/view.h"

namespace game {

class VersusBoard : public View {
 public:
  void Begin(const Match& match);
  void Show(double now, double length);            // each frame; ms of the song
  void Answer(const Fighter& by, const Hit& hit);  // what he has just hit or missed

  bool hide_rival = false;  // his score stays as it was

 private:
  struct Side {
    Text name, score, word;
    Image head;
    Object crown, strips;
    bool team = false;
    const Fighter* front = nullptr;  // whose head shows
    int points = -1, role = -1;      // as shown
  };
  Side& Of(PlayType side) { return side == PlayType::Boss ? left : right; }

  void BeginTeam(Side& side, PlayType play, bool own);
  int Worth(PlayType side) const;
  void ShowLead();
  void ShowTime(int seconds);

  Side left{ui("leftName"), ui("leftScore"), ui("leftWord"), ui("leftHead"), ui("leftCrown"), ui("leftStrips")},
      right{ui("rightName"), ui("rightScore"), ui("rightWord"), ui("rightHead"), ui("rightCrown"), ui("rightStrips")};
  Text time = ui("time"), gap = ui("gap");
  Image lean = ui("lean"), sung = ui("sung");
  Object front = ui("front");
  const Match* match_ = nullptr;
  std::vector<std::pair<const Fighter*, Image>> strips_;
  const Side* leader_ = nullptr;
  float lean_ = 0.5f;
  int ahead_ = 0, seconds_ = -1;  // the left one, as shown
};

void ShowHead(Image head, const Fighter& fighter);  // of the character that sings now; the game's own until it is there
float Lean(int left, int right, const Match& match);  // the left player's share of the bar

}  // namespace game
