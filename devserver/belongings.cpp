#include "devserver/belongings.h"

#include <algorithm>

#include "devserver/roles.h"

namespace game::devserver {
namespace {

// Which number a reward of a mere quantity adds to, or an order takes from.
const char* CountOf(RewardType type) {
  const Number* number = std::ranges::find(kNumbers, type, &Number::type);
  return number == std::end(kNumbers) ? nullptr : number->count;
}
const char* CountOf(PType type) {
  switch (type) {
    case PType::Diamond: return CountOf(RewardType::Diamond);
    case PType::BFTicket: return CountOf(RewardType::BFDrawTicket);
    case PType::SeasonActivePoint: return CountOf(RewardType::ActivePoint);
    case PType::EventActivePoint: return CountOf(RewardType::EventActivePoint);
    default: return nullptr;  // advertisements cost nothing
  }
}

std::string ThingOf(const RewardModel& reward) {
  if (reward.Role) return "role/" + reward.Role->Rid;
  if (reward.Decor)
    return (reward.Decor->BelongingType == DecorBelongingType::BF ? "decor/" : "room/") + reward.Decor->Did;
  if (reward.Box) return "box/" + reward.Box->boxId;
  if (reward.Emoticon) return "emoticon/" + reward.Emoticon->EID;
  if (reward.EntryEffect) return "effect/" + reward.EntryEffect->EFID;
  if (reward.Keepsake) return "keepsake/" + reward.Keepsake->ID;
  if (reward.Arrow) return "arrow/" + reward.Arrow->ArrowID;
  throw std::logic_error("a reward without a thing");
}

}  // namespace

bool Owns(const Request& request, const std::string& thing) { return request.Mine<Belongings>().since.contains(thing); }
void Own(const Request& request, const std::string& thing) {
  request.Mine<Belongings>().since.emplace(thing, request.Now());
}

bool Pay(const Request& request, PType type, int price) {
  const char* count = CountOf(type);
  if (!count) return true;
  int& balance = request.Mine<Belongings>().counts[count];
  if (price < 0 || balance < price) return false;
  balance -= price;
  return true;
}

Reply TooPoor() { return Refuse(19, "You don't have enough diamonds."); }

Json Give(const Request& request, const Rewards& rewards) {
  Belongings& mine = request.Mine<Belongings>();
  for (const RewardModel& reward : rewards) {
    if (const char* count = CountOf(reward.Type)) {
      mine.counts[count] += reward.Quantity.value_or(0);
      continue;
    }
    Own(request, ThingOf(reward));
    if (reward.BFChallengeReward) Give(request, {*reward.BFChallengeReward});
    if (reward.UnlockedEXLevel) {
      int& level = mine.counts["ex/" + reward.Role->Rid];
      level = std::max(level, *reward.UnlockedEXLevel);
      if (reward.BFPreview) ShownLevels(request, reward.Role->Rid) = *reward.BFPreview;
    }
  }
  return platform::WriteJson(rewards);
}

}  // namespace game::devserver
