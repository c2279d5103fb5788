#include "meta/shop/draw_button.h"

#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "foundation/utilities.h"
#include "shell/user_info_manager.h"

namespace game {

void DrawButton::Created() {
  Button(object).SetTask([this] { return Press(); });
  UserInfoManager::Instance().bfTicket.Subscribe(this, [this](int) { Refresh(); });
}

void DrawButton::Show(const PaymentModel& payment, bool takes_tickets, Draw draw) {
  payment_ = payment;
  takes_tickets_ = takes_tickets;
  draw_ = std::move(draw);
  object.SetWidth(payment.PType == PType::VIPFree ? 924 : 450);  // what is free has a line of its own
  Refresh();
}

PaymentModel DrawButton::Payment() const {
  const bool enough = UserInfoManager::Instance().bfTicket >= payment_.Guess;
  if (!takes_tickets_ || payment_.PType != PType::Diamond || !enough) return payment_;
  return {.Guess = payment_.Guess, .PType = PType::BFTicket, .Quantity = payment_.Guess};
}

void DrawButton::Refresh() {
  const PaymentModel payment = Payment();
  const bool free = payment.PType == PType::VIPFree, ready = !free || payment.IsFree(AppState::ServerTime());
  caption = free ? I18N::Text("draw_free")
                 : I18N::TextWithArgs(payment.Guess == 1 ? TextKey("draw_xtime") : TextKey("draw_xtimes"),
                                      {std::to_string(payment.Guess)});
  caption.SetPosition({caption.Position().x, free && ready ? -84.f : -50.f});
  price->object.SetActive(!free);
  price->Show(payment.PType, payment.Quantity);
  wait.SetActive(!ready);
  object.SetAlpha(ready ? 1 : 0.6f);
  object.SetGraphicColor(StyleColor(free ? "good" : "accent"));
  if (!ready && payment.Interval != -1)
    wait.Until(payment.Interval.value_or(-1) + payment.LastTs.value_or(-1), TextKey("mode_opens_in"), "",
               [self = Ref<DrawButton>(this)] {
                 if (self) self->Refresh();
               });
}

Task<> DrawButton::Press() {
  const PaymentModel payment = Payment();
  const int64_t now = AppState::ServerTime();
  if (payment.PType != PType::VIPFree || payment.IsFree(now)) return draw_(payment);
  const std::string left = TimeHelper::GetRemainingTimeString(payment.FreeIn(now)).value_or("");
  ToastMessageManager::Instance().ShowMessage(I18N::TextWithArgs("shop_draw_after", {left}));
  return Task<>();
}

}  // namespace game
