#pragma once
// The chart, the music and the films of a stage: downloaded once, checked at each use, deciphered for the play. Failures
// throw. The adventure keeps its files apart, see adventure_files.h.

#include "content/downloads.h"
#include "models/stage.h"
#include "songs/beatmap.h"

namespace game {

platform::Task<BeatmapModel> FetchBPMAsync(StageMetaModel stage, Progress progress = nullptr, bool adventure = false,
                                           std::stop_token stop = {});
// Writes the music to PlayingBPMDPath and gives the file's address.
platform::Task<std::string> FetchBPMDAsync(StageMetaModel stage, Progress progress = nullptr, bool adventure = false,
                                           std::stop_token stop = {});
// Only brings them onto the device, and the stage's bundle: another song may be playing.
platform::Task<> Preload(ChapterModel song, std::stop_token stop = {});

enum class VideoType { Begin, End };
// Writes it to PlayingVideoPath and gives that path; "" when there is none.
platform::Task<std::string> FetchVideo(std::string sid, RemoteLocationModel film, VideoType type,
                                       bool adventure = false, std::stop_token stop = {});
std::string PlayingBPMDPath(bool adventure = false);  // stays after the play, for the menu
std::string PlayingVideoPath(VideoType type);

}  // namespace game
