#include "app/theme.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

#include "app/play_song.h"
#include "devserver/coins.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "songs/cipher.h"

namespace game {
namespace {

constexpr int kFirstID = 20;             // of the present seasons
constexpr int kCoins = 16, kGlides = 8;  // old seasons in which coins fall; in the second one singers glide
constexpr int kBegins[] = {2, 16};       // the first bars of both phases
constexpr int kBars = 8, kBeats = 4;     // of a phase, of a bar

struct Theme {
  std::string season;
  const char *bar = nullptr, *guest = nullptr, *strike = nullptr;  // bundles; none: the default one, nobody
  enum { Guest = 1, Growth, Strike } ends = Strike;
};
const Theme kThemes[] = {  // by VSSeasonModel::ThemeType
    {"street_and_sea", nullptr, "canary_choir"},
    {"ink_and_chalk"},
    {"the_last_tram"},
    {"salt_and_sugar"},
    {"big_and_small"},
    {"confetti_and_brooms"}};

Json Location(const std::string& folder) { return WriteJson(Publish(folder)); }
Json GuestOf(const char* name) {
  return Json::Object{{"npc_id", name}, {"animation", Location("npcs/" + std::string(name))}};
}

Json PhaseFrom(double start, double end, int type, const Theme& theme) {
  Json outcome = Json::Object{{"display_type", 3}, {"action_type", int(theme.ends)}};
  if (theme.guest) outcome.Set("npcs", Json::Array{GuestOf(theme.guest)});
  if (theme.strike) outcome.Set("win_animation", Location("strikes/" + std::string(theme.strike)));
  Json phase = Json::Object{{"phase", Json::Object{{"type", type}, {"start", int64_t(start)}, {"end", int64_t(end)}}},
                            {"resolution_strategy", 0},
                            {"resolutions", Json::Array{outcome}}};
  if (theme.guest) phase.Set("npcs", Json::Array{GuestOf(theme.guest)});
  if (theme.bar) phase.Set("pk_bar", Location("phases/" + std::string(theme.bar)));
  return phase;
}

// Of two and of six the player gets a round after the song; with more all strike the boss, then he does alone.
Task<Json> Answer(std::shared_ptr<Match> match) {
  Json all = Json::Array{}, me = Json::Array{match->Self().id};
  for (const Fighter& fighter : match->fighters)
    if (!fighter.id.empty()) all.Add(fighter.id);
  const bool many = match->mode == PlayMode::WorldBoss;
  Json rounds = Json::Array{};
  if (many) rounds.Add(Json::Object{{"fever_id", "strikes"}, {"player_ids", all}});
  rounds.Add(Json::Object{{"fever_id", many ? "strikes" : "coins"}, {"player_ids", me}});
  co_return Json::Object{{"fever_hit", 1}, {"fever_hits", rounds}, {"condition_meet", Json::Array{1}}};
}

void AddCoins(Match& match) {
  const auto write = [](const std::string& name, const std::string& chart) {
    const std::string file = TemporaryDirectory() + "/" + name;
    WriteFile(file, Encipher(name, chart));
    return RemoteLocationModel{.URLStr = "file://" + file, .MD5 = Md5OfFile(file)};
  };
  match.stage.GameConfig->RaceCoinModel = devserver::RaceCoin(match.stage.Sid, write("coins", devserver::CoinChart()),
                                                              write("strikes", devserver::StrikeChart()));
  auto season = *match.season;
  season.Told.Set("activity", Json::Object{{"activity_id", "lanterns"}});
  match.season = std::make_shared<VSSeasonModel>(season);
  match.detail.Set("win_conditions", Json::Array{Json::Object{{"type", 1}}});
  if (match.fighters.size() > 2) match.mode = match.fighters.size() > 6 ? PlayMode::WorldBoss : PlayMode::TeamVS;
  for (Fighter& fighter : match.fighters) {
    if (!fighter.record) continue;
    auto record = *fighter.record;
    const Json sung_rounds = devserver::CoinRecords();
    for (const auto& [round, sung] : sung_rounds.Members())
      record.bonus[round] = std::make_shared<const HitRecord>(FromJson<HitRecord>(sung));
    fighter.record = std::make_shared<const HitRecord>(std::move(record));
  }
  match.report = [](Json) { return Answer(Match::Current); };
}

}  // namespace

void AddTheme(Match& match, const std::string& season) {
  const auto named = std::ranges::find(kThemes, season, &Theme::season);
  const auto number = named == std::end(kThemes) ? std::strtoul(season.c_str(), nullptr, 10) : size_t(named - kThemes);
  if (named == std::end(kThemes) && season.find_first_not_of("0123456789") != std::string::npos)
    throw std::runtime_error("no season '" + season + "'");
  const bool old = number >= std::size(kThemes);
  match.season = std::make_shared<VSSeasonModel>(VSSeasonModel{.SeasonID = int(old ? number : kFirstID + number),
                                                               .Theme = VSSeasonModel::ThemeType(old ? 0 : number)});
  if (number == kCoins || number == kGlides) AddCoins(match);
  if (old) return;
  const double bar = kBeats * 60'000 / match.assets->chart.Bpm;
  Json phases = Json::Array{};
  for (const int begins : kBegins)
    phases.Add(PhaseFrom(begins * bar, (begins + kBars) * bar, begins == kBegins[0] ? 1 : 2, kThemes[number]));
  match.detail.Set("pk_phases_v2", phases);
}

}  // namespace game
