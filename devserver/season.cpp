// The seasons of the versus mode: four weeks each, the first one begins with this server. The setting "season" shows
// another one.

#include "devserver/season.h"

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/control.h"
#include "devserver/factions.h"
#include "devserver/ladder.h"
#include "devserver/mailbox.h"
#include "devserver/once.h"
#include "devserver/periods.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"

namespace game::devserver {
namespace {

constexpr int kLength = 28;     // days
constexpr int kSongsAlone = 3;  // before ranked matches open; the setting "songs_alone" asks for another number
constexpr int kMatchesForAGift = 2;
constexpr int kHearts = 3;  // lost matches until a rank is lost
constexpr int kFullBar = 100, kPointsOfAWin = 20;
constexpr int64_t kBoosterLasts = kHour;

// What is different in this season, where the sides alone don't tell.
constexpr const char* kGrowing =
    "Big is loud, Small is fast. Every win counts for the side you sing on. Hit many notes in a row and you become a "
    "giant. One miss, and you are yourself again. Some parts of a song are won by themselves: whoever loses one is "
    "small and pale until he has hit as many notes once more. So breathe in before such a part begins, and don't "
    "laugh at the small ones. They may be the next to grow.";

struct Theme {
  const char *title, *question;
  VSSeasonModel::ThemeType type;
  const char *joins, *border, *last_border;  // who sings with those who climb high enough, and what frames their names
  const char* details = nullptr;             // none: what the sides want
};
constexpr Theme kThemes[] = {
    {"Street and Sea", "Who owns the last lamp on the quay?", VSSeasonModel::ThemeType::NpcSingSeason,
     "role stilt_walker", "box street_lamp", "box sea_lamp"},
    {"Ink and Chalk", "The city is drawn anew each night.", VSSeasonModel::ThemeType::CorrosionSeason,
     "role bellows_eel", "box wave", "box velvet"},
    {"The Last Tram", "One tram, everybody wants home.", VSSeasonModel::ThemeType::RunSeason, "role wheel_racer",
     "box tram_ticket", "box brass_pipe"},
    {"Salt and Sugar", "One stove, the whole night market waits.", VSSeasonModel::ThemeType::AttackDefenseSeason,
     "role pepper_aunt", "box rope", "box lamp_string"},
    {"Big and Small", "The tide left a seed that makes voices grow.", VSSeasonModel::ThemeType::HugeSeason,
     "role half_tailor", "box piano_keys", "box ice", kGrowing},
    {"Confetti and Brooms", "After the feast somebody has to sweep.", VSSeasonModel::ThemeType::ViolentSeason,
     "role broom_major", "box street_lamp", "box velvet"}};

struct Reward {
  Ranks rank;
  const char *entered, *left_behind;  // for its lowest and its highest level
};
constexpr Reward kRewards[] = {{Ranks::Bronze, "diamond 20", "diamond 20"},
                               {Ranks::Silver, "emoticon proud", "shield 1"},
                               {Ranks::Gold, nullptr, "booster 1"},     // the border
                               {Ranks::Platinum, nullptr, "ticket 1"},  // the singer
                               {Ranks::Diamond, "decor bright_idea", "shield 2"},
                               {Ranks::Crown, "effect trapdoor", "ticket 2"},
                               {Ranks::Master, nullptr, nullptr},  // the second border
                               {Ranks::Legend, "diamond 300", nullptr},
                               {Ranks::Vantarch, "diamond 500", nullptr}};

// At the season's end, by the best rank in it.
constexpr const char* kLastRewards[] = {"diamond 20",  "diamond 40",  "diamond 60",  "diamond 100", "diamond 150",
                                        "diamond 200", "diamond 300", "diamond 400", "diamond 600"};

struct Calendar {
  static constexpr const char* kKept = "calendar";
  int64_t first_day = 0;  // of the first season, since 1970
  void Json(JsonFields& f) { f("first_day", first_day); }
};

// What the player has done in the running season.
struct Standing {
  int season = 0;  // its number; 0: this is new
  VSRankModel rank = Bottom(kTiers[0]), best = rank;
  int from = -1;  // the height at which he began; -1: below all rewards
  int wins = 0, fails = 0;
  VSRankDiffModel last;
  std::map<std::string, bool> claimed;  // by "300/4"
  int64_t boosted_until = 0;
  std::optional<VSPrevSeason> before;
  bool paid = false;  // for the season's end
  bool Played() const { return wins + fails > 0; }
  void Json(JsonFields& f) {
    f("season", season)("rank", rank)("best", best)("from", from)("wins", wins)("fails", fails);
    f("last", last)("claimed", claimed)("boosted_until", boosted_until)("before", before)("paid", paid);
  }
};
struct Standings : Periods<Standing> {
  static constexpr const char* kKept = "standing";
};

std::vector<std::function<void(const Request&, Json&)>>& Parts() {
  static std::vector<std::function<void(const Request&, Json&)>> parts;
  return parts;
}

// What only old seasons had, by the setting "mechanic".
constexpr std::pair<const char*, int> kOldSeasons[] = {{"giants", 5}, {"visitor", 6}, {"ink", 7},      {"fate", 9},
                                                       {"kills", 10}, {"growth", 11}, {"shields", 12}, {"presents", 13},
                                                       {"storm", 15}, {"coins", 16},  {"boxes", 18}};

const Theme& ThemeOf(int season) { return OfSeason(kThemes, season); }
int IdOf(int season) { return kFirstSeason + season - 1; }

std::string KeyOf(const VSRankModel& level) { return std::to_string(level.Rank) + "/" + std::to_string(level.Level); }

using Status = VSRankRewardModel::RewardStatus;
Status StatusOf(const Standing& mine, const VSRankModel& level) {
  VSRankModel entered = level;
  entered.Star = 0;
  if (mine.claimed.contains(KeyOf(level)) || Height(entered) <= mine.from) return Status::Received;
  return mine.Played() && !entered.IsAbove(mine.best) ? Status::Unreceived : Status::Uncompleted;
}

// What a level pays; null when it pays nothing.
const char* PrizeOf(int season, const VSRankModel& level) {
  const Tier& tier = TierOf(level);
  const Theme& theme = ThemeOf(season);
  const Reward& reward = *std::ranges::find(kRewards, tier.rank, &Reward::rank);
  if (level.Level < tier.levels) return level.Level == 1 ? reward.left_behind : nullptr;
  if (tier.rank == Ranks::Gold) return theme.border;
  if (tier.rank == Ranks::Platinum) return theme.joins;
  return tier.rank == Ranks::Master ? theme.last_border : reward.entered;
}

// Every level of the ladder, from below, with the stars that it holds.
std::vector<VSRankModel> Levels() {
  std::vector<VSRankModel> levels;
  for (const Tier& tier : kTiers)
    for (int level = tier.levels; level >= std::min(tier.levels, 1); --level)
      levels.push_back({.Rank = static_cast<int>(tier.rank), .Level = level, .Star = tier.stars});
  return levels;
}

// The season's last mail: for the rank reached, and what the player didn't claim.
void HandOut(const Request& request, const Standing& last) {
  std::vector<std::string> prizes{kLastRewards[&TierOf(last.best) - kTiers]};
  for (const VSRankModel& level : Levels())
    if (const char* prize = PrizeOf(last.season, level); prize && StatusOf(last, level) == Status::Unreceived)
      prizes.push_back(prize);
  SendMail(request, MailLook::Season, prizes);
}

// The setting "stars" puts the player at this height of the ladder, once.
void Place(const Request& request, Standing& mine) {
  struct Placed {
    int64_t stars = -1;
  };
  const int64_t stars = Setting(request, "stars").Int(-1);
  if (std::exchange(request.Mine<Placed>().stars, stars) == stars || stars < 0) return;
  mine.rank = mine.best = AtHeight(static_cast<int>(stars));
}

// Who comes into a new season begins it a tier lower, and each season that he missed takes him down another one. Nobody
// begins so high that he couldn't win the season's singer.
Standing Begun(const Request& request, int season, Standing* last) {
  Standing mine{.season = season};
  if (!last) return mine;
  const auto lower = &TierOf(last->rank) - kTiers - std::max(season - last->season, 1);
  mine.rank = mine.best = Bottom(kTiers[std::clamp<int64_t>(lower, 0, 1)]);
  mine.before = last->before;
  if (Height(mine.rank) > 0) mine.from = Height(mine.rank);
  if (!last->Played()) return mine;
  mine.before = VSPrevSeason{IdOf(last->season), ThemeOf(last->season).title, last->rank};
  if (!std::exchange(last->paid, true)) HandOut(request, *last);
  return mine;
}

Standing& StandingOf(const Request& request) {
  Standings& all = request.Mine<Standings>();
  const int now = SeasonOf(request).number;
  if (!all.Has(now)) {
    const auto* before = all.Before(now);
    Standing* last = before ? &all.Of(before->number) : nullptr;
    const Standing begun = Begun(request, now, last);
    all.Of(now) = begun;
  }
  Standing& mine = all.Of(now);
  Place(request, mine);
  return mine;
}

std::vector<VSRankRewardModel> RewardsOf(const Request& request) {
  const Standing& mine = StandingOf(request);
  std::vector<VSRankRewardModel> rewards;
  for (const VSRankModel& level : Levels()) {
    VSRankRewardModel& reward = rewards.emplace_back(VSRankRewardModel{.RankInfo = level});
    const char* prize = PrizeOf(mine.season, level);
    if (!prize) continue;
    reward.Status = StatusOf(mine, level);
    reward.Rewards = {PrizeFor(request, prize, reward.Status == Status::Received)};
    reward.Highlight = prize == ThemeOf(mine.season).joins;
  }
  return rewards;
}

std::optional<Rewards> ClaimRank(const Request& request) {
  Standing& mine = StandingOf(request);
  for (const VSRankModel& level : Levels()) {
    if (request.body["rank"] != Json(level.Rank) || request.body["level"] != Json(level.Level)) continue;
    const char* prize = PrizeOf(mine.season, level);
    if (!prize || StatusOf(mine, level) != Status::Unreceived) return std::nullopt;
    mine.claimed[KeyOf(level)] = true;
    return Rewards{PrizeFor(request, prize)};
  }
  return std::nullopt;
}

const SeasonClaim ranks{ClaimType::Rank, ClaimRank};
const Order claim("/korvandel/battle/reward", [](const Request& request) {
  const auto type = ClaimType(request.body["type"].Int());
  const bool lasts = type == ClaimType::Arena || type == ClaimType::BossFight;  // the prize outlives its season
  if (!lasts && request.body["season_id"].Int() != SeasonOf(request).id) return Refuse(29, "This season is over.");
  const SeasonClaim* claim = SeasonClaim::Find(type);
  const std::optional<Rewards> rewards = claim ? claim->take(request) : std::nullopt;
  if (!rewards) return Refuse(29, "There is nothing to claim.");
  return Ok(Json::Object{{"rewards", Give(request, *rewards)}});
});

void AddPoints(Standing& mine, int points) {
  mine.last.BonusPoint += points;
  mine.rank.BonusPoint += points;
  for (; mine.rank.BonusPoint >= kFullBar; mine.rank.BonusPoint -= kFullBar) Rise(mine.rank);
  if (mine.rank.IsAbove(mine.best)) mine.best = mine.rank;
}

void Win(Standing& mine, bool boosted) {
  ++mine.wins;
  if (mine.rank.CurrentHeart) Rise(mine.rank);  // the star that was at stake comes back
  mine.rank.CurrentHeart = mine.rank.MaxHeart = {};
  Rise(mine.rank);
  mine.last.Star = 1;
  mine.last.IsBoosted = boosted;
  AddPoints(mine, boosted ? 2 * kPointsOfAWin : kPointsOfAWin);
}

Json BoosterOf(const Request& request) {
  Json booster = Json::Object{{"count", request.Mine<Belongings>().counts["star_booster"]}};
  if (const int64_t until = StandingOf(request).boosted_until; until > 0) booster.Set("end_ts", until);
  return booster;
}

// While a star booster works, wins bring twice the bonus points. It can begin with the match that was just won.
const Order boost("/korvandel/battle/item/operation", [](const Request& request) {
  Standing& mine = StandingOf(request);
  int& count = request.Mine<Belongings>().counts["star_booster"];
  const std::string match = request.body["match_id"].String();
  if (request.body["item_type"].Int() != static_cast<int>(RewardType::StarBooster)) return Refuse(50, "No such item.");
  if (count < 1) return Refuse(49, "There is no star booster left.");
  if (request.Now() < mine.boosted_until) return Refuse(51, "A star booster is working already.");
  if (!match.empty() && (match != mine.last.LastMatchID || mine.last.Star < 1 || mine.last.IsBoosted))
    return Refuse(29, "This match can't be boosted.");
  --count;
  mine.boosted_until = request.Now() + kBoosterLasts;
  Json reply = Json::Object{{"star_boost", BoosterOf(request)}};
  if (!match.empty()) {
    AddPoints(mine, kPointsOfAWin);
    mine.last.IsBoosted = true;
    reply.Set("rank_diff", platform::WriteJson(VSRankDiffModel{match, 0, kPointsOfAWin, true}));
  }
  return Ok(reply);
});

// A shield takes the loss. Without one, who would fall out of his rank loses a heart, until there is none left.
void Lose(Standing& mine, int& shields) {
  ++mine.fails;
  VSRankModel lower = mine.rank;
  if (!Fall(lower)) return;
  if (shields > 0) return void(--shields);
  if (LeavesTier(mine.rank)) {
    const int hearts = mine.rank.CurrentHeart.value_or(kHearts) - 1;
    mine.rank.CurrentHeart = hearts;
    mine.rank.MaxHeart = kHearts;
    if (hearts > 0) return;
    lower.CurrentHeart = lower.MaxHeart = {};
  }
  mine.rank = lower;
  mine.last.Star = -1;
}

const Route season("GET", "/korvandel/battle/season", [](const Request& request) {
  const Standing& mine = StandingOf(request);
  const SeasonTime time = SeasonOf(request);
  const Theme& theme = ThemeOf(time.number);
  VSSeasonModel model{.SeasonID = time.id,
                      .Title = theme.title,
                      .Theme = time.theme,
                      .StartTs = time.start,
                      .EndTs = time.end,
                      .RankRewards = RewardsOf(request)};
  if (request.Query("need_description") == "1") {
    model.Description = theme.question;
    model.DescriptionDetail = theme.details ? theme.details : SidesOf(time.number).about;
  }
  model.Record = VSRecordModel{.RankInfo = mine.rank, .MaxRankInfo = mine.best, .Wins = mine.wins, .Fails = mine.fails};
  const auto alone = static_cast<int>(Setting(request, "songs_alone").Int(kSongsAlone));
  model.OpenCondition = VSSeasonOpenCondition{std::min(request.Mine<Scores>().plays, alone), alone};
  model.PrevSeason = mine.before;
  if (!mine.last.LastMatchID.empty()) model.RankDiff = mine.last;
  model.LastMatch = mine.last.LastMatchID;
  model.StarShield = request.Mine<Belongings>().counts["star_shield"];
  Json reply = platform::WriteJson(model);
  reply.Set("private_room", true).Set("star_boost", BoosterOf(request));
  for (const auto& add : Parts()) add(request, reply);
  return Ok(reply);
});

}  // namespace

static auto& MatchParts() {
  static std::vector<std::function<void(const Request&, const MatchPart::About&, Json&)>> parts;
  return parts;
}
MatchPart::MatchPart(std::function<void(const Request&, const About&, Json&)> add) {
  MatchParts().push_back(std::move(add));
}
Json MatchPart::AddAll(const Request& request, const About& about, Json match) {
  for (const auto& add : MatchParts()) add(request, about, match);
  return match;
}

SeasonPart::SeasonPart(std::function<void(const Request&, Json&)> add) { Parts().push_back(std::move(add)); }

SeasonTime SeasonOf(const Request& request) {
  int64_t& first = request.Common<Calendar>().first_day;
  if (first == 0) first = SpanOf(request).number;
  const int64_t since = SpanOf(request).number - first;  // below 0: the clock was ahead when the first one began
  const int64_t now = (since < 0 ? since - kLength + 1 : since) / kLength;
  const auto number = static_cast<int>(std::max<int64_t>(Setting(request, "season").Int(now + 1), 1));
  const auto old =
      std::ranges::find(kOldSeasons, Setting(request, "mechanic").String(), [](auto& of) { return of.first; });
  const int usual = old == std::end(kOldSeasons) ? IdOf(number) : old->second;
  const auto id = static_cast<int>(Setting(request, "season_id").Int(usual));
  const int64_t theme = Setting(request, "season_theme").Int(static_cast<int>(ThemeOf(number).type));
  const auto type = static_cast<VSSeasonModel::ThemeType>(
      id < kFirstSeason ? 0 : std::clamp<int64_t>(theme, 0, std::size(kSeasons) - 1));
  return {number, id, StartOfDay(first + now * kLength), StartOfDay(first + (now + 1) * kLength), type};
}

VSRankModel RankOf(const Request& who) { return StandingOf(who).rank; }
int HeightOf(const Request& who) { return Height(RankOf(who)); }
double SkillAt(int height) { return std::clamp(0.3 + 0.006 * height, 0.0, 0.95); }

void Settle(const Request& request, const std::string& match, Verdict verdict) {
  Standing& mine = StandingOf(request);
  if (mine.last.LastMatchID == match) return;
  if (mine.wins + mine.fails == kMatchesForAGift && !mine.before)  // to try them
    SendMail(request, MailLook::Plain, {"shield 1", "booster 1"});
  mine.last = {.LastMatchID = match};
  if (verdict == Verdict::Won) Win(mine, request.Now() < mine.boosted_until);
  if (verdict == Verdict::Lost) Lose(mine, request.Mine<Belongings>().counts["star_shield"]);
  mine.rank.UpdateTs = request.Now();
  mine.rank.RankNum = {};
  if (mine.rank.GetRank() >= Ranks::Legend) mine.rank.RankNum = std::max(1, 200 / std::max(mine.rank.Star - 24, 1));
}

}  // namespace game::devserver
