#include "devserver/phases.h"

#include "devserver/content.h"
#include "devserver/prizes.h"
#include "devserver/season.h"

namespace game::devserver {
namespace {

// What follows when a side has won a phase.
enum Action { Guest = 1, GuestGrows, Strike };
struct Outcome {
  int display;  // its number in the game
  Action action;
  const char *guest, *strike;  // in assets/bundles/npcs/ and strikes/
};
struct Rule {
  const char* sings;  // a guest who is there while the phase lasts
  Outcome boss, bf;   // who wins for which side of the season
};
// By VSSeasonModel::ThemeType.
constexpr Rule kRules[] = {{"canary_choir", {1, Guest, "canary_choir", nullptr}, {1, Guest, "canary_choir", nullptr}},
                           {nullptr, {2, Strike, nullptr, "chalk"}, {3, Guest, "spill", "ink"}},
                           {nullptr, {0, GuestGrows, "cup_crab", nullptr}, {0, GuestGrows, "cup_crab", nullptr}},
                           {nullptr, {0, Strike, nullptr, "sugar"}, {0, Strike, nullptr, "salt"}},
                           {nullptr, {4, Strike, nullptr, "coat"}, {4, Strike, nullptr, "coat"}},
                           {nullptr, {0, Strike, nullptr, "brooms"}, {0, Strike, nullptr, "confetti"}}};

// Teams have no companions: there a guest strikes.
Json Tell(Outcome outcome, int faction, bool teams, const Describe& bundle, const Describe& emoticon) {
  if (teams && outcome.action == GuestGrows) outcome.action = Guest;
  const std::vector<std::string> guests(outcome.guest ? 2 : 0,
                                        outcome.guest ? outcome.guest : "");  // one for each side
  return Json::Object{{"display_type", outcome.display},
                      {"action_type", static_cast<int>(outcome.action)},
                      {"npcs", GuestsOf(guests, bundle, emoticon)},
                      {"npc_level", outcome.action == GuestGrows ? Json(1) : Json()},
                      {"win_animation", outcome.strike ? bundle("strikes/" + std::string(outcome.strike)) : Json()},
                      {"world_faction", faction}};
}

const MatchPart phases([](const Request& request, const MatchPart::About& about, Json& match) {
  const Song* song = SongOf(about.sid);
  if (!song || about.room == "worldboss") return;
  const Describe bundle = [&](const std::string& folder) { return platform::WriteJson(BundleOf(request, folder)); };
  const Describe emoticon = [&](const std::string& id) { return platform::WriteJson(Emoticon(request, id)); };
  const SeasonTime season = SeasonOf(request);
  const SeasonKind kind{season.id, static_cast<int>(season.theme), about.room == "teamvs"};
  if (about.room == "bossfight" || about.room == "godslaying") Invite(match, {"canary_choir"}, bundle, emoticon);
  else AddSeason(match, kind, song->phases, bundle, emoticon);
});

}  // namespace

Json GuestsOf(const std::vector<std::string>& names, const Describe& bundle, const Describe& emoticon) {
  Json guests = Json::Array{};
  for (const std::string& name : names)
    guests.Add(Json::Object{{"npc_id", name},
                            {"animation", bundle("npcs/" + name)},
                            {"emoticons", Json::Object{{"0", Json::Array{emoticon("party")}},
                                                       {"1", Json::Array{emoticon("crying")}},
                                                       {"2", Json::Array{emoticon("laughing")}}}}});
  return names.empty() ? Json() : guests;
}

void Invite(Json& match, const std::vector<std::string>& guests, const Describe& bundle, const Describe& emoticon) {
  Json levels = Json::Array{};
  for (const int combo : kLevelsUp) levels.Add(combo);
  match.Set("npcs", GuestsOf(guests, bundle, emoticon))
      .Set("npc_behavior", Json::Object{{"upgrade_combos", levels}, {"sarcasm_combo", 20}});
}

void AddSeason(Json& match, const SeasonKind& season, const std::vector<Song::Phase>& phases, const Describe& bundle,
               const Describe& emoticon) {
  constexpr int kStrikes = 4, kStorm = 15, kBoxes = 18;  // what follows phases; old seasons that had them, the last on
  const bool old = season.id < kFirstSeason;
  if (old && season.id < kBoxes && season.id != kStorm)
    return Invite(match, {"canary_choir", "popper_goat"}, bundle, emoticon);
  match.Set("pk_phases_v2", PhasesOf(old ? kStrikes : season.theme, phases, season.teams, bundle, emoticon))
      .Set("switches", old ? Json() : StopsOf(season.theme, phases, bundle));
}

Json PhasesOf(int theme, const std::vector<Song::Phase>& phases, bool teams, const Describe& bundle,
              const Describe& emoticon) {
  const Rule& rule = OfSeason(kRules, theme + 1);
  const Json look = bundle(std::string("phases/") + OfSeason(kSeasons, theme + 1));
  constexpr int kByFaction = 1;
  enum Bar { Shared = 1, Apart };
  Json all = Json::Array{};
  for (const auto& [start, end] : phases) {
    const int bar = all.Items().empty() ? Shared : Apart;
    const Outcome& by_itself = bar == Shared ? rule.bf : rule.boss;  // whoever wins
    all.Add(Json::Object{{"phase", Json::Object{{"type", bar}, {"start", start}, {"end", end}}},
                         {"resolution_strategy", kByFaction},
                         {"pk_bar", look},
                         {"npcs", rule.sings ? GuestsOf({rule.sings}, bundle, emoticon) : Json()},
                         {"resolutions", Json::Array{Tell(rule.boss, -1, teams, bundle, emoticon),
                                                     Tell(by_itself, 0, teams, bundle, emoticon),
                                                     Tell(rule.bf, 1, teams, bundle, emoticon)}}});
  }
  return all;
}

Json StopsOf(int theme, const std::vector<Song::Phase>& phases, const Describe& bundle) {
  constexpr int kRun = 2, kBefore = 3000;  // ms before a phase
  constexpr struct {
    const char* place;
    int type;  // 1: on the ground, 2: above it
  } kStops[] = {{"rails", 1}, {"roofs", 2}};
  if (theme != kRun) return {};
  Json stops = Json::Array{};
  for (size_t i = 0; i < std::min(phases.size(), std::size(kStops)); ++i)
    stops.Add(Json::Object{{"ts", phases[i].start - kBefore},
                           {"next_bg", Json::Object{{"resource", bundle("backgrounds/the_last_tram")},
                                                    {"name", kStops[i].place},
                                                    {"type", kStops[i].type}}}});
  return stops;
}

}  // namespace game::devserver
