#pragma once

#include "mechanics/strike.h"
#include "platform/tree/view.h"

namespace game {

// How full a singer's charge is, above his head:  Open<ChargeMark>(Object::Make("charge"))->Follow(fighter.actor);
class ChargeMark : public View {
 public:
  void Follow(Ref<Actor> whose) { actor = whose; }
  void Show(float value) const { bar.SetAmount(value); }

 private:
  void Late() override {
    if (actor) object.SetPosition(actor->LabelPlace());
    object.SetScale(kOnStage);
  }
  Ref<Actor> actor;
  Image bar = ui("bar");
};

}  // namespace game
