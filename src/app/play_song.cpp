#include "app/play_song.h"

#include <algorithm>
#include <stdexcept>

#include "devserver/songs.h"
#include "foundation/sounds.h"
#include "platform/data/bundle.h"
#include "platform/data/files.h"
#include "shell/scene_helper.h"
#include "songs/play.h"

namespace game {

void PrepareSong(const std::string& name, const std::string& difficulty) {
  const auto& songs = devserver::AllSongs();
  const auto song = std::ranges::find(songs, name, &devserver::Song::id);
  if (song == songs.end()) {
    std::string names;
    for (const auto& other : songs) names += " " + other.id;
    throw std::runtime_error("no song '" + name + "'; there are:" + names);
  }
  const auto version = std::ranges::find_if(song->versions, [&](const auto& v) {
    return difficulty.empty() || v.chart == difficulty + ".json" || std::to_string(v.difficulty) == difficulty;
  });
  if (version == song->versions.end()) throw std::runtime_error(name + " has no chart '" + difficulty + "'");

  StageModel stage;
  stage.MetaModel = {.Sid = version->sid,
                     .Aid = song->id,
                     .Title = song->title,
                     .Artist = song->artist,
                     .Difficulty = version->difficulty,
                     .Hp = devserver::kHp,
                     .Duration = song->length,
                     .PlayTypeValue = int(PlayType::Bf),
                     .GameConfig = devserver::LookOf(*song)};
  const std::string folder = platform::ContentDirectory() + "/songs/" + song->id + "/";
  Play play(stage, version->sid);
  play.GiveHp("");
  play.assets->chart = StageJsonParser::ParseFromJsonString(platform::ReadFile(folder + version->chart));
  play.assets->music = platform::ReadAudio(folder + "music.mp3");
  play.assets->Of<platform::Bundle>() = std::make_shared<platform::Bundle>(
      *platform::Bundle::Read(platform::PackDirectory(platform::PackageDirectory() + "/assets/bundles/stage")));
  Play::Begin(std::move(play));
  SceneHelper::OneSongOnly = true;
  SEPlayer::Instance().LoadClips(platform::ContentDirectory() + "/sounds");
}

}  // namespace game
