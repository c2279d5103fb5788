// What a season adds to a match: parts of the song that are won by themselves, and guests of the stage who have a part in it.

#include "devserver/content.h"
#include "devserver/prizes.h"
#include "devserver/season.h"
#include "devserver/songs.h"
#include "platform/data/files.h"

namespace game::devserver {
namespace {

constexpr int kLevelsUp[] = {30, 60, 100};  // combos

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
                           {nullptr, {2, Strike, "spill", "chalk"}, {2, Strike, "spill", "ink"}},
                           {nullptr, {0, GuestGrows, "cup_crab", nullptr}, {0, GuestGrows, "cup_crab", nullptr}},
                           {nullptr, {3, Strike, nullptr, "sugar"}, {3, Strike, nullptr, "salt"}},
                           {nullptr, {4, Strike, nullptr, "coat"}, {4, Strike, nullptr, "coat"}},
                           {nullptr, {5, Guest, "popper_goat", "confetti"}, {5, Guest, "popper_goat", "brooms"}}};

Json Bundle(const Request& request, const std::string& folder) {  // null until it is drawn
  const bool drawn = platform::DirectoryExists(platform::PackageDirectory() + "/assets/bundles/" + folder);
  return drawn ? platform::WriteJson(BundleOf(request, folder)) : Json();
}

Json Guests(const Request& request, const char* name) {
  if (!name) return {};
  const auto says = [&](const char* id) { return Json::Array{platform::WriteJson(Emoticon(request, id))}; };
  return Json::Array{
      Json::Object{{"npc_id", name},
                   {"animation", Bundle(request, std::string("npcs/") + name)},
                   {"emoticons", Json::Object{{"0", says("party")}, {"1", says("crying")}, {"2", says("laughing")}}}}};
}

Json Describe(const Request& request, const Outcome& outcome, int faction) {
  return Json::Object{
      {"display_type", outcome.display},
      {"action_type", static_cast<int>(outcome.action)},
      {"npcs", Guests(request, outcome.guest)},
      {"npc_level", outcome.action == GuestGrows ? Json(1) : Json()},
      {"win_animation", outcome.strike ? Bundle(request, std::string("strikes/") + outcome.strike) : Json()},
      {"world_faction", faction}};
}

const MatchPart phases([](const Request& request, const MatchPart::About& about, Json& match) {
  const auto theme = static_cast<size_t>(SeasonOf(request).theme);
  const Rule& rule = kRules[theme % std::size(kRules)];
  const Song* song = SongOf(about.sid);
  if (!song || about.room == "worldboss") return;
  if (about.room == "bossfight") {  // somebody listens, and is more and more impressed
    Json levels = Json::Array{};
    for (const int combo : kLevelsUp) levels.Add(combo);
    match.Set("npcs", Guests(request, "canary_choir"))
        .Set("npc_behavior", Json::Object{{"upgrade_combos", levels}, {"sarcasm_combo", 20}});
    return;
  }
  constexpr int kConcurrent = 1, kByFaction = 1;
  Json all = Json::Array{};
  for (const auto& [begin, end] : song->phases) {
    all.Add(
        Json::Object{{"phase", Json::Object{{"type", kConcurrent}, {"start", begin}, {"end", end}}},
                     {"resolution_strategy", kByFaction},
                     {"npcs", Guests(request, rule.sings)},
                     {"resolutions", Json::Array{Describe(request, rule.boss, -1), Describe(request, rule.bf, 1)}}});
  }
  match.Set("pk_phases_v2", all);
});

}  // namespace
}  // namespace game::devserver
