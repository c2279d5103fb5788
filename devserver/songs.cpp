#include "devserver/songs.h"

#include <algorithm>
#include <ranges>

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/plays.h"
#include "models/replies.h"
#include "platform/data/files.h"

namespace game::devserver {
namespace {

constexpr size_t kRecommended = 2;
constexpr int kPlaysForFreeSong = 3;
constexpr int64_t kDay = 24 * 60 * 60 * 1000;

// The songs in the order of the list; others come after them.
struct Home { const char *song, *rival, *place; };
constexpr Home kHomes[] = {
    {"hello_harbour", "BOSS_oto", "BG_1"},  // the opener
    {"neon_tide", "BOSS_mira", "BG_1"},
    {"penny_tram", "BOSS_odda", "BG_5"},
    {"paper_lanterns", "BOSS_oto", "BG_2"},
    {"rooftop_sprint", "BOSS_selfmade", "BG_3"},
    {"cold_sugar", "BOSS_gelo", "BG_7"},
    {"two_flashes", "BOSS_halla", "BG_6"},
    {"quiet_water", "BOSS_lull", "BG_8"},
    {"hello_harbour_soft", "BOSS_lull", "BG_9"},
};
constexpr const char* kAdventureOnly = "hello_harbour_soft";

struct Favorites {
  static constexpr const char* kKept = "favorites";
  std::map<std::string, int64_t> since;  // by sid
  void Json(JsonFields& f) { f("since", since); }
};

const Home* HomeOf(const Song& song) { return std::ranges::find(kHomes, song.id, &Home::song); }

std::vector<Song> ReadSongs() {
  std::vector<Song> songs;
  for (const std::string& folder : platform::ListDirectories(platform::ContentDirectory() + "/songs")) {
    Song song = platform::ParseJson<Song>(platform::ReadFile(folder + "/song.json"));
    song.id = folder.substr(folder.rfind('/') + 1);
    for (Song::Version& version : song.versions) version.sid = song.id + "-" + std::to_string(version.difficulty);
    if (!song.versions.empty()) songs.push_back(std::move(song));
  }
  std::ranges::stable_sort(songs, {}, HomeOf);
  return songs;
}

Maker FileOf(const Song& song, const std::string& name) {
  return [path = platform::ContentDirectory() + "/songs/" + song.id + "/" + name] { return platform::ReadFile(path); };
}

StageModel Stage(const Request& request, const Song& song, const Song::Version& version) {
  GameConfigure look = LookOf(song);
  look.NormalAsset = BundleOf(request, "stage");
  StageModel stage;
  stage.MetaModel = {
      .Sid = version.sid,
      .Aid = song.id,
      .Title = song.title,
      .Artist = song.artist,
      .Cover = Picture(request, "covers/" + song.id + ".png", FileOf(song, "cover.png")),
      .Difficulty = version.difficulty,
      .Hp = kHp,
      .Duration = song.length,
      .PlayTypeValue = static_cast<int>(PlayType::Bf),  // the rival sings, the player answers
      .assetFlag = StageMetaModel::SupportCustomBF | StageMetaModel::SupportCustomGF,
      .Beatmap = Enciphered(request, "charts/" + version.sid, FileOf(song, version.chart)),
      .BeatmapData = Enciphered(request, "music/" + song.id, FileOf(song, "music.mp3")),
      .GameConfig = std::move(look),
      .BossName = song.artist,
  };
  const auto& best = request.Mine<Scores>().best;
  if (const auto mine = best.find(version.sid); mine != best.end())
    stage.Achievement.TopProgress = mine->second.progress;
  const auto& favorites = request.Mine<Favorites>().since;
  if (const auto since = favorites.find(version.sid); since != favorites.end()) stage.FavoriteTs = since->second;
  // The lock belongs to the song: its versions are reached through it.
  stage.Restriction = RestrictionModel{.UnlockType = RestrictionModel::Ad, .UnlockStatus = true};
  return stage;
}

StageModel Group(const Request& request, const Song& song) {
  StageModel group = Stage(request, song, song.versions.front());
  group.Restriction->UnlockStatus =
      !request.Common<Locks>().songs.contains(song.id) || Owns(request, "song/" + song.id);
  for (size_t i = 1; i < song.versions.size(); ++i)
    group.MoreStageModels.push_back(Stage(request, song, song.versions[i]));
  return group;
}

StoryModel Story(const Request& request) {
  StoryModel story{.StoryID = "one-night", .Title = "One Long Night"};
  for (const Song& song : Songs())
    story.ChapterModels.push_back({.Stage = Stage(request, song, song.versions.front())});
  if (!story.ChapterModels.empty()) story.Cover = story.ChapterModels.front().Stage.MetaModel.Cover;
  story.Restriction = RestrictionModel{.UnlockType = RestrictionModel::Ad, .UnlockStatus = true};
  return story;
}

const Route list("GET", "/korvandel/stage/list", [](const Request& request) {
  StageListModel reply{
      .Filters = {{.id = "all", .title = "All"},
                  {.id = "favorites", .title = "Favorites", .filterType = FilterModel::Type::Favorite}}};
  for (const Song& song : Songs()) reply.Items.push_back(Group(request, song));
  for (const StageModel& song : reply.Items | std::views::take(kRecommended))
    reply.Recommended.push_back(song.MetaModel.Sid);
  // The game shows the recommended songs first, and of these the last one.
  std::ranges::reverse(reply.Items | std::views::take(kRecommended));
  return Lasting(Ok(platform::WriteJson(reply)));
});

const Route stories("GET", "/korvandel/story/list", [](const Request& request) {
  StoryListModel reply;
  if (!Songs().empty()) reply.Items.push_back(Story(request));
  return Lasting(Ok(platform::WriteJson(reply)));
});

const Route info("GET", "/korvandel/stage/info", [](const Request& request) {
  const std::string sid = request.Query("sid");
  const Song* song = SongOf(sid);
  if (!song) return Refuse(6, "There is no such song.");
  const StageModel group = Group(request, *song);
  return Ok(platform::WriteJson(group.SelectForSid(sid)));
});

const Route story_info("GET", "/korvandel/story/info", [](const Request& request) {
  StoryModel story = Story(request);
  if (request.Query("story_id") != story.StoryID) return Refuse(6, "There is no such story.");
  return Ok(platform::WriteJson(story));
});

const Route free("GET", "/korvandel/stage/free", [](const Request& request) {
  if (Songs().empty()) return Refuse(6, "There is no song today.");
  return Ok(platform::WriteJson(FreeSong(request)));
});

const Route unlock("POST", "/korvandel/stage/unlocking", [](const Request& request) {
  const std::string reason = request.body["reason"].String(), sid = request.body["sid"].String();
  const Song* song = SongOf(sid);
  if (!song) return Refuse(6, "There is no such song.");
  if (reason != "ad" && (reason != "daily_free" || FreeSong(request).MetaModel.Aid != song->id))
    return Refuse(50, "This song is not free today.");
  Own(request, "song/" + song->id);
  return Ok(platform::WriteJson(StageUnlockRespModel{.UnlockStatus = true, .Sid = sid}));
});

const Route unlock_story("POST", "/korvandel/story/unlocking", [](const Request& request) {
  const std::string id = request.body["story_id"].String();
  if (id != Story(request).StoryID) return Refuse(6, "There is no such story.");
  return Ok(platform::WriteJson(StageUnlockRespModel{.UnlockStatus = true, .StoryID = id}));
});

const Route favorites("GET", "/korvandel/favorite/list", [](const Request& request) {
  Json items = Json::Array{};
  for (const auto& [sid, since] : request.Mine<Favorites>().since)
    if (const Song* song = SongOf(sid)) items.Add(platform::WriteJson(Group(request, *song).SelectForSid(sid)));
  return Ok(Json::Object{{"items", items}});
});

// Answers the ids that it changed.
Reply ChangeFavorites(const Request& request, bool add) {
  auto& favorites = request.Mine<Favorites>().since;
  Json changed = Json::Array{};
  for (const Json& sid : request.body["sids"].Items()) {
    const bool known = SongOf(sid.String()) != nullptr;
    if (add ? known && favorites.emplace(sid.String(), request.Now()).second
            : favorites.erase(sid.String()) > 0)
      changed.Add(sid);
  }
  return Ok(Json::Object{{"sids", changed}});
}
const Route add("POST", "/korvandel/favorite/add", [](const Request& r) { return ChangeFavorites(r, true); });
const Route remove("POST", "/korvandel/favorite/delete", [](const Request& r) { return ChangeFavorites(r, false); });

}  // namespace

const std::vector<Song>& AllSongs() {
  static const std::vector<Song> songs = ReadSongs();
  return songs;
}

const std::vector<Song>& Songs() {
  static const std::vector<Song> songs = [] {
    std::vector<Song> listed = AllSongs();
    std::erase_if(listed, [](const Song& song) { return song.id == kAdventureOnly; });
    return listed;
  }();
  return songs;
}

const Song* SongOf(const std::string& sid) {
  for (const Song& song : AllSongs())
    for (const Song::Version& version : song.versions)
      if (version.sid == sid) return &song;
  return nullptr;
}

GameConfigure LookOf(const Song& song) {
  const Home* known = HomeOf(song);
  const Home& home = known == std::end(kHomes) ? kHomes[0] : *known;
  return {.BfList = {"BF_selfmade"},
          .GfList = {"GF_selfmade"},
          .BossList = {home.rival},
          .BgList = {home.place, "BG_4"}};  // for the climax all songs share a stage
}

int DifficultyOf(const std::string& sid) {
  for (const Song& song : AllSongs())
    for (const Song::Version& version : song.versions)
      if (version.sid == sid) return version.difficulty;
  return 0;
}

StageMetaModel StageOf(const Request& request, const std::string& sid) {
  return Group(request, *SongOf(sid)).SelectForSid(sid).MetaModel;
}

FreePlayModel FreeSong(const Request& request) {
  const int64_t day = request.Now() / kDay;
  const Song& song = Songs()[static_cast<size_t>(day) % Songs().size()];
  FreePlayModel offer;
  static_cast<StageModel&>(offer) = Group(request, song);
  offer.Restriction->UnlockType = RestrictionModel::DailyFree;
  offer.expiration = (day + 1) * kDay;
  if (request.Query("free_song_policy") == "1") {  // the player earns the song by playing
    offer.Progress =
        FreePlayProgressModel{std::min(request.Mine<Scores>().plays, kPlaysForFreeSong), kPlaysForFreeSong};
    offer.Unlock = FreePlayProgressModel{offer.Restriction->UnlockStatus, 1};
  }
  return offer;
}

}  // namespace game::devserver
