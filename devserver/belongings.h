#pragma once
// What players own, pay and win. Content comes from the game's files; here are only its ids.

#include "devserver/server.h"
#include "models/lottery.h"
#include "models/reward.h"

namespace game::devserver {

struct Belongings {
  static constexpr const char* kKept = "belongings";
  std::map<std::string, int64_t> since{// ms since 1970, by "role/rain_fox", "song/neon_tide"
                                       {"role/rain_fox", 0},  {"role/moon_keeper", 0}, {"role/night_moth", 0},
                                       {"decor/neon_cat", 0}, {"box/rope", 0},         {"emoticon/hello", 0},
                                       {"emoticon/yes", 0},   {"emoticon/bye", 0},     {"emoticon/party", 0}};
  std::map<std::string, int> counts{{"diamond", 300}, {"ticket", 1}};  // also "ex/rain_fox": its highest EX level
  void Json(JsonFields& f) { f("since", since).Vital("counts", counts); }
};

struct Number {
  RewardType type;
  const char *word, *count;  // as tables of prizes say it, see prizes.h; its name among the counts
};
constexpr Number kNumbers[] = {{RewardType::Diamond, "diamond", "diamond"},
                               {RewardType::BFDrawTicket, "ticket", "ticket"},
                               {RewardType::StarShield, "shield", "star_shield"},
                               {RewardType::StarBooster, "booster", "star_booster"},
                               {RewardType::ActivePoint, "season_point", "season_point"},
                               {RewardType::EventActivePoint, "wick", "event_point"},
                               {RewardType::DailyActivePoint, "daily_point", "daily_point"},
                               {RewardType::WeeklyActivePoint, "weekly_point", "weekly_point"},
                               {RewardType::Relic, "relic", "relic"},
                               {RewardType::Divinity, "divinity", "divinity"}};

bool Owns(const Request& request, const std::string& thing);
void Own(const Request& request, const std::string& thing);

bool Pay(const Request& request, PType type, int price);    // false: too few, nothing taken
Reply TooPoor();                                            // what follows: a refusal with the code for it
Json Give(const Request& request, const Rewards& rewards);  // the list as replies have it

}  // namespace game::devserver
