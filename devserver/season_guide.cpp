// How a season is introduced: five pages, with a song of its own behind them.

#include "devserver/config.h"
#include "devserver/content.h"
#include "devserver/people.h"
#include "devserver/season.h"
#include "devserver/songs.h"
#include "models/dynamic_config.h"
#include "models/player.h"

namespace game::devserver {
namespace {

using Page = SingleDisplayPages;

struct Introduction {
  const char *name, *color, *song;  // a folder of assets/bundles/seasons/ with its pictures; its film is NAME_1
  const char *trouble, *rule, *sides, *climb;
};
constexpr Introduction kIntroductions[] = {
    {"street_and_sea", "#FF8A4C", "hello_harbour", "One lamp, two owners.", "Every match you win lights a star.",
     "Every win counts for your side.", "Stilt Walker will sing with you."},
    {"ink_and_chalk", "#A18BFF", "quiet_water", "Somebody spilled the night.",
     "A shield saves the star you would lose.", "Ink draws. Chalk draws back.", "Bellows Eel will sing with you."},
    {"the_last_tram", "#E8505B", "penny_tram", "It leaves in one song.", "Three hearts keep you in your rank.",
     "Rails are straight. Roofs are short.", "Wheel Racer will sing with you."},
    {"salt_and_sugar", "#8FD3FF", "cold_sugar", "One stove, two cooks.",
     "Your lid is your shield. Your soup is your answer.", "Salt waits. Sugar boils over.",
     "Pepper Aunt will sing with you."},
    {"big_and_small", "#FFA84C", "paper_lanterns", "Something makes you grow.",
     "A long combo, and you are taller than the roofs.", "Big is loud. Small is fast.",
     "Half Tailor will sing with you."},
    {"confetti_and_brooms", "#FF6FA0", "neon_tide", "The feast is over. Or is it?",
     "Win a phase and it rains on the other side.", "Who throws, sweeps.", "Broom Major will sing with you."}};
constexpr const char* kBest[] = {"Mira", "Oto Fields", "Volt Kestrel"};  // as the pictures place them

constexpr double kTug = 4.8;  // s, when the two of the film begin to pull

std::optional<RemoteBundleItemModel> Picture(const Request& request, const Introduction& season, const char* name) {
  const std::string folder = std::string("seasons/") + season.name;
  const auto drawn = BundleNames("seasons");
  if (std::ranges::find(drawn, season.name) == drawn.end()) return std::nullopt;
  RemoteBundleItemModel picture;
  picture.Android = BundleOf(request, folder);
  picture.Name = name;
  return picture;
}

SeasonGuideModel Describe(const Request& request, int number) {
  const Introduction& season = OfSeason(kIntroductions, number);
  const SeasonTime now = SeasonOf(request);
  SeasonGuideModel guide{.Season = now.id + number - now.number};
  guide.Dialog = SeasonGuideDialogModel{.ColorSeason = season.color};
  for (const Song& song : AllSongs())
    if (song.id == season.song) guide.Dialog->BackgroundMusic = StageOf(request, song.versions[0].sid).BeatmapData;
  const auto add = [&](Page::DisplayType type, const char* title, const char* picture) -> Page& {
    return guide.Pages.emplace_back(Page{.DisplayTypeValue = type,
                                         .ColorTitle = season.color,
                                         .Title = title,
                                         .ButtonText = "Next",
                                         .RemotePrefabOverride = Picture(request, season, picture)});
  };
  Page& trouble = add(Page::DisplayType::Title, season.trouble, "trouble");
  if (const RemoteLocationModel film = Film(request, season.name + std::string("_1")); !film.URLStr.empty()) {
    trouble.DisplayTypeValue = Page::DisplayType::VideoTitleDown;
    trouble.Resource = film;
    trouble.TitleTimeLine = {{0, season.trouble}, {kTug, "Nobody lets go."}};
    trouble.MuteBGM = true;  // the film has its own
  }
  add(Page::DisplayType::Title, season.rule, "rule");
  add(Page::DisplayType::Title, season.sides, "sides");
  add(Page::DisplayType::HeroDisplay, season.climb, "climb");
  Page& best = add(Page::DisplayType::NameBox, "They lit the most lamps. Your turn.", "best");
  best.ButtonText = "Sing";
  for (const char* name : kBest) {
    PlayerInfoModel card;
    card.User = platform::FromJson<UserModel>(BotUser(request, name));
    card.RankInfo = VSRankModel{.Rank = static_cast<int>(Ranks::Vantarch), .Star = 60};
    best.NameBoxes.push_back(platform::WriteJson(card));
  }
  return guide;
}

const ConfigSection guides("season_guides", [](const Request& request) {
  Json guides = Json::Object{};
  for (const int next : {0, 1}) {  // the game loads the next one beforehand
    const SeasonGuideModel guide = Describe(request, SeasonOf(request).number + next);
    guides.Set(std::to_string(guide.Season), platform::WriteJson(guide));
  }
  return guides;
});

}  // namespace
}  // namespace game::devserver
