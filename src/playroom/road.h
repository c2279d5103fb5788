#pragma once
// How each mode of single-player plays goes on from song to song. A mode without a road of its own leads to the result.
//
//   const Road kStory{PlayMode::Story, BringNextSong, TellServer, GoOn};

#include <functional>
#include <memory>
#include <stop_token>

#include "platform/run/registry.h"
#include "platform/run/task.h"
#include "songs/play.h"

namespace game {

struct Road : platform::Registered<Road, PlayMode> {
  using PlayPtr = std::shared_ptr<Play>;
  // Beside the song: the next one comes onto the device. Ends with the play room.
  std::function<platform::Task<>(PlayPtr, std::stop_token)> begun = [](auto, auto) { return platform::Task<>(); };
  std::function<void(PlayPtr)> ended = [](auto) {};  // its result is the play's last one, whatever comes next
  std::function<void(PlayPtr)> go_on = ToResult;     // once what belongs to the song was shown

  static const Road& Of(PlayMode mode);
  static void ToResult(PlayPtr play);
  static void AfterAd(const Play& play, std::function<void()> way);  // the tutorial shows none
};

}  // namespace game
