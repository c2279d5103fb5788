#pragma once
// The song that the server gives away each day, and its dialog. Where the server asks for it, a few plays earn it.

#include "foundation/singleton.h"
#include "models/stage.h"

namespace game {

class FreeSong : public Singleton<FreeSong> {
 public:
  std::optional<FreePlayModel> Offer;
  Value<bool> Ready = false;  // there is an offer that can be shown

  Task<bool> Load(int retries = 3);               // unless today's is there; false: there was no answer
  bool Take(std::optional<FreePlayModel> offer);  // from the server; true when it differs from the last one
  Task<bool> Unlock();                            // then it belongs to the player
  bool Due() const;                               // worth a dialog that comes by itself: once a day, once in a run

 private:
  bool stale_ = true;
};

// True when the player closed it, false when he went to play.
Task<bool> ShowFreeSong();
// After a song, if this device has never shown it.
Task<> IntroduceFreeSong();
// After a play that brought the player nearer to it.
void ShowFreeSongProgress(const std::optional<FreePlayModel>& offer);

}  // namespace game
