#include "solo/results/diamonds.h"

#include <algorithm>
#include <charconv>
#include <cmath>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "net/url_helper.h"
#include "shell/purse.h"
#include "shell/user_info_manager.h"
#include "solo/results/result_tracker.h"
#include "songs/play.h"
#include "telemetry/ad_helper.h"

namespace game {
namespace {
using namespace platform;

constexpr float kHalfBar = 292;                        // the cursor's way to each side
constexpr double kSlideSeconds = 1.67;                 // from one end to the other
constexpr float kBorders[] = {27.5f, 102.5f, 186.5f};  // of the zones, from the middle out
constexpr int kMiddle = kRewardZones / 2;

std::string Shortest(float number) {  // 2, 1.5
  char text[32];
  return {text, std::to_chars(text, text + sizeof(text), number).ptr};
}

class GetDiamDialog : public BaseDialog {
 public:
  Text count = ui("count");
};

// 0 when the server grants nothing. What it grants is kept, and told, even when the screen is gone.
Task<int> AskForMore(Purse& purse, Json zone) {
  const auto got = co_await purse.Post({.path = "/korvandel/result/reward", .body = std::move(zone)});
  const auto diamonds = got ? static_cast<int>(got->data["gain_diamond"].Int()) : 0;
  if (diamonds > 0) {
    UserInfoManager::Instance().LoadFetchAsync();  // he may have had them since a try that he gave up
    auto* dialog = DialogManager::GetDialog<GetDiamDialog>();
    dialog->SetTitle(I18N::Text("result_more_diamonds"));
    dialog->cancelButton.SetActive(false);
    dialog->doneButton.SetClick([dialog] { dialog->DismissWithOKSE(); });
    dialog->count = "+ " + std::to_string(diamonds);
    dialog->Show();
  }
  co_return diamonds;
}

}  // namespace

Tween CountUp(Text text, int to, double seconds, const std::string& before) {
  text.part()->style.fixed_digits = true;
  text = before + "0";
  return StartTween(text.part(), seconds, Ease::OutCubic, [=](float share) {
    text.SetText(before + std::to_string(std::lround(static_cast<double>(to) * share)));
  });
}

int RewardZone(float x) {
  const auto steps = std::ranges::count_if(kBorders, [x](float border) { return std::abs(x) >= border; });
  return kMiddle + static_cast<int>(x < 0 ? -steps : steps);
}

void ResultDiamondPart::Created() {
  getMore.OnClick([this] { GetMore(); });
  diaZone.SetActive(false);
  offer.SetActive(false);
}

bool ResultDiamondPart::Offered(int last, const std::vector<float>& multipliers) {
  return last > 0 && !multipliers.empty() && ADHelper::IsReady(ADPlacement::manual);
}

void ResultDiamondPart::Show(int all, int last, std::vector<float> multipliers, double after, Json round) {
  last_ = last;
  round_ = std::move(round);
  multipliers_ = std::move(multipliers);
  const bool offered = Offered(last, multipliers_);
  multipliers_.resize(kRewardZones);  // zones without one bring nothing
  diaZone.SetActive(all > 0);
  if (all <= 0) return;
  CountUp(original, all, 0.8, "+ ").After(after);
  if (!offered) return;

  for (int zone = 0; zone < kRewardZones; ++zone)
    Text(offer.FindBelow("zone" + std::to_string(zone))) = "X" + Shortest(multipliers_[zone]);
  obtained.SetActive(false);
  offer.SetActive(true);
  offer.SetAlpha(0);
  FadeTo(offer, 1, 0.2, Ease::OutCubic).After(after);
  cursor.SetPosition({-kHalfBar, cursor.Position().y});
  sliding_ = MoveXTo(cursor, kHalfBar, kSlideSeconds, Ease::Linear)
                 .Next(MoveXTo(cursor, -kHalfBar, kSlideSeconds, Ease::Linear))
                 .Repeat();
}

void ResultDiamondPart::Frame() {
  if (!offer.Active() || obtained.Active() || shown_zone_ == Zone()) return;
  shown_zone_ = Zone();
  appended = "+ " + std::to_string(static_cast<int>(multipliers_[shown_zone_] * static_cast<float>(last_)));
}

// The cursor stays where it was stopped, also for another try.
Task<> ResultDiamondPart::GetMore() {
  if (round_.IsNull()) {
    const StageMetaModel stage = Play::Latest->Meta();
    round_ = Json::Object{{"client_id", Play::Latest->id}, {"sid", stage.Sid}, {"aid", stage.Aid}};
    SingleplayerResultTracker::ClickedMoreDiamonds();
  }
  sliding_.Kill();
  getMore.SetClickable(false);  // one request at a time
  const Json zone = Json(round_).Set("factor_index", Zone());
  const int more = co_await ADHelper::Watch(ADPlacement::manual) ? co_await AskForMore(Purse::Instance(), zone) : 0;
  getMore.SetClickable(more == 0);
  if (more == 0) co_return;
  getMore.SetAlpha(1);  // it is no button any more, but tells what was won
  obtained.SetActive(true);
  getMore.Find("caption").SetActive(false);
  appended = "+ " + std::to_string(more);
}

}  // namespace game
