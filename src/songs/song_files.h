#pragma once
// The chart and the music of a stage: downloaded once, checked at each use, deciphered for the play. Failures throw.

#include <functional>
#include <stop_token>
#include <string>

#include "models/stage.h"
#include "platform/task.h"
#include "songs/beatmap.h"

namespace game {

using Progress = std::function<void(float)>;  // 0 to 1, once a frame while a download runs

// The path of any file of the content host, as it was downloaded into a directory below the player's own.
platform::Task<std::string> FetchChecked(RemoteLocationModel file, std::string directory, Progress progress = nullptr,
                                         std::stop_token stop = {});

platform::Task<BeatmapModel> FetchBeatmap(RemoteLocationModel chart, Progress progress = nullptr,
                                          std::stop_token stop = {});
platform::Task<BeatmapModel> FetchBPMAsync(StageMetaModel stage, Progress progress = nullptr,
                                           std::stop_token stop = {});
// Writes the music to PlayingBPMDPath and gives the file's address. A preload only downloads, and gives "": the file
// may be playing.
platform::Task<std::string> FetchBPMDAsync(StageMetaModel stage, Progress progress = nullptr, bool preload = false,
                                           bool adventure = false, std::stop_token stop = {});

enum class VideoType { Begin, End };
std::string PlayingBPMDPath(bool adventure = false);  // stays after the play, for the menu
std::string PlayingVideoPath(VideoType type);
std::string GetFullPathForSavedTemp(const std::string& file_name);  // its address, whether it exists or not

}  // namespace game
