#include "devserver/prizes.h"

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/names.h"
#include "devserver/pools.h"
#include "devserver/roles.h"
#include "devserver/rooms.h"
#include "platform/data/files.h"

namespace game::devserver {
namespace {

// What is drawn for it in assets/bundles/.
struct Kind {
  const char *name, *folder;
  RewardModel (*make)(const Request& request, const std::string& id);
};
const Kind kKinds[] = {
    {"role", "roles", [](const Request& request, const std::string& id) { return RoleReward(request, id); }},
    {"decor", "decors", DecorReward},
    {"room", "rooms",
     [](const Request& request, const std::string& id) {
       return RewardModel{.Type = RewardType::Decor, .Quantity = 1, .Decor = RoomDecor(request, id)};
     }},
    {"box", "borders", BoxReward},
    {"emoticon", "emoticons",
     [](const Request& request, const std::string& id) {
       return RewardModel{.Type = RewardType::Emoticon, .Quantity = 1, .Emoticon = Emoticon(request, id)};
     }},
    {"keepsake", "badges",
     [](const Request& request, const std::string& id) {
       return RewardModel{
           .Type = RewardType::Keepsake, .Quantity = 1, .Cover = Painted(request, id), .Keepsake = KeepsakeModel{id}};
     }},
    {"effect", "effects",
     [](const Request& request, const std::string& id) {
       return RewardModel{.Type = RewardType::EntryEffect, .Quantity = 1, .EntryEffect = EntryEffect(request, id)};
     }},
};

std::pair<std::string, std::string> Split(const std::string& words) {
  const size_t gap = words.find(' ');
  return {words.substr(0, gap), words.substr(gap + 1)};
}

const Kind* KindOf(const std::string& words) {
  const auto [name, id] = Split(words);
  const Kind* kind = std::ranges::find_if(kKinds, [&](const Kind& entry) { return name == entry.name; });
  if (kind == std::end(kKinds)) return nullptr;
  const std::string path = platform::PackageDirectory() + "/assets/bundles/" + kind->folder + "/" + id;
  return platform::DirectoryExists(path) || platform::FileExists(path + ".txt") ? kind : nullptr;
}

}  // namespace

RewardModel Prize(const Request& request, const std::string& words) {
  const auto [name, id] = Split(words);
  if (name == "ticket" && !TicketsDraw(request)) return RewardModel::CreateDiamond(kInstead * std::stoi(id));
  for (const Number& number : kNumbers)
    if (name == number.word) return *RewardModel::CreateByQuantity(number.type, std::stoi(id));
  const Kind* kind = KindOf(words);
  return kind ? kind->make(request, id) : RewardModel::CreateDiamond(kInstead);
}

RewardModel PrizeFor(const Request& request, const std::string& words, bool received) {
  std::string thing = words;
  std::ranges::replace(thing, ' ', '/');
  const bool rises = words.starts_with("role ") && NextLevel(request, words.substr(5)) > 0;
  return Owns(request, thing) && !rises && !received ? RewardModel::CreateDiamond(kInstead) : Prize(request, words);
}

bool IsNumber(const std::string& words) {
  return std::ranges::find(kNumbers, Split(words).first, &Number::word) != std::end(kNumbers);
}

bool Drawn(const std::string& words) { return KindOf(words) != nullptr; }

EmoticonInfoModel Emoticon(const Request& request, const std::string& id) {
  const RemoteLocationModel bundle = BundleOf(request, "emoticons/" + id);
  return {.EID = id, .Cover = Painted(request, id), .Asset = {bundle, bundle}};
}

EntryEffectModel EntryEffect(const Request& request, const std::string& id) {
  return {.EFID = id,
          .Title = TitleOf(id),
          .Rarity = RarityV2Type::Super,
          .Cover = Painted(request, id),
          .Animation = BundleOf(request, "effects/" + id)};
}

}  // namespace game::devserver
