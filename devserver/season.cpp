// The seasons of the versus mode: four weeks each, counted since 1970. The setting "season" shows another one.

#include "devserver/season.h"

#include "devserver/control.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"

namespace game::devserver {
namespace {

constexpr int64_t kLength = 28 * kDay;
constexpr int kSongsAlone = 3;  // before ranked matches open

struct Theme {
  const char *title, *question, *rule;
  VSSeasonModel::ThemeType type;
  const char* joins;  // who sings with the player that climbs high enough
};
constexpr Theme kThemes[] = {
    {"Street and Sea", "Who owns the last lamp on the quay?", "Win a phase and the Canary Choir sings for you.",
     VSSeasonModel::ThemeType::NpcSingSeason, "role stilt_walker"},
    {"Ink and Chalk", "The city is drawn anew each night.", "Lose a phase and you are painted over.",
     VSSeasonModel::ThemeType::CorrosionSeason, "role bellows_eel"},
    {"The Last Tram", "One tram, everybody wants home.", "Every good hit is a step.",
     VSSeasonModel::ThemeType::RunSeason, "role wheel_racer"}};

struct Reward {
  Ranks rank;
  const char* prize;
};
constexpr Reward kRewards[] = {{Ranks::Silver, "diamond 50"},   {Ranks::Gold, "diamond 80"},
                               {Ranks::Platinum, nullptr},      {Ranks::Diamond, "diamond 150"},
                               {Ranks::Crown, "ticket 3"},      {Ranks::Master, "diamond 300"}};

const Route season("GET", "/korvandel/battle/season", [](const Request& request) {
  const int64_t now = request.Now() / kLength, number = std::max<int64_t>(Setting(request, "season").Int(now), 1);
  const Theme& theme = kThemes[static_cast<size_t>(number - 1) % std::size(kThemes)];
  VSSeasonModel model{.SeasonID = static_cast<int>(number),
                      .Title = theme.title,
                      .Description = theme.question,
                      .DescriptionDetail = theme.rule,
                      .Theme = theme.type,
                      .StartTs = now * kLength,
                      .EndTs = (now + 1) * kLength};
  model.Record = VSRecordModel{.RankInfo = RankOf(request), .MaxRankInfo = RankOf(request)};
  model.OpenCondition = VSSeasonOpenCondition{std::min(request.Mine<Scores>().plays, kSongsAlone), kSongsAlone};
  for (const Reward& reward : kRewards)
    model.RankRewards.push_back({.RankInfo = {.Rank = static_cast<int>(reward.rank)},
                                 .Rewards = {Prize(request, reward.prize ? reward.prize : theme.joins)}});
  return Ok(platform::WriteJson(model));
});

}  // namespace

// Nobody has climbed yet: ranked matches come later.
VSRankModel RankOf(const Request&) { return {.Rank = static_cast<int>(Ranks::Bronze), .Level = 3}; }

}  // namespace game::devserver
