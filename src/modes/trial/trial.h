#pragma once
// The gods' trial. Whoever has climbed highest is a god: for some days gods record a song each, then everybody else sings
// against them, one after the other, up a lighthouse.

#include "battle/match.h"
#include "foundation/singleton.h"
#include "models/reward.h"
#include "platform/tree/view.h"

namespace game {

struct TrialEntry {  // of the season's reply
  enum Phase { Waiting = 1, Picking, Playing };
  enum Pick { NotPicked = 1, NotSubmitted, HasSubmitted, NoneLeft };
  std::string id;
  int phase = Waiting, pick = 0;
  int64_t end = 0, pick_end = 0;  // of the phase; of the time in which gods may record
  int levels = 0, finished = 0;
  Rewards left;  // that the player can still win
  void Json(JsonFields& f);
  static std::optional<TrialEntry> Now();  // none: there is no trial
};

struct TrialRecord {
  std::vector<std::optional<RoleModel>> singers;
  std::optional<ArrowModel> arrow;
  std::optional<ClickEffectModel> click_effect;
  std::vector<int> marks;  // points, a star each
  std::string process;     // the id of what the god did
  void Json(JsonFields& f);
};

struct TrialLevel {  // what a god has recorded, and how the player stands against it
  std::string id;
  StageMetaModel stage;
  PlayerInfoModel god;
  TrialRecord record;
  RemoteLocationModel asset;
  platform::Json skills;  // of the god
  int likes = 0, dislikes = 0;
  std::vector<Rewards> star_rewards;
  Rewards first_win;
  int best = 0, stars = 0;
  std::optional<int> Rating() const;   // percent; none: nobody has voted
  Rewards Prizes(int from = 0) const;  // for all stars, or for those after so many
  Rewards Left() const { return Prizes(stars); }
  std::optional<int> NextMark(int score) const;  // in a song; those of stars already won don't count again
  void Rise(int to_stars, int to_score);
  void Json(JsonFields& f);
};

struct Lighthouse {  // GET /korvandel/battle/trial/list
  std::string trial;
  int64_t end = 0;
  std::vector<TrialLevel> levels;  // the lowest first
  size_t Reached() const;          // the next one to win; all are won: their number
  void Json(JsonFields& f) { f("levels", levels); }
};

// Each play is a match, and a climb or a god's recording is a loop around them.
class TrialRun : public Singleton<TrialRun> {
 public:
  void Climb(size_t from) { run_ = ClimbFrom(from); }

  enum class Choice { Back, Again, Next, Discard };
  Choice choice{};        // on the result's page
  Lighthouse lighthouse;  // as it was loaded last
  size_t level = 0;       // that is sung, or was
  Task<bool> Load();      // false: there is none, and the player has been told
  TrialLevel& Level() { return lighthouse.levels.at(level); }

 private:
  Task<> ClimbFrom(size_t first);
  Task<> run_;
};

Task<> ShowTrial();                                        // as its phase wants it
void GoToTower(const char* scene);                         // where climbers or gods choose a floor
std::string TrialOf(const std::optional<UserModel>& god);  // "Trial of Long Echo"
// The god's head, dark until the mark is reached; a star where he has no picture.
void ShowMark(const Object& mark, bool reached, const RoleModel& god);

class TrialMarks : public View {  // a bar with the god's head at each mark
 public:
  void Show(std::vector<int> marks, int score, const RoleModel& god);
  Task<> Rise(int score);  // from there to this one, past head after head

 private:
  void Light(size_t reached);
  Image bar = ui("bar");
  Object heads = ui("heads");
  std::vector<int> marks_;
  RoleModel god_;
  size_t lit_ = 0;  // of them, from the left
};

// Where a score lies on it: the first mark at its beginning, the last one at its end.
float ShareOfMarks(const std::vector<int>& marks, int score);

}  // namespace game
