// Stories: three songs in a row, with a film before each and one at the end.

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/plays.h"
#include "devserver/songs.h"
#include "models/replies.h"

namespace game::devserver {
namespace {

struct Tale {
  const char *id, *title, *hero;  // whose portrait is its cover
  std::vector<std::string> sids;
};
const Tale kTales[] = {
    // The Cook has one soup left. Kestrel came first, Odda is hungriest, Mira asked nicely: one bowl, four spoons.
    {"last_bowl", "The Last Bowl", "midnight_cook", {"rooftop_sprint-1", "penny_tram-1", "neon_tide-1"}},
};

struct Progress {
  static constexpr const char* kKept = "stories";
  std::map<std::string, int> best;  // percent, by story
  void Json(JsonFields& f) { f("best", best); }
};

// The films are last_bowl_1 to last_bowl_4. A song without one begins at once.
StoryModel StoryOf(const Request& request, const Tale& tale) {
  StoryModel story{.StoryID = tale.id, .Title = tale.title};
  story.Restriction = RestrictionModel{.UnlockType = RestrictionModel::Ad, .UnlockStatus = true};
  if (const auto& best = request.Mine<Progress>().best; best.contains(tale.id))
    story.Achievement.TopProgress = best.at(tale.id);
  const std::string film = std::string(tale.id) + "_";
  for (size_t i = 0; i < tale.sids.size(); ++i) {
    ChapterModel chapter{.Stage = GroupOf(request, *SongOf(tale.sids[i])).SelectForSid(tale.sids[i])};
    chapter.BeginAnimation = Film(request, film + std::to_string(i + 1));
    if (i + 1 == tale.sids.size()) chapter.EndAnimation = Film(request, film + std::to_string(i + 2));
    story.ChapterModels.push_back(std::move(chapter));
  }
  story.Cover = Painted(request, tale.hero);
  return story;
}

const Tale* Find(const std::string& id) {
  const Tale* tale = std::ranges::find(kTales, id, &Tale::id);
  return tale == std::end(kTales) ? nullptr : tale;
}

const Route list("GET", "/korvandel/story/list", [](const Request& request) {
  StoryListModel reply;
  for (const Tale& tale : kTales) reply.Items.push_back(StoryOf(request, tale));
  return Lasting(Ok(platform::WriteJson(reply)));
});

const Route info("GET", "/korvandel/story/info", [](const Request& request) {
  const Tale* tale = Find(request.Query("story_id"));
  return tale ? Ok(platform::WriteJson(StoryOf(request, *tale))) : Refuse(6, "There is no such story.");
});

const Route unlock("POST", "/korvandel/story/unlocking", [](const Request& request) {
  const std::string id = request.body["story_id"].String();
  if (!Find(id)) return Refuse(6, "There is no such story.");
  return Ok(platform::WriteJson(StageUnlockRespModel{.UnlockStatus = true, .StoryID = id}));
});

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  const Json& told = play.report["story"];
  const std::string id = told["story_id"].String();
  if (!Find(id)) return;
  int& best = request.Mine<Progress>().best[id];
  best = std::clamp(static_cast<int>(told["progress"].Int()), best, 100);
});

}  // namespace
}  // namespace game::devserver
