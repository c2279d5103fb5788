#include "shell/purse.h"

#include <algorithm>
#include <map>

#include "foundation/i18n.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/user_info_manager.h"

namespace game {
namespace {

constexpr double kSettlePause = 3000;  // ms between two questions for the balance
std::map<PType, int> paid;             // in this run, for orders that were answered

const RewardKind* KindOf(const RewardModel& reward) {
  return reward.IsValid() ? RewardKind::Find(reward.GetRewardType()) : nullptr;
}

// What comes after a refusal, or after a lost reply, must be the same order: it has one id.
Task<Json> Send(std::string path, Json body, bool must_tell) {
  auto reply = co_await NetworkHelper::SimplePostRequestAsync<Json>(std::move(path), {}, std::move(body));
  reply.ThrowIfRefused();
  if (reply.Status != 1 || (must_tell && !reply.Data)) throw NoResponseException();
  co_return reply.Data.value_or(Json());
}

// False for a failure that another attempt may mend.
bool TellRefusal(const Order& order, const std::exception_ptr& error) {
  try {
    std::rethrow_exception(error);
  } catch (const ServerException& refusal) {
    if (order.refused && order.refused(refusal)) return true;
    const Currency* lacking =
        refusal.ErrorCode == DiamondException::kCode ? Currency::Find(order.price.PType) : nullptr;
    if (lacking) lacking->lacking(0);
    else ExceptionHelper::HandleServerException(error);
    return true;
  } catch (...) {
    return false;
  }
}

void TakePrice(const Price& price, const Json& reply) {
  const Currency* currency = Currency::Find(price.PType);
  if (!currency || price.amount <= 0) return;
  const int cost = static_cast<int>(reply["cost"].Int(price.amount));
  Value<int>& balance = currency->balance();
  balance = balance - cost;
  paid[price.PType] += cost;
}

// One that can't be read doesn't keep the others away.
void Add(Rewards& to, const Json& reward) {
  if (!reward.IsObject()) return;
  Guarded([&] { to.push_back(FromJson<RewardModel>(reward)); });
}

Rewards RewardsIn(const Json& reply) {
  Rewards found;
  for (const Json& reward : (reply.IsArray() ? reply : reply["rewards"]).Items()) Add(found, reward);
  Add(found, reply["reward"]);
  for (const char* draws : {"pid_rewards", "rotate_rewards"})  // the single ones; a total of them may stand above
    if (reply["rewards"].IsNull())
      for (const Json& draw : reply[draws].Items()) Add(found, draw["reward"]);
  if (const auto diamonds = static_cast<int>(reply["gain_diamond"].Int()); diamonds > 0)
    found.push_back(RewardModel::CreateDiamond(diamonds));
  return found;
}

// Points come with the season's reply, and go with their season or festival.
bool IsPoints(PType type) { return type == PType::SeasonActivePoint || type == PType::EventActivePoint; }
Json WhoseAre(PType type) {
  if (!IsPoints(type) || !AppState::Season) return {};
  return Json::Array{AppState::SeasonID(), AppState::Season->Told["activity"]["activity_id"]};
}

Task<bool> PointsFetched() {
  try {
    co_await Seasons::Fetch();
    co_return true;
  } catch (const std::exception&) {
    co_return false;
  }
}

// After the song, if one has begun.
Task<> TellThatItWentThrough() {
  co_await Until([] { return !Sings(); });
  Prompt::Alert(I18N::Text("went_through"));
}

}  // namespace

Task<std::optional<Receipt>> Purse::Post(Order order) {
  if (!CanPay(order.price)) co_return std::nullopt;
  if (order.body["client_id"].IsNull()) order.body.Set("client_id", NetworkHelper::GetNewClientID());
  const Scope running = Running();
  bool refused = false;
  const std::optional<Json> reply = co_await ExceptionHelper::ManualRetry(
      [&] { return Send(order.path, order.body, order.must_tell); }, Prompt::LoadingMask,
      [&](std::exception_ptr error) { return refused = TellRefusal(order, error); });
  if (!reply) {
    Settle(refused ? Price() : order.price);
    co_return std::nullopt;
  }
  TakePrice(order.price, *reply);
  Receipt receipt{.rewards = RewardsIn(*reply), .data = *reply};
  Take(receipt.rewards);
  const bool silent = order.must_tell && reply->Members().empty() && receipt.rewards.empty();
  if (silent || !std::ranges::all_of(receipt.rewards, &RewardModel::IsValid)) Settle();
  co_return receipt;
}

bool Purse::CanPay(Price price) {
  const Currency* currency = Currency::Find(price.PType);
  if (!currency || currency->balance() >= price.amount) return true;
  currency->lacking(price.amount - currency->balance());
  return false;
}

Scope Purse::Running() {
  ++running_;
  ++begun_;
  return Scope([] { --running_; });
}

// Also a refusal leaves a doubt: it may follow an attempt that was served, or a price that has changed. Of an order that the
// player has given up he hears if it was paid all the same; part of its price may have come back as a prize.
Task<> Purse::Settle(Price given_up) {
  if (std::exchange(settling_, true)) co_return;
  const Scope done([this] { settling_ = false; });
  const Currency* currency = given_up.amount > 0 ? Currency::Find(given_up.PType) : nullptr;
  const auto balance = [&] { return currency->balance() + paid[given_up.PType]; };  // but for other orders
  const int before = currency ? balance() : 0;
  const Json whose = WhoseAre(given_up.PType);
  while (!co_await Fetched() || (currency && IsPoints(given_up.PType) && !co_await PointsFetched()))
    co_await Delay(kSettlePause);
  Doubt();
  if (currency && balance() < before && WhoseAre(given_up.PType) == whose) TellThatItWentThrough();
}

Task<bool> Purse::Fetched() {
  try {
    co_await UserInfoManager::Instance().FetchAsync();
    co_return true;
  } catch (const std::exception&) {
    co_return false;
  }
}

// --- rewards ---

ItemLook LookOf(const RewardModel& reward) {
  const RewardKind* kind = KindOf(reward);
  ItemLook look = kind ? kind->look(reward) : ItemLook{.drawing = "DrawnGift", .count = reward.Quantity};
  if (reward.Cover) look.cover = reward.Cover;
  return look;
}

void Take(const Rewards& rewards) {
  for (const RewardModel& reward : rewards) {
    const RewardKind* kind = KindOf(reward);
    if (kind && kind->take) Guarded([&] { kind->take(reward); });
    Purse::Took(reward);
    if (reward.BFChallengeReward) Take({*reward.BFChallengeReward});
  }
}

}  // namespace game
