#include "devserver/songs.h"

#include <algorithm>
#include <random>
#include <ranges>

#include "devserver/belongings.h"
#include "devserver/challenges.h"
#include "devserver/coins.h"
#include "devserver/content.h"
#include "devserver/favorites.h"
#include "devserver/festival.h"
#include "devserver/free_song.h"
#include "devserver/gamepads.h"
#include "devserver/plays.h"
#include "models/replies.h"
#include "platform/data/files.h"
#include "shell/beginner_guider_helper.h"

namespace game::devserver {
namespace {

constexpr size_t kRecommended = 3;
constexpr const char *kFirst = "first_light", *kUnlisted[] = {kFirst, "hello_harbour_soft"};

// Songs that open later: for an advertisement, as the song of the day, or for who has sung so many to their end.
constexpr std::pair<const char*, int> kLater[] = {{"cold_sugar", 3},  {"two_flashes", 5},    {"quiet_water", 8},
                                                  {"late_ferry", 10}, {"lost_property", 11}, {"grand_curtain", 12},
                                                  {"iron_heron", 13}, {"hundred_horns", 15}, {"first_tide", 17},
                                                  {"last_bell", 19},  {"long_echo", 21}};

// The songs in the order of the list; others come after them.
struct Home {
  const char *song, *rival, *place, *mood;
  bool is_new = false;
  const char* climax = "BG_4";  // a place, or a film
};
constexpr Home kHomes[] = {{"hello_harbour", "BOSS_oto", "BG_1", "lively"},  // the opener
                           {"neon_tide", "BOSS_mira", "BG_1", "fast"},
                           {"penny_tram", "BOSS_odda", "BG_5", "lively", true},
                           {"paper_lanterns", "BOSS_oto", "BG_2", "calm", false, "lantern_flight_1"},
                           {"rooftop_sprint", "BOSS_selfmade", "BG_3", "fast"},
                           {"cold_sugar", "BOSS_gelo", "BG_7", "lively", true},
                           {"two_flashes", "BOSS_halla", "BG_6", "fast", true},
                           {"quiet_water", "BOSS_lull", "BG_8", "calm", true},
                           {"hello_harbour_soft", "BOSS_lull", "BG_9", "calm"},
                           {kFirst, "BOSS_oto", "BG_1", "calm"},
                           {"late_ferry", "BOSS_ferry", "BG_1", "calm"},
                           {"lost_property", "BOSS_property", "BG_5", "lively"},
                           {"grand_curtain", "BOSS_curtain", "BG_4", "fast"},
                           {"iron_heron", "BOSS_heron", "BG_1", "calm"},
                           {"hundred_horns", "BOSS_horns", "BG_6", "fast"},
                           {"first_tide", "BOSS_tide", "BG_9", "calm"},
                           {"last_bell", "BOSS_bell", "BG_8", "calm"},
                           {"long_echo", "BOSS_echo", "BG_7", "lively"}};

const Home& HomeOf(const Song& song) {
  const Home* home = std::ranges::find(kHomes, song.folder, &Home::song);
  return home == std::end(kHomes) ? kHomes[0] : *home;
}

std::vector<Song> ReadSongs() {
  std::vector<Song> songs;
  for (const std::string& folder : platform::ListDirectories(platform::ContentDirectory() + "/songs")) {
    Song song = platform::ParseJson<Song>(platform::ReadFile(folder + "/song.json"));
    song.id = song.folder = folder.substr(folder.rfind('/') + 1);
    for (Song::Version& version : song.versions)
      version.sid = song.id == kFirst ? BeginnerGuiderHelper::SID : song.id + "-" + std::to_string(version.difficulty);
    if (!song.versions.empty()) songs.push_back(std::move(song));
  }
  std::ranges::stable_sort(songs, {}, [](const Song& song) { return std::ranges::find(kHomes, song.id, &Home::song); });
  for (const Challenge& challenge : kChallenges) {
    Song song = *std::ranges::find(songs, challenge.song, &Song::id);
    song.id = std::string("challenge_") + challenge.rid;
    song.title = challenge.title;
    song.versions = {song.versions.front()};  // only a few notes may be missed
    song.versions[0].sid = SidOf(challenge);
    if (challenge.flag) song.marks = {challenge.flag};
    songs.push_back(std::move(song));
  }
  return songs;
}

Maker FileOf(const Song& song, const std::string& name) {
  return
      [path = platform::ContentDirectory() + "/songs/" + song.folder + "/" + name] { return platform::ReadFile(path); };
}

StageModel Stage(const Request& request, const Song& song, const Song::Version& version) {
  GameConfigure look = LookOf(song);
  look.NormalAsset = BundleOf(request, "stage", HomeOf(song).climax);
  StageModel stage;
  stage.MetaModel = {
      .Sid = version.sid,
      .Aid = song.id,
      .Title = song.title,
      .Artist = song.artist,
      .Cover = Picture(request, "covers/" + song.folder + ".png", FileOf(song, "cover.png")),
      .Difficulty = version.difficulty,
      .Hp = kHp,
      .Duration = song.length,
      .PlayTypeValue = static_cast<int>(PlayType::Bf),  // the rival sings, the player answers
      .assetFlag = StageMetaModel::SupportCustomBF | StageMetaModel::SupportCustomGF,
      .Beatmap = MarkedChart(request, version.sid, song.marks),
      .BeatmapData = Enciphered(request, "music/" + song.folder, FileOf(song, "music.mp3")),
      .GameConfig = std::move(look),
      .BossName = song.artist,
      .Genres = {HomeOf(song).mood},
  };
  if (song.id == kFirst) stage.MetaModel.assetFlag = StageMetaModel::SupportCustomBF;  // the rival stands in the middle
  if (HomeOf(song).is_new) stage.MetaModel.SubMark = SubMarkModel{SubMarkModel::New};
  const auto& best = request.Mine<Scores>().best;
  if (const auto mine = best.find(version.sid); mine != best.end())
    stage.Achievement.TopProgress = mine->second.progress;
  stage.FavoriteTs = FavoriteSince(request, version.sid);
  // The lock belongs to the song: its versions are reached through it.
  stage.Restriction = RestrictionModel{.UnlockType = RestrictionModel::Ad, .UnlockStatus = true};
  return stage;
}

// How many more songs he has to sing until this one opens.
int Missing(const Request& request, const Song& song) {
  const auto* later = std::ranges::find(kLater, song.id, [](const auto& entry) { return std::string(entry.first); });
  if (later == std::end(kLater)) return request.Common<Locks>().songs.contains(song.id) ? 1 : 0;
  return std::max(later->second - SongsEnded(request), 0);
}

}  // namespace

bool IsOpen(const Request& request, const Song& song) {
  return Owns(request, "song/" + song.id) || Missing(request, song) == 0;
}

StageModel GroupOf(const Request& request, const Song& song) {
  StageModel group = Stage(request, song, song.versions.front());
  group.Restriction->UnlockStatus = IsOpen(request, song);
  for (size_t i = 1; i < song.versions.size(); ++i)
    group.MoreStageModels.push_back(Stage(request, song, song.versions[i]));
  return group;
}

namespace {

const Route list("GET", "/korvandel/stage/list", [](const Request& request) {
  using Type = FilterModel::Type;
  StageListModel reply{.Filters = {{.id = "all", .title = "All"},
                                   {.id = "favorites", .title = "Favorites", .filterType = Type::Favorite},
                                   {.id = "new", .title = "New", .filterType = Type::Tag, .tag = SubMarkModel::New},
                                   {.id = "lively", .title = "Lively", .filterType = Type::Genre, .genre = "lively"},
                                   {.id = "fast", .title = "Fast", .filterType = Type::Genre, .genre = "fast"},
                                   {.id = "calm", .title = "Calm", .filterType = Type::Genre, .genre = "calm"}}};
  for (const Song& song : Songs()) reply.Items.push_back(GroupOf(request, song));
  std::vector<StageModel*> next;  // what he has yet to sing; the game shows the last one at the top
  for (const bool sung : {false, true})
    for (StageModel& song : reply.Items)
      if (next.size() < kRecommended && song.Restriction->UnlockStatus &&
          (song.Achievement.TopProgress.value_or(0) >= 100) == sung)
        next.push_back(&song);
  std::ranges::sort(next);
  for (const StageModel* song : next) reply.Recommended.push_back(song->MetaModel.Sid);
  for (size_t i = 0; i < next.size() / 2; ++i) std::swap(*next[i], *next[next.size() - 1 - i]);
  return Lasting(Ok(platform::WriteJson(reply)));
});

const Route info("GET", "/korvandel/stage/info", [](const Request& request) {
  const std::string sid = request.Query("sid");
  const Song* song = SongOf(sid);
  if (!song) return Refuse(6, "There is no such song.");
  const StageModel group = GroupOf(request, *song);
  return Ok(platform::WriteJson(group.SelectForSid(sid)));
});

const Route unlock("POST", "/korvandel/stage/unlocking", [](const Request& request) {
  const std::string reason = request.body["reason"].String(), sid = request.body["sid"].String();
  const Song* song = SongOf(sid);
  if (!song) return Refuse(6, "There is no such song.");
  const int missing = Missing(request, *song);
  if (reason == "daily_free" && !TakeFreeSong(request, *song)) return Refuse(50, "This song is not free today.");
  if (reason == "sung" && missing == 1) return Refuse(50, "Sing one more song to its end, and this one opens.");
  if (reason == "sung" && missing > 0)
    return Refuse(50, "Sing " + std::to_string(missing) + " more songs to their end, and this one opens.");
  Own(request, "song/" + song->id);
  return Ok(platform::WriteJson(StageUnlockRespModel{.UnlockStatus = true, .Sid = sid}));
});

}  // namespace

// Every so many of the player's short notes has the next mark.
std::string Marked(const std::string& chart, const std::vector<int>& marks) {
  constexpr int kPlayers = 2;
  Json all = Json::Parse(chart);
  Json::Array notes = all["actions"].Items();
  const auto fits = [](const Json& note) { return note["hit_type"] == Json(kPlayers) && note["duration"].Int() == 0; };
  const auto every = std::clamp<long>(std::ranges::count_if(notes, fits) / 10, 2, 7);  // enough in short charts, too
  long count = 0;
  for (Json& note : notes)
    if (fits(note) && ++count % every == 0)
      note.Set("action_flag", marks[static_cast<size_t>(count / every) % marks.size()]);
  return all.Set("actions", std::move(notes)).Text();
}

RemoteLocationModel MarkedChart(const Request& request, const std::string& sid, const std::vector<int>& marks) {
  const Song& song = *SongOf(sid);
  const Song::Version& version = *std::ranges::find(song.versions, sid, &Song::Version::sid);
  std::string name = "charts/" + sid;
  for (const int mark : marks) name += "_" + std::to_string(mark);
  const Maker file = FileOf(song, version.chart);
  return Enciphered(request, name, marks.empty() ? file : [=] { return Marked(file(), marks); });
}

const std::vector<Song>& AllSongs() {
  static const std::vector<Song> songs = ReadSongs();
  return songs;
}

const std::vector<Song>& Songs() {
  static const std::vector<Song> songs = [] {
    std::vector<Song> listed = AllSongs();
    std::erase_if(listed, [](const Song& song) {
      const std::string rival = platform::PackageDirectory() + "/assets/bundles/stage/" + HomeOf(song).rival + ".txt";
      return song.id != song.folder || std::ranges::find(kUnlisted, song.id) != std::end(kUnlisted) ||
             !platform::FileExists(rival);
    });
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
  const Home& home = HomeOf(song);
  return {.BfList = {"BF_selfmade"},
          .GfList = {"GF_selfmade"},
          .BossList = {song.id == song.folder ? home.rival : "BOSS_selfmade"},  // who asks for a challenge stands there
          .BgList = {home.place, home.climax}};
}

int DifficultyOf(const std::string& sid) {
  for (const Song& song : AllSongs())
    for (const Song::Version& version : song.versions)
      if (version.sid == sid) return version.difficulty;
  return 0;
}

const Song* SongBy(const std::string& singer) {
  const auto own = std::ranges::find_if(
      AllSongs(), [&](const Song& song) { return song.artist.starts_with(singer) && song.id != kFirst; });
  return singer.empty() || own == AllSongs().end() ? nullptr : &*own;
}

std::string SongFor(int rank, const std::string& of) {
  static std::mt19937 dice{std::random_device{}()};
  const size_t level = std::clamp<size_t>(static_cast<size_t>(std::max(rank, 100)) / 200, 0, 2);
  const Song* song = SongBy(of);
  while (!song) {  // a first lesson is only for beginners
    const Song& any = Songs()[dice() % Songs().size()];
    if (any.versions.size() > level) song = &any;
  }
  return song->versions[std::min(level, song->versions.size() - 1)].sid;
}

StageMetaModel StageOf(const Request& request, const std::string& sid) {
  StageMetaModel stage = GroupOf(request, *SongOf(sid)).SelectForSid(sid).MetaModel;
  if (FestivalRuns(request)) stage.GameConfig->RaceCoinModel = RaceCoinOf(request, sid);
  return stage;
}

}  // namespace game::devserver
