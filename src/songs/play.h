#pragma once
// A song played alone, as part of a story or of an adventure, too: from the choice to the result. The screens on this
// way hold it:
//
//   Play::Begin({song, sid});
//   const std::shared_ptr<Play> play = Play::Latest;

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "models/adventure.h"
#include "models/locations.h"
#include "models/result.h"
#include "models/role.h"
#include "songs/play_assets.h"

namespace game {

std::string ToReportString(PlayMode mode);  // "free", "story", ...

// What is shown before or after a song.
struct Interlude {
  RemoteLocationModel film;
  std::string file;                       // of the film, once it is loaded
  std::optional<AdventureScene> picture;  // in place of a film
  explicit operator bool() const { return !file.empty() || picture; }
};

struct SingerChallenge {   // a singer who wants to be sung against
  RoleModel enemy, owner;  // owner: whose challenge it is, as he sings for the player
  RoleChallengeModel about;
  int bought_hp = 0;
};

struct Play {
  static std::shared_ptr<Play> Latest;  // an empty one when none was begun, or when the player has left it
  static void Begin(Play play);

  Play() = default;
  Play(StageModel song, std::string sid);
  Play(StoryModel story, std::string sid);      // from its second song on it keeps the results of the latest play
  Play(AdventureChapter chapter, int section);  // a song may come in it twice
  Play(StageModel song, SingerChallenge challenge);
  Play Again() const;  // with all that was loaded

  PlayMode mode = PlayMode::Stage;
  std::optional<StageModel> stage;  // the version that is played; none in an empty play
  std::optional<StageModel> song;   // with all its versions; none in a story
  std::optional<StoryModel> story;
  std::optional<AdventureChapter> chapter;  // of an adventure
  std::optional<SingerChallenge> challenge;
  int section = 0;  // of the chapter, counted from 1
  Interlude before, after;
  std::string id;  // "client_id" of its result

  StageMetaModel Meta() const { return stage ? stage->MetaModel : StageMetaModel(); }
  const StageModel* Next() const;                         // the song of the story after this one, if any
  const AdventureSection* Section() const;                // of the adventure; null in other modes
  bool Passed() const;                                    // it was sung to its end
  PlayType Side() const { return Meta().GetPlayType(); }  // whose notes are the player's
  float Length() const;                                   // ms, until it is over

  void GiveHp(const std::string& bonus);  // those of the stage; a bonus that is a number raises them
  int hp = 0;
  std::map<std::string, int> extra_hp;  // the bonuses, as reports tell them

  std::shared_ptr<PlayAssets> assets = std::make_shared<PlayAssets>();

  std::vector<ResultSummary> results;  // of a story's songs so far, else one
  struct Gains {                       // what the server gave for them, or for a chapter's sections
    int diamonds = 0;
    Rewards rewards;
  };
  std::shared_ptr<Gains> gains = std::make_shared<Gains>();
  ResultSummary Total() const;
  int StoryProgress() const;  // whole percent
};

}  // namespace game
