// The adventure: two chapters of five songs, each with a picture before and after it.

#include "devserver/adventure.h"

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"
#include "devserver/songs.h"
#include "models/adventure.h"

namespace game::devserver {
namespace {

struct Section {
  const char *sid, *rival, *place;
  const char *before, *after;  // what the pictures say; they are NUMBER_NUMBER_before.png and _after.png
};
struct Chapter {
  const char *title, *rival;        // of its last section
  std::vector<const char*> prizes;  // see prizes.h; the first one is shown on the way
  std::vector<Section> sections;
};
const Chapter kChapters[] = {
    {"Halla Beam",
     "BOSS_halla",
     {"role anchor_harpist", "decor bright_idea"},
     {{"hello_harbour-1", "BOSS_oto", "BG_1", "All lamps on the quay go out at once.",
       "Oto gives you the last flame. \"Carry it up.\""},
      {"neon_tide-1", "BOSS_mira", "BG_1", "Under the pier, someone still glows.",
       "\"The dark came from the hill,\" says Mira."},
      {"penny_tram-1", "BOSS_odda", "BG_5", "At the market, the loudest gets the tram.",
       "Odda gives you the tram. And a bun."},
      {"rooftop_sprint-1", "BOSS_selfmade", "BG_3", "Kestrel wants to be there first.", "He is. He waits for you."},
      {"two_flashes-1", "BOSS_halla", "BG_6", "The lighthouse is dark. Its keeper is awake.",
       "She hid the lamps. Something is coming."}}},
    {"The Lull",
     "BOSS_lull",
     {"role seesaw_twins", "decor small_lull"},
     {{"paper_lanterns-2", "BOSS_oto", "BG_2", "The lamps are back. Everybody sings.",
       "Then the river makes no sound."},
      {"cold_sugar-2", "BOSS_gelo", "BG_7", "The fog froze the canal. Gelo is delighted.",
       "He melts a little. He won't admit it."},
      {"rooftop_sprint-2", "BOSS_selfmade", "BG_3", "Race the fog, lamp by lamp.",
       "Kestrel is first again. Into the fog."},
      {"quiet_water-2", "BOSS_lull", "BG_8", "\"Louder!\" say all. You sing louder.", "You win. The lamps stay dark."},
      {"hello_harbour_soft-1", "BOSS_lull", "BG_9", "Sing what you learned first. Softly.",
       "The Lull opens one eye. \"Again?\""}}},
};

AdventureScene Scene(const Request& request, const std::string& picture, const char* caption) {
  return {.Picture = Painted(request, picture), .Caption = caption};
}

AdventureChapter Describe(const Request& request, size_t number) {
  const Chapter& chapter = kChapters[number - 1];
  AdventureChapter reply{
      .ChapterId = std::to_string(number), .Title = chapter.title, .Cover = Painted(request, chapter.rival)};
  for (const Section& section : chapter.sections) {
    const std::string id = std::to_string(number) + "_" + std::to_string(reply.Sections.size() + 1);
    AdventureSection stage{.SectionId = id,
                           .Stage = StageOf(request, SongOf(section.sid) ? section.sid : "hello_harbour-1"),
                           .Cover = Painted(request, std::string(section.rival) + "_iconO")};
    stage.Stage.assetFlag &= ~StageMetaModel::SupportCustomBF;  // the pictures tell of the Lantern Runner
    stage.Stage.GameConfig->BossList = {section.rival};
    stage.Stage.GameConfig->BgList.front() = section.place;
    stage.Before = Scene(request, id + "_before", section.before);
    stage.After = Scene(request, id + "_after", section.after);
    reply.Sections.push_back(std::move(stage));
  }
  const bool received = static_cast<int64_t>(number) < request.Mine<AdventurePlace>().chapter;
  for (const char* prize : chapter.prizes) reply.Rewards.push_back(PrizeFor(request, prize, received));
  return reply;
}

const Route chapters("GET", "/korvandel/adventure/info", [](const Request& request) {
  const std::string asked = "," + request.Query("chapter_ids") + ",";
  Json found = Json::Object{};
  for (size_t number = 1; number <= std::size(kChapters); ++number) {
    const std::string id = std::to_string(number);
    if (asked.find("," + id + ",") != std::string::npos) found.Set(id, platform::WriteJson(Describe(request, number)));
  }
  return Ok(Json::Object{{"chapters", found}});
});

// Only a song that was sung to its end at the place where the player stands moves him on.
const PlayListener move([](const Request& request, const CountedPlay& play, Json& reply) {
  const Json& told = play.report["adventure"];
  AdventurePlace& place = request.Mine<AdventurePlace>();
  const size_t chapter = static_cast<size_t>(place.chapter);
  const bool won = play.report["blood"].Int() > 0 && play.report["progress"].Int() >= 100;
  if (!won || chapter > std::size(kChapters) || told["chapter_id"].Int() != place.chapter ||
      told["section_id"].Int() != place.section)
    return;
  if (!told["clear"].Bool()) return void(++place.section);
  for (const char* prize : kChapters[chapter - 1].prizes)
    AddTo(reply, "rewards", Give(request, {PrizeFor(request, prize)}));
  ++place.chapter;
  place.section = 1;
});

}  // namespace
}  // namespace game::devserver
