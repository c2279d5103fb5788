#pragma once
// What every play room shows around its lanes. Each is added to the object that holds its widgets.

#include "platform/tree/animator.h"
#include "platform/tree/tween.h"
#include "platform/tree/view.h"
#include "songs/beatmap.h"

namespace game {

struct JudgementLook {
  const char *text, *color;  // their keys
};
JudgementLook LookOf(InnerHitResult result);
inline bool IsRow(int combo) { return combo == 25 || (combo > 0 && combo % 50 == 0); }  // of lamps: the lanes light up

// The latest judgement and the combo. They pop up and leave by themselves.
class PlayRoomResultNodes : public platform::View {
 public:
  void UpdateResult(InnerHitResult result, int combo);  // None shows nothing

 private:
  platform::Text resultImage = ui("resultImage"), number = ui("number"), comBoImage = ui("comBoImage");
  platform::Object numberLayout = ui("numberLayout");
  double latestSetComboTs = -1;  // seconds
};

// How far the song is. Never goes back.
class PlayRoomTime : public platform::View {
 public:
  void RefreshProgress(float progress);

 private:
  void Created() override;
  platform::Image bar = ui("progress"), startImage = ui("startImage");
  platform::Image milestones[3] = {ui("thirtyPercent"), ui("sixtyPercent"), ui("ninetyPercent")};
  platform::TexturePtr lit_;  // of a reached milestone that shows a head
  float progress_ = 0;
};

class PlayRoomHealth : public platform::View {
 public:
  void RefreshHP(int hp, int maximum);

 private:
  platform::Text hpCountLabel = ui("hpCountLabel");
  platform::Object heart = ui("heart");
  int hp_ = -1;
};

}  // namespace game
