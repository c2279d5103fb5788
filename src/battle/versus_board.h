#pragma once
// Both scores of a battle, and a bar between them that leans towards who leads.

#include "battle/match.h"
#include "platform/tree/view.h"

namespace game {

class VersusBoard : public View {
 public:
  void Begin(const Match& match);
  void Show(double left);     // each frame; ms of the song that are left
  void Greet(PlayType side);  // it has scored

  bool hide_rival = false;  // his score stays as it was

 private:
  struct Side {
    Text name, score;
    Image head;
    const Fighter* fighter = nullptr;
    int points = -1, role = -1;  // as shown
  };
  Side& Of(PlayType side) { return side == PlayType::Boss ? left : right; }

  Side left{ui("leftName"), ui("leftScore"), ui("leftHead")}, right{ui("rightName"), ui("rightScore"), ui("rightHead")};
  Text time = ui("time");
  Image lean = ui("lean");
  Object front = ui("front");
  const Match* match_ = nullptr;
  float lean_ = 0.5f;
  int seconds_ = -1;
};

float Lean(int left, int right, int full_score);  // the left player's share of the bar

}  // namespace game
