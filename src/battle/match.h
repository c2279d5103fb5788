#pragma once
// One battle, from the moment its players are known until the next one begins: who plays what, when it starts, who is
// told its result. Rooms make it, the battle's scene plays it.

#include <functional>
#include <memory>
#include <optional>

#include "battle/record.h"
#include "foundation/app_state.h"
#include "models/player.h"
#include "models/versus.h"
#include "platform/data/digest.h"
#include "platform/tree/object.h"
#include "realtime/play_link.h"
#include "songs/play_assets.h"

namespace game {

class Actor;
struct BattleTeam;

enum class Presence { Here, Slow, Away, Left };  // how well a live player is connected; who left doesn't return

struct Spot {  // of a singer on his side, from where one stands who is alone; mirrored on the left
  Vec2 by;
  float scale = 1;
  int order = 0;  // the higher ones stand in front
};

struct Fighter {
  std::string id, name;                     // of the player; none: the computer
  PlayType side = PlayType::Bf;             // Boss stands left and plays the notes of BOSS; Bf right, those of BF
  int place = 0;                            // on its side, until somebody has points
  bool called = false;                      // as a god; see Helps()
  WorldFaction faction{};                   // for which it fights in the season
  std::optional<Spot> spot;                 // none: beside the others of its side
  PlayerInfoModel card;                     // as others see him
  std::string part;                         // below his name on his card; none: whom he sings as
  std::optional<int> arena_wins;            // on his card, in place of his rank
  std::shared_ptr<const BattleTeam> team;   // the characters that it brought
  std::string process;                      // the id of its record, until that is loaded
  std::shared_ptr<const HitRecord> record;  // what it did, if it is recorded
  bool live = false;                        // its hits come over the network
  float worth = 1;                          // of its points, on the bar between both scores
  float loaded = 0;                         // share; by its room, or by what the loading screen pretends
  Presence presence{};                      // by its room
  Tally tally;                              // of the song; see Battle::TallyOf()
  int reached = 0;                          // ms of the song: the latest note that it sang or missed
  std::map<int, int> phase_points;          // by phase
  int role = 0;                             // which of its characters plays
  Ref<Actor> actor;                         // none in a battle without a screen
  int NextRole(int after) const;
  int NextRole() const { return NextRole(role); }
};

struct StartPlan {  // ms, one after the other from the match's start on
  static constexpr int kBeats = 4;
  int64_t entry = 0, classes = 0, beats = 0;  // entry effects and 1800 more, if any; the classes; four beats
  int64_t Countdown() const { return entry + classes; }
  int64_t Music() const { return Countdown() + beats + 1016; }  // also the "client_offset" of room messages
};

struct Phase {             // a part of the song that is won by itself
  int start = 0, end = 0;  // ms of the song
  Json about;              // as the server tells it
};

struct SideLook {  // how the board shows a side of several singers
  std::string name;
  std::optional<Color> color;  // none: that of its lanes
  Color border{0, 0, 0, 0};    // around its name
};

// The server's, without the jumps that the device's date makes.
std::function<int64_t()> SteadyClock();

struct Match {
  static inline std::shared_ptr<Match> Current;  // the latest one; none before the first

  std::string report_id = platform::PlainRandomId();  // its "client_id"
  PlayMode mode = PlayMode::MatchOffline;
  std::string page = "game_room";                                  // of the song, in traces
  std::string label = "battle";                                    // of its mode, in traces
  std::shared_ptr<const VSSeasonModel> season = AppState::Season;  // as it was when the match was made
  StageMetaModel stage;                                            // the song, with the player's side
  std::shared_ptr<PlayAssets> assets;                              // once they are loaded
  Json detail;  // NPCs, win conditions, ...; whoever needs a part reads it
  Kept loaded;  // what the mechanics of its season and mode need
  Json room;    // for the report; null: none
  std::vector<Phase> phases;
  std::vector<Fighter> fighters;       // complete before the play; then they keep their places
  size_t self = 0, shown = 1;          // shown: whose hits play the rival's notes on the lanes, see RivalToShow()
  std::map<PlayType, SideLook> sides;  // none: like its first singer
  bool by_score = false;               // whoever leads his side stands in front of the others
  std::function<int(const Match&, PlayType side)> points;  // what counts for a side; none: the sum of who sings for it
  int span = 0;                                            // points ahead that are the whole bar; none: by the song
  bool bare = false;                                       // of the song's backgrounds: the room brings its own
  std::function<Task<>(Object more)> wait;                 // all is loaded, and the song waits for it. None: it begins
  std::function<Task<>(Object screen)> hold;               // the song waits for it when he comes back. None: it goes on
  bool free_touches = false;  // touches without a note move the character, at the others, too

  StartPlan plan;
  std::optional<int64_t> start;  // by `clock`
  std::function<int64_t()> clock = SteadyClock();
  std::shared_ptr<PlayLink> live;  // none: nobody is live
  bool slow = false;               // a line is too slow for the rival's notes to be seen
  int rounds = 0;                  // after the song, so far

  // What differs between the roads into a battle. `load` runs on the loading screen, where `more` has room for what a mode
  // asks meanwhile, as for `wait`, and ends when the song may begin; without it LoadMatch() does. `report` brings the final result, however
  // often the link breaks; a refusal it shows itself, and leaves.
  std::function<Task<>(Object more, std::function<void(float share)> progress)> load;
  std::function<void(Json play)> keep = [](Json) {};  // until it is reported, in case the player never comes back
  std::function<Task<Json>(Json play)> report;
  std::function<void()> next;                                       // after the battle: result, next round, ladder
  std::function<void(std::exception_ptr why)> leave = [](auto) {};  // none: the player has left
  Json played;                                                      // what `report` told, without the record
  Json result;                                                      // that `report` brought; null: none, or refused

  Json::Object Trace() const;                    // of the song, for the server's log
  void Leave(std::exception_ptr why = nullptr);  // once: by "ok" on the result page, or why it couldn't be loaded
  void TakeAssets(const Match& before);          // the same song once more: its files, and who sings again
  Fighter& Self() { return fighters[self]; }
  Fighter* Find(const std::string& id);  // null: nobody of this id
  int PhaseAt(int ts) const;             // -1: none
  int FullScore() const { return stage.CurrentDifficulty() * 1000; }
};

int SideScore(const Match& match, PlayType side);  // what the board compares
int SingersOf(const Match& match, PlayType side);
bool Helps(const Match& match, const Fighter& fighter);  // a called god, who stands apart from those he sings with
bool Crowded(const Match& match, PlayType side);         // more sing for it than a team has
Color ColorOf(const Match& match, PlayType side);
// Who stands in the light: the player himself, or who is shown. Null: nobody sings for this side.
const Fighter* InFront(const Match& match, PlayType side);
std::vector<const Fighter*> Standing(const Match& match);  // the best first, equal scores by name
// The present one while his line is good; else who ranks highest of those with a good one, or of all.
size_t RivalToShow(const Match& match);

// From the loading screen to the end of the result page: the rounds of a run are a loop around it. Brings why the match could
// not be loaded.
Task<std::exception_ptr> PlayThrough(std::shared_ptr<Match> match);

}  // namespace game
