#include "app/theme.h"

#include <algorithm>
#include <cstdlib>
#include <stdexcept>

#include "app/play_song.h"
#include "devserver/coins.h"
#include "devserver/phases.h"
#include "devserver/season.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "songs/cipher.h"

namespace game {
namespace {
using devserver::kSeasons;

constexpr int kCoins = 16, kGlides = 8;  // old seasons in which coins fall; in the second one singers glide
constexpr int kRuled = 1;                // the theme in which the left side is far ahead

Json Bundle(const std::string& folder) { return WriteJson(Publish(folder)); }
Json Emoticon(const std::string& id) {
  const RemoteLocationModel bundle = Publish("emoticons/" + id);
  return WriteJson(EmoticonInfoModel{.EID = id, .Asset = {bundle, bundle}});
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
  co_return Json::Object{
      {"result", int(NotBeaten(*match))}, {"fever_hit", 1}, {"fever_hits", rounds}, {"condition_meet", Json::Array{1}}};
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
  match.detail.Set("world_boss", Json::Object{{"win_conditions", Json::Array{Json::Object{{"type", 1}}}}});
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

bool NotBeaten(const Match& match) {
  const PlayType own = match.fighters[match.self].side;
  return SideScore(match, own) >= SideScore(match, Opposite(own));
}

void AddTheme(Match& match, const std::string& season, const std::vector<devserver::Song::Phase>& phases) {
  const auto named = std::ranges::find(kSeasons, season);
  if (named == std::end(kSeasons) && season.find_first_not_of("0123456789") != std::string::npos)
    throw std::runtime_error("no season '" + season + "'");
  const int number = named == std::end(kSeasons) ? std::atoi(season.c_str()) : int(named - kSeasons);
  const bool old = number >= int(std::size(kSeasons));
  VSSeasonModel about{.SeasonID = old ? number : devserver::kFirstSeason + number,
                      .Theme = VSSeasonModel::ThemeType(old ? 0 : number)};
  if (number == kRuled) about.Told.Set("world_faction_rank", Json::Object{{"current_rank", -2}});
  match.season = std::make_shared<VSSeasonModel>(about);
  for (Fighter& fighter : match.fighters)
    fighter.faction = fighter.side == PlayType::Boss ? WorldFaction::Boss : WorldFaction::BF;
  if (number == kCoins || number == kGlides) AddCoins(match);
  devserver::AddSeason(match.detail, {about.SeasonID, number, match.fighters.size() > 2}, phases, Bundle, Emoticon);
}

}  // namespace game
