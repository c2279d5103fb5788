#include "app/play_song.h"

#include <algorithm>
#include <stdexcept>

#include "app/theme.h"
#include "battle/match.h"
#include "devserver/config.h"
#include "devserver/performance.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "platform/data/bundle.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "platform/tree/scene.h"
#include "shell/scene_helper.h"
#include "songs/play.h"
#include "stage/actor.h"

namespace game {
namespace {
using platform::Bundle;

constexpr double kSkill = 0.8;  // of the rival

std::shared_ptr<Bundle> ReadBundle(const std::string& folder) {
  return std::make_shared<Bundle>(
      *Bundle::Read(platform::PackDirectory(platform::PackageDirectory() + "/assets/bundles/" + folder)));
}

struct Loaded {
  StageMetaModel stage;
  std::shared_ptr<PlayAssets> assets = std::make_shared<PlayAssets>();
};

Loaded LoadSong(const std::string& name, const std::string& difficulty) {
  const auto& songs = devserver::AllSongs();
  const auto song = name.empty() ? songs.begin() : std::ranges::find(songs, name, &devserver::Song::id);
  if (song == songs.end()) {
    std::string names;
    for (const auto& other : songs) names += " " + other.id;
    throw std::runtime_error("no song '" + name + "'; there are:" + names);
  }
  const auto version = std::ranges::find_if(song->versions, [&](const auto& v) {
    return difficulty.empty() || v.chart == difficulty + ".json" || std::to_string(v.difficulty) == difficulty;
  });
  if (version == song->versions.end()) throw std::runtime_error(name + " has no chart '" + difficulty + "'");

  const std::string folder = platform::ContentDirectory() + "/songs/" + song->id + "/";
  Loaded loaded{.stage = {.Sid = version->sid,
                          .Aid = song->id,
                          .Title = song->title,
                          .Artist = song->artist,
                          .Cover = {.Urls = {"file://" + folder + "cover.png"}},
                          .Difficulty = version->difficulty,
                          .Hp = devserver::kHp,
                          .Duration = song->length,
                          .PlayTypeValue = int(PlayType::Bf),
                          .GameConfig = devserver::LookOf(*song)}};
  loaded.assets->chart = StageJsonParser::ParseFromJsonString(platform::ReadFile(folder + version->chart));
  loaded.assets->music = platform::ReadAudio(folder + "music.mp3");
  loaded.assets->Of<Bundle>() = ReadBundle("stage");
  SceneHelper::OneSongOnly = true;
  SEPlayer::Instance().LoadClips(platform::ContentDirectory() + "/sounds");
  return loaded;
}

PlayerInfoModel Player(const std::string& name, const std::vector<std::string>& singers, const std::string& arrival) {
  UserModel user{.ScreenName = name};
  for (const std::string& singer : singers) {
    RoleModel role{.Rid = singer, .AnimationAsset = Publish("roles/" + singer)};
    const std::string wins = "wins/" + singer;
    if (platform::FileExists(platform::PackageDirectory() + "/assets/bundles/" + wins + "/kill_effect_config.json"))
      role.WinAction = WinActionModel{.Type = 1, .AnimationAsset = Publish(wins)};
    user.BattleBFs.push_back(role);
  }
  user.EntryEffects = {EntryEffectModel{.EFID = arrival, .Animation = Publish("effects/" + arrival)}};
  PlayerInfoModel player;
  player.User = user;
  return player;
}

}  // namespace

RemoteLocationModel Publish(const std::string& folder) {
  const std::string file = platform::TemporaryDirectory() + "/" + platform::Md5(folder);
  platform::WriteFile(file, platform::PackDirectory(platform::PackageDirectory() + "/assets/bundles/" + folder));
  return {.URLStr = "file://" + file, .MD5 = platform::Md5OfFile(file)};
}

void PrepareSong(const std::string& name, const std::string& difficulty) {
  Loaded loaded = LoadSong(name, difficulty);
  StageModel stage;
  stage.MetaModel = loaded.stage;
  Play play(stage, loaded.stage.Sid);
  play.GiveHp("");
  play.assets = loaded.assets;
  Play::Begin(std::move(play));
}

void PrepareBattle(const std::string& name, const std::string& difficulty, int singers, const std::string& theme) {
  const struct {
    const char* name;
    std::vector<std::string> roles;
    const char* arrival;
  } cast[kMostSingers] = {
      {"Ana", {"rain_fox", "midnight_cook"}, "tram_stop"}, {"Wheel Racer", {"wheel_racer"}, "trapdoor"},
      {"Stilt Walker", {"stilt_walker"}, "lights_on"},     {"Deep Diver", {"deep_diver"}, "high_tide"},
      {"Snail Porter", {"snail_porter"}, "gull_post"},     {"Sunday Hedge", {"sunday_hedge"}, "trapdoor"},
      {"Midnight Cook", {"midnight_cook"}, "lights_on"},   {"Old Porter", {"snail_porter_ex2"}, "high_tide"},
      {"Tall Hedge", {"sunday_hedge_ex3"}, "gull_post"}};
  const Loaded loaded = LoadSong(name, difficulty);
  std::mt19937 dice(std::random_device{}());
  const auto match = std::make_shared<Match>();
  match->stage = loaded.stage;
  match->assets = loaded.assets;
  const bool many = singers > 6;
  for (int i = 0; i < singers; ++i) {
    const auto& [who, roles, arrival] = cast[i];
    Fighter fighter{.id = "singer" + std::to_string(i),
                    .name = who,
                    .side = i % 2 && !many ? PlayType::Boss : PlayType::Bf,
                    .place = many ? i : i / 2,
                    .card = Player(who, roles, arrival)};
    if (i > 0)
      fighter.record = std::make_shared<HitRecord>(
          FromJson<HitRecord>(WriteJson(devserver::Sing(loaded.stage.Sid, fighter.side, kSkill, dice))));
    match->fighters.push_back(std::move(fighter));
  }
  if (many) {  // against the Lull, which misses nothing
    BattleTeam lull{.roles = {{.role = {.Rid = "BOSS_lull"},
                               .figure = {.prefab = Template::Take(*loaded.assets->Of<Bundle>(), "BOSS_lull")}}}};
    match->fighters.push_back(
        {.name = "The Lull", .side = PlayType::Boss, .team = std::make_shared<BattleTeam>(std::move(lull))});
    match->shown = match->fighters.size() - 1;
  }
  match->sides = {{PlayType::Boss, {"Sea"}}, {PlayType::Bf, {"Street"}}};
  match->report = [](Json) -> Task<Json> { co_return Json::Object{{"result", int(NotBeaten(*Match::Current))}}; };
  match->next = [singers] { platform::LoadScene(singers > 2 ? "BattleEnd" : "VersusPlayRoomEnd"); };
  AppConfigManager::Use(devserver::MechanicNumbers());
  if (!theme.empty()) AddTheme(*match, theme, devserver::SongOf(match->stage.Sid)->phases);
  Match::Current = match;
}

}  // namespace game
