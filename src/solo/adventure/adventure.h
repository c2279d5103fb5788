#pragma once
// Where the player stands in the adventure, and its chapters as far as they are known. Only the server moves the player
// on, for the report of a section that was won.
//
//   if (co_await Adventure::Instance().Prepare()) Show(Adventure::Instance().Section());

#include <climits>
#include <map>

#include "foundation/singleton.h"
#include "models/adventure.h"
#include "shell/user_profile_manager.h"
#include "solo/results/result_reporter.h"
#include "songs/play.h"

namespace game {

class Adventure : public Singleton<Adventure> {
 public:
  using Chapter = std::shared_ptr<const AdventureChapter>;

  AdventureProgress Place;                  // chapter 0: not known yet
  const AdventureSection* Section() const;  // that is to be played; null after the last one that there is
  const AdventureSection* Setting() const;  // where he is seen: there, or in the last section

  // --- chapters, by their numbers ---

  Chapter Known(int number) const;
  Task<Chapter> Find(int number);  // and those around it; none when there is none, or when it can't be had
  static int First();
  int End() const { return end_; }  // one after the last, as far as known

  // --- a section ---

  Task<bool> Prepare();  // Setting() and its files are on the device; free when they are
  float Bpm = 120;       // of the song that it prepared

  // The latest one played. The server learns of it at once; what it brings is shown at the end of a chapter.
  void Report(const Play& play);
  std::shared_ptr<SingleplayerResultReporter> Result;
  Task<bool> Reported;  // false: it will be sent later, the player has gone home

 private:
  friend class Singleton<Adventure>;
  Adventure();
  Task<bool> Fetch(int centre, int around);
  Task<bool> Tell(bool passed);

  std::map<int, Chapter> chapters_;
  int end_ = INT_MAX;
  std::pair<int, int> prepared_;  // chapter and section
};

}  // namespace game
