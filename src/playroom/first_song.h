#pragma once
// Explains the newcomer's song while it is sung: the rival says in a few words what each turn is about, the keys show
// their letters, and a lamp of the quay lights up for each of the player's turns. The song waits at the first notes
// until they are sung.

#include "platform/tree/view.h"
#include "playroom/core/timeline.h"
#include "songs/audio_player.h"

namespace game {

class FirstSong : public platform::View {
 public:
  FirstSong(AudioPlayer& music, const Timeline& song);
  double Time() const;  // of the song, in ms: it never passes a note that it waits for
  void Follow();        // each frame in which the song is played

 private:
  void Created() override;
  void BeginTurn();
  void Wait(const Note& note);
  void GoOn(const Note& sung);

  struct Turn {
    double end = 0;    // ms
    bool own = false;  // the player sings, alone or with the rival
  };
  std::vector<Turn> turns_{{}};  // the first one is the time before the song
  size_t turn_ = 0;
  int lamps_lit_ = 0;
  const Note* next_ = nullptr;  // the player's next note, while the song would wait for it
  bool waits_ = false;
  int in_time_[2] = {};  // taps and holds that were sung without waiting

  AudioPlayer& music_;
  const Timeline& song_;
  platform::Object bubble = ui("bubble"), letters = ui("letters"), here = ui("here");
  platform::Text words = ui("words");
};

}  // namespace game
