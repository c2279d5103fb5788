#pragma once

#include <map>

#include "mechanics/strike.h"
#include "platform/tree/tween.h"
#include "platform/tree/view.h"
#include "playroom/play_field.h"

namespace game {

// How full a singer's charge is, above his head, and which note he gets for it:
//   Open<ChargeMark>(Object::Make("charge"))->Follow(fighter.actor);
class ChargeMark : public View {
 public:
  void Follow(Ref<Actor> whose) {
    actor = whose;
    object.SetSorting(kAboveBlows);
    bar.SetAmount(0);
    Show(0);
  }
  void Show(float value, EffectNodeType earns = EffectNodeType::Normal) {
    if (std::exchange(value_, value) != value) {
      KillTweens(bar);
      FillTo(bar, value, value < bar.Amount() ? kDrains : kFills);
      ScaleTo(signs, value >= 1 ? kFull : kSign, kFills);
    }
    if (std::exchange(earns_, earns) == earns) return;
    for (const Object sign : signs.Children()) sign.SetActive(sign.Name() == SignOf(earns));
  }

 private:
  void Late() override {
    if (actor) object.SetPosition(actor->Top());
    object.SetScale(kOnStage);
  }
  static constexpr double kFills = 0.15, kDrains = 0.5;  // s
  static constexpr float kSign = 0.4f, kFull = 0.65f;    // the size of what it brings
  Ref<Actor> actor;
  float value_ = 0;
  Image bar = ui("bar");
  Object signs = ui("NoteMarks");
  std::optional<EffectNodeType> earns_;
};

struct Fighter;
struct ChargedSinger {
  Charge charge;
  ChargeMark* mark = nullptr;
  Task<> effect;  // of a charge that was full
};
struct ChargedSingers : std::map<const Fighter*, ChargedSinger> {
  void HideMarks() const {
    for (const auto& [fighter, singer] : *this) singer.mark->object.SetActive(false);
  }
};

}  // namespace game
