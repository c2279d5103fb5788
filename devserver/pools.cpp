// Pools of prizes, drawn for diamonds or tickets. Chances are those that the pool shows: the list that is sent is the one
// that is drawn from. What the player has can't come again, and its chance goes to the rest.

#include "devserver/pools.h"

#include <algorithm>
#include <random>

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/control.h"
#include "devserver/once.h"
#include "devserver/prizes.h"
#include "devserver/roles.h"
#include "devserver/shop.h"
#include "devserver/strict.h"

namespace game::devserver {
namespace {

using Type = LotteryModelV2::LotteryType;

struct Entry {
  const char* prize;  // see prizes.h
  int weight;
  bool rare = false;                 // such a one comes after a certain number of draws at the latest
  const char* friend_too = nullptr;  // comes along, unless the player has him
};
struct Pool {
  const char *id, *zone, *title, *desc, *picture;
  Type type;
  LotteryModelV2::PopUpType popup;
  int one, ten;                              // diamonds
  int guarantee;                             // so many draws bring a rare one; 0: not promised
  int64_t length;                            // ms, until it begins anew; 0: always there
  std::vector<Entry> prizes;                 // diamonds last
  LotteryModelV2::ColorsConfig colors = {};  // of its panel
  std::vector<Entry> others = {};            // what it has in place of them every second time
};
// What the first songs bring is in none of them, see results.cpp: it would be paid for, and come anyway.
const Pool kPools[] = {
    {"new_voices",
     "lottery_zone_v2",
     "New Voices",
     "Somebody new sings with you",
     "sunday_hedge",
     Type::Customize,
     LotteryModelV2::PopUpType::SBF,
     80,
     720,
     20,
     0,
     {{"role sunday_hedge", 1, true},
      {"role anchor_harpist", 1, true},
      {"role wind_up_frog", 1, true},
      {"role rain_fox", 3, true},
      {"emoticon wow", 8},
      {"emoticon fond", 8},
      {"emoticon beaten", 8},
      {"diamond 60", 6},
      {"diamond 20", 55}}},
    {"attic",
     "lottery_zone_v2",
     "The Attic",
     "Things that tap the beat",
     "street_organ",
     Type::Customize,
     LotteryModelV2::PopUpType::None,
     60,
     540,
     10,
     0,
     {{"decor spare_moon", 5, true},
      {"decor street_organ", 5, true},
      {"decor singing_mailbox", 5, true},
      {"decor rain_for_one", 5, true},
      {"decor paper_gull", 5, true},
      {"decor tin_walker", 5, true},
      {"decor tiny_crowd", 5, true},
      {"box wave", 5, true},
      {"box piano_keys", 5, true},
      {"diamond 30", 10},
      {"diamond 10", 45}},
     {"#6B4330", "#FFB46A", "#FFF1D6"}},
    {"frost_fair",
     "themed_lottery_zone",
     "Frost Fair",
     "Two weeks on the ice canal",
     "BOSS_gelo",
     Type::ThemedLottery,
     LotteryModelV2::PopUpType::ThemedLottery,
     50,
     450,
     15,
     14 * kDay,
     {{"role snail_porter", 4, true},
      {"box ice", 6, true},
      {"decor wet_umbrella", 8, true},
      {"effect high_tide", 6, true},
      {"emoticon shy", 10},
      {"emoticon sleepy", 10},
      {"diamond 80", 6},
      {"diamond 25", 50}},
     {"", "#9BE8FF", "#D8F6FF"},
     {{"role wind_up_frog", 4, true},
      {"box brass_pipe", 6, true},
      {"decor soup_pot", 8, true},
      {"effect unfolded", 6, true},
      {"emoticon thinking", 10},
      {"emoticon no", 10},
      {"diamond 80", 6},
      {"diamond 25", 50}}},
    {"encore",
     "vs_legacy_zone",
     "Encore",
     "Who sang here before",
     "seesaw_twins",
     Type::VSLegacy,
     LotteryModelV2::PopUpType::VSLegacy,
     100,
     900,
     0,
     28 * kDay,
     {{"role snail_porter", 3, true},
      {"role sunday_hedge", 3, true},
      {"role seesaw_twins", 3, true},
      {"diamond 30", 70}},
     {"", "#FF6FA8"},
     {{"role rain_fox", 3, true},
      {"role anchor_harpist", 3, true},
      {"role wind_up_frog", 3, true},
      {"diamond 30", 70}}},
    {"gala",
     "vs_legacy_premium_zone",
     "The Gala",
     "One free draw a day",
     "anchor_harpist",
     Type::VSLegacyPremium,
     LotteryModelV2::PopUpType::VSLegacyPremium,
     80,
     720,
     0,
     7 * kDay,
     {{"role sunday_hedge", 6, true, "role wind_up_frog"},
      {"role anchor_harpist", 6, true},
      {"role snail_porter", 6, true},
      {"effect lights_on", 7, true},
      {"effect unfolded", 7, true},
      {"diamond 40", 68}},
     {"", "#FFB46A"},
     {{"role rain_fox", 6, true, "role seesaw_twins"},
      {"role anchor_harpist", 6, true},
      {"role wind_up_frog", 6, true},
      {"effect tram_stop", 7, true},
      {"effect gull_post", 7, true},
      {"diamond 40", 68}}},
};

struct Draws {
  static constexpr const char* kKept = "draws";
  std::map<std::string, int> since;                        // the last rare one, by pool
  std::map<std::string, std::map<std::string, int>> wins;  // by pool and prize
  std::map<std::string, int64_t> gratis;                   // the last one that cost nothing, by pool
  void Json(JsonFields& f) { f("since", since)("wins", wins)("gratis", gratis); }
};

int64_t& LastGratis(const Request& request, const Pool& pool) {
  int64_t& last = request.Mine<Draws>().gratis[pool.id];
  if (last > request.Now() + 2 * kDay) last = 0;  // by a clock that was wrong
  return last;
}

bool Rotates(const Pool& pool) { return pool.type == Type::VSLegacy || pool.type == Type::VSLegacyPremium; }
Pool Present(const Request& request, Pool pool) {
  if (!pool.others.empty() && request.Now() / pool.length % 2 == 1) std::swap(pool.prizes, pool.others);
  return pool;
}
bool IsNumber(const Entry& entry) { return std::string(entry.prize).starts_with("diamond"); }
bool CanCome(const Request& request, const Entry& entry) {
  const std::string prize = entry.prize;
  if (IsNumber(entry)) return true;
  return Drawn(prize) &&
         (!Has(request, prize) || (prize.starts_with("role ") && NextLevel(request, prize.substr(5)) > 0));
}
bool HasAll(const Request& request, const Pool& pool) {
  return std::ranges::none_of(pool.prizes,
                              [&](const Entry& entry) { return !IsNumber(entry) && CanCome(request, entry); });
}

RewardModel PrizeOf(const Request& request, const Entry& entry) {
  RewardModel prize = Prize(request, entry.prize);
  if (entry.friend_too && !Has(request, entry.friend_too))
    prize.BFChallengeReward = std::make_shared<RewardModel>(Prize(request, entry.friend_too));
  return prize;
}

// In percent, together 100. None for what can't come.
std::vector<int> Chances(const Request& request, const Pool& pool) {
  std::vector<int> chances;
  int weights = 0, given = 0;
  for (const Entry& entry : pool.prizes) weights += chances.emplace_back(CanCome(request, entry) ? entry.weight : 0);
  for (int& chance : chances) given += chance = chance * 100 / weights;
  chances.back() += 100 - given;  // the last one is always the diamonds
  return chances;
}

std::vector<ProbabilitiesModel> Prizes(const Request& request, const Pool& pool) {
  std::vector<ProbabilitiesModel> prizes;
  const std::vector<int> chances = Chances(request, pool);
  for (size_t i = 0; i < pool.prizes.size(); ++i) {
    const std::string name = pool.prizes[i].prize;
    if (!IsNumber(pool.prizes[i]) && !Drawn(name)) continue;
    ProbabilitiesModel prize{.Probability = chances[i], .Rewards = {PrizeOf(request, pool.prizes[i])}, .Pid = name};
    prize.Title = IsNumber(pool.prizes[i]) ? name.substr(8) + " diamonds" : TitleOf(name.substr(name.find(' ') + 1));
    prize.Pos = static_cast<int>(prizes.size());
    prizes.push_back(std::move(prize));
  }
  return prizes;
}

std::vector<ProgressModel> Progresses(const Request& request, const Pool& pool) {
  if (pool.guarantee == 0) return {};
  const bool over =
      std::ranges::none_of(pool.prizes, [&](const Entry& entry) { return entry.rare && CanCome(request, entry); });
  return {{.Icon = Painted(request, pool.picture),
           .Guarantee = pool.guarantee,
           .Progress = request.Mine<Draws>().since[pool.id],
           .Status = over}};
}

std::map<std::string, PidInfo> Wins(const Request& request, const Pool& pool) {
  std::map<std::string, PidInfo> wins;
  for (const Entry& entry : pool.prizes) {
    const int won = request.Mine<Draws>().wins[pool.id][entry.prize];
    wins[entry.prize] = IsNumber(entry) ? PidInfo{won, -1} : PidInfo{CanCome(request, entry) ? 0 : 1, 1};
  }
  return wins;
}

int64_t EndOf(const Request& request, const Pool& pool) { return (request.Now() / pool.length + 1) * pool.length; }

LotteryModelV2 Describe(const Request& request, const Pool& pool) {
  LotteryModelV2 model{.ID = pool.id,
                       .Type = pool.type,
                       .PopType = pool.popup,
                       .ColorConfig = pool.colors,
                       .CoverImage = Painted(request, pool.picture),
                       .Title = pool.title,
                       .Description = pool.desc,
                       .Progresses = Progresses(request, pool),
                       .Payments = {{1, PType::Diamond, pool.one}, {10, PType::Diamond, pool.ten}},
                       .AdInterval = Setting(request, "ads").Bool() ? kDay : -1,
                       .Probabilities = Prizes(request, pool),
                       .CanUseBFTicket = pool.type == Type::Customize};
  if (pool.type == Type::VSLegacyPremium)
    model.Payments.push_back({1, PType::VIPFree, 0, kDay, LastGratis(request, pool)});
  if (pool.length > 0) model.Expiration = EndOf(request, pool);
  for (const ProbabilitiesModel& prize : model.Probabilities)
    if (prize.Probability == 0 || HasAll(request, pool)) model.OwnedProbabilityIDs.push_back(prize.Pid);
  if (pool.type != Type::Customize) model.CoverPack = BundleOf(request, std::string("shop/") + pool.id);
  if (pool.type == Type::ThemedLottery) {
    model.OwnedProbabilityInfos = Wins(request, pool);
    model.ResourcePack = model.CoverPack;
  }
  if (Rotates(pool)) {
    model.Rotate =
        PoolRotateModel{.RotateID = std::to_string(request.Now() / pool.length), .Expiration = *model.Expiration};
    for (const ProbabilitiesModel& prize : model.Probabilities) {
      const RewardModel& reward = prize.Rewards.front();
      if (reward.Type == RewardType::Diamond) continue;
      const bool limited = reward.BFChallengeReward != nullptr;
      model.Rotate->AllRewards.push_back(
          {.RewardID = prize.Pid,
           .Tag = limited ? CategorizedRewardModel::TagType::Limited : CategorizedRewardModel::TagType::None,
           .Reward = reward,
           .Category = reward.Role ? LotteryRewardCategory::Season : LotteryRewardCategory::Activity});
      if (reward.Role) model.Rotate->DisplayRewards.push_back(prize.Pid);
      if (prize.Probability == 0) model.Rotate->Wins.push_back(prize.Pid);
    }
  }
  return model;
}

const Entry& DrawOne(const Request& request, const Pool& pool) {
  static std::mt19937 dice{std::random_device()()};
  int& since = request.Mine<Draws>().since[pool.id];
  std::vector<int> chances = Chances(request, pool);
  if (++since >= pool.guarantee && pool.guarantee > 0) {  // only rare ones, while there are any
    std::vector<int> rare = chances;
    for (size_t i = 0; i < rare.size(); ++i) rare[i] *= pool.prizes[i].rare;
    if (std::ranges::any_of(rare, [](int chance) { return chance > 0; })) chances = rare;
  }
  const Entry& drawn = pool.prizes[std::discrete_distribution<size_t>(chances.begin(), chances.end())(dice)];
  if (drawn.rare) since = 0;
  ++request.Mine<Draws>().wins[pool.id][drawn.prize];
  return drawn;
}

bool PayFor(const Request& request, const Pool& pool, int64_t draws, PType type) {
  if (type == PType::Diamond) return Pay(request, type, draws == 1 ? pool.one : pool.ten);
  if (type == PType::BFTicket) return pool.type == Type::Customize && Pay(request, type, static_cast<int>(draws));
  const bool offered =
      type == PType::VIPFree ? pool.type == Type::VSLegacyPremium : type == PType::AD && Setting(request, "ads").Bool();
  int64_t& last = LastGratis(request, pool);
  if (!offered || draws != 1 || request.Now() < last + kDay) return false;
  last = request.Now();
  return true;
}

const Order draw("/korvandel/shop/goods/lottery", [](const Request& request) {
  const auto named =
      std::ranges::find_if(kPools, [&](const Pool& entry) { return request.body["id"] == Json(entry.id); });
  const int64_t draws = request.body["guess"].Int();
  if (named == std::end(kPools) || (draws != 1 && draws != 10)) return Refuse(6, "There is no such pool.");
  const Pool pool = Present(request, *named);
  if (HasAll(request, pool)) return Refuse(29, "You have won all of it.");
  if (!PayFor(request, pool, draws, static_cast<PType>(request.body["ptype"].Int()))) return TooPoor();

  Json won = Json::Array{};
  bool shop_changed = false;
  for (int64_t i = 0; i < draws; ++i) {
    const Entry& entry = DrawOne(request, pool);
    const Json reward = Give(request, {PrizeOf(request, entry)})[size_t{0}];
    shop_changed = shop_changed || !IsNumber(entry);
    if (pool.type == Type::ThemedLottery) won.Add(Json::Object{{"pid", entry.prize}, {"reward", reward}});
    else if (Rotates(pool))
      won.Add(Json::Object{{"reward_id", entry.prize}, {"reward", reward}, {"finished", !CanCome(request, entry)}});
    else won.Add(reward);
  }
  Json reply = Json::Object{{"progresses", platform::WriteJson(Progresses(request, pool))},
                            {"probabilities", platform::WriteJson(Prizes(request, pool))},
                            {"need_refresh", shop_changed}};
  if (pool.type == Type::ThemedLottery)
    reply.Set("pid_rewards", won).Set("pid_wins", platform::WriteJson(Wins(request, pool)));
  else reply.Set(Rotates(pool) ? "rotate_rewards" : "rewards", won);
  return Ok(reply);
});

}  // namespace

bool TicketsDraw(const Request& request) {
  return std::ranges::any_of(kPools,
                             [&](const Pool& pool) { return pool.type == Type::Customize && !HasAll(request, pool); });
}

Json DescribePools(const Request& request) {
  const Json of_a_later_version = Json::Object{{"id", "later"}, {"type", 99}, {"title", "Later"}};
  Json zones =
      Json::Object{{"lottery_zone_v2", IsStrict(*request.server) ? Json::Array{of_a_later_version} : Json::Array{}},
                   {"themed_lottery_zone", Json::Array{}},
                   {"vs_legacy_zone", Json::Array{}},
                   {"vs_legacy_premium_zone", Json::Array{}}};
  for (const Pool& pool : kPools) {
    Json zone = zones[pool.zone];
    zone.Add(platform::WriteJson(Describe(request, Present(request, pool))));
    zones.Set(pool.zone, zone);
  }
  return zones;
}

}  // namespace game::devserver
