#include "app/local_ads.h"

#include "devserver/control.h"
#include "foundation/dialog.h"
#include "platform/tree/tween.h"
#include "telemetry/ad_network.h"

namespace game {
namespace {

constexpr double kLength = 2;  // s
constexpr int kAboveAll = 32760;

class AdCard : public View {
 public:
  Image bar = ui("bar");
};

class LocalAds : public AdNetwork {
 public:
  ~LocalAds() override { EndTasks(); }

 private:
  Task<> Start(std::string) override { co_return; }

  Task<AdInfo> Load(std::string unit, AdFormat format) override {
    co_await UnscaledDelay(300);
    formats_[unit] = format;
    co_return AdInfo{.unit = unit, .format = "card", .network = "local", .revenue = 0.004};
  }

  Task<bool> Show(std::string unit) override {
    auto* card = Open<AdCard>(DialogManager::DialogParent());
    card->object.MakeCanvas(kAboveAll);
    const Scope over([object = card->object] { object.Destroy(); });
    card->bar.SetAmount(0);
    FillTo(card->bar, 1, kLength, Ease::Linear).Unscaled();
    co_await UnscaledDelay(kLength * 1000);
    paid({.unit = unit, .format = "card", .network = "local", .revenue = 0.004}, formats_[unit]);
    co_return true;
  }

  std::map<std::string, AdFormat> formats_;
};

}  // namespace

void UseLocalAds(devserver::Server* server) {
  static LocalAds ads;
  ConnectAds(&ads);
  if (server) server->Do([=] { server->Common().Of<devserver::Settings>().values.Set("ads", true); });
}

}  // namespace game
