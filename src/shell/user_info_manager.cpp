#include "shell/user_info_manager.h"

#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "models/replies.h"
#include "net/network_helper.h"
#include "shell/boot.h"
#include "shell/purse.h"

namespace game {
namespace {

const BootStep kWealth(BootPhase::Known, [] { return UserInfoManager::Instance().FetchAsync(); });

// --- diamonds ---

const char* PileOf(int diamonds) {
  if (diamonds > 1500) return "DrawnDiamondsHeap";
  return diamonds > 50 ? "DrawnDiamondsHandful" : "DrawnDiamonds";
}
const RewardKind kDiamonds(
    RewardType::Diamond,
    [](const RewardModel& reward) {
      return ItemLook{.drawing = PileOf(reward.Quantity.value_or(0)), .count = reward.Quantity};
    },
    [](const RewardModel& reward) { UserInfoManager::Instance().AddDiamond(reward.Quantity.value_or(0)); });
const Currency kDiamondCurrency(
    PType::Diamond, []() -> Value<int>& { return UserInfoManager::Instance().diamond; },
    [](int missing) {
      if (int(AppState::App.Get()) > 0)
        return Prompt::Alert(I18N::Text("gem_not_enough"));  // in a mode, far from the shop
      Report::Event("v2_market_diamond_window", "show", {}, "");
      DialogTool::ShowDiamondNotEnoughDialog([] { NotificationCenter::NeedMoreDiamonds(); }, missing);
    },
    "DrawnDiamonds");

// --- tickets for draws ---

ItemLook TicketLook(const RewardModel& reward) {
  const int count = reward.Quantity.value_or(0);
  const std::string name =
      I18N::TextWithArgs(count < 2 ? TextKey("bf_ticket") : TextKey("bf_ticket_multiple"), {std::to_string(count)});
  return {.name = name, .drawing = "DrawnTicket"};
}
Value<int>& Tickets() { return UserInfoManager::Instance().bfTicket; }
const RewardKind kTickets(RewardType::BFDrawTicket, TicketLook,
                          [](const RewardModel& reward) { Tickets() = Tickets() + reward.Quantity.value_or(0); });
const Currency kTicketCurrency(
    PType::BFTicket, Tickets, [](int) { Prompt::Alert(I18N::Text("bf_ticket_not_enough")); }, "DrawnTicket");

Task<UserWealthModel> Ask(int timeout) {
  HttpRequest request = NetworkHelper::GetRequest("/korvandel/user/wealth");
  request.timeout = timeout;
  co_return (co_await NetworkHelper::SendForResponse<UserWealthModel>(std::move(request))).OrThrow();
}

}  // namespace

Task<> UserInfoManager::FetchAsync(int timeout) {
  const UserWealthModel wealth = co_await Purse::Steady([=] { return Ask(timeout); });
  diamond = wealth.Diamond;
  bfTicket = wealth.BfTicket;
  challengePrize = wealth.ChallengePrize;
}

void UserInfoManager::LoadFetchAsync() { FetchAsync(); }

}  // namespace game
