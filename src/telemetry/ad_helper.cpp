#include "telemetry/ad_helper.h"

#include "foundation/i18n.h"
#include "foundation/toast.h"

namespace game {

namespace {
platform::Task<> Show(ADPlacement placement, std::function<void(bool)> closed) {
  const bool seen = co_await ADHelper::Service(placement);
  if (closed) closed(seen);
}
}  // namespace

void ADHelper::TryShow(ADPlacement placement, std::function<void(bool)> closed, std::function<void()> not_ready) {
  if (IsReady(placement)) {
    Show(placement, std::move(closed));
    return;
  }
  if (closed) closed(false);
  if (placement != ADPlacement::manual && placement != ADPlacement::fast) return;
  if (not_ready) not_ready();
  else ToastManager::Show(I18N::Text("ad_no_fill_retry_later"));
}

platform::Task<bool> ADHelper::Watch(ADPlacement placement) {
  Completion<bool> closed;
  TryShow(placement, [closed](bool seen) mutable { closed.Set(seen); });
  co_return co_await closed;
}

}  // namespace game
