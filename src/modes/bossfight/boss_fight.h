#pragma once
// Three singers against the boss of the week. Who is alone in his room may be the boss himself, against three others.

#include "battle/goal.h"
#include "models/task.h"
#include "online/room.h"
#include "versus/summon/summon.h"

namespace game {

struct BossAssault {  // what it brings to be the boss
  int64_t round_task_reset_ts = 0;
  std::vector<TaskModel> win_tasks, round_tasks;  // of the season, of the week
  std::string description;
  void Json(JsonFields& f);
};
struct BossRound {
  std::vector<RoleModel> bosses;  // of this week
  std::string description;
  std::optional<BossAssault> assault;  // none: nobody can be the boss
  int64_t refresh_ts = 0;              // when the next ones come
  void Json(JsonFields& f);
};

class BossFight : public Mode {
 public:
  static BossFight* In(const Room& room);  // none: its mode is another
  Value<BossRound> round;
  Task<> Refresh();                               // leaves the old one when it fails
  SummonEntry god;                                // who is sung to sleep here: what he costs, and what he leaves
  bool was_boss = false;                          // in the latest battle: his tasks have moved on
  static inline std::optional<RoleModel> wanted;  // by the link that led here

 private:
  const ModeRow& Row(const GameStartInfo& info) const override;
  void Joined(const Json& reply) override;
  void Cast(Match& match, const std::vector<RoomPlayer>& players) override;
  Task<> Load(std::shared_ptr<Match> match, std::stop_token stop) override;
  Task<> Follow();
  StageMetaModel others_;  // what the other side sings
  std::string room_;
  Task<> follow_;
};

struct OtherChart : BeatmapModel {};  // in Match::loaded: of the other side, where that has one of its own

bool PlayerIsBoss(const Match& match);
bool SingTogether(const Match& match, const WinCondition& goal);  // else the best of them counts
// What counts for each side: the players' points, or the best one's. A boss without a player comes as far as the condition
// asks for, at the end of his song.
int BossFightPoints(const Match& match, const WinCondition& goal, PlayType side);
// Where the head of one of so many singers, so wide, stands on the bar, whose part behind the front is so wide: the further
// back, the more he trails. Where that is little they stand closer.
float BehindFront(size_t place, size_t singers, int points, int best, float room, float head);

}  // namespace game
