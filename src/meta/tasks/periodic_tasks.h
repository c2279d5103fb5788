#pragma once
// What brings players back: seven days of signing in, and tasks for each day and each week. Their dots are
// "tasks/signin", "tasks/daily" and "tasks/weekly".

#include "foundation/singleton.h"
#include "models/task.h"

namespace game {

enum class PeriodicTaskType { SignIn = 1, Daily, Weekly };

struct SignInDays {
  enum class Kind { Newbie, Repeated };
  std::vector<TaskModel> tasks;  // the target is the number of the day
  Kind kind = Kind::Repeated;
  void Json(platform::JsonFields& f) { f("tasks", tasks)("signin_task_type", kind); }
};

struct PeriodTasks {
  std::vector<TaskModel> rewards;  // for the points of the period; the last one's progress is their number
  std::vector<TaskModel> points;   // what earns them
  int64_t expiration = 0;          // server time, ms
  void Json(platform::JsonFields& f) { f("reward", rewards)("point", points)("expiration", expiration); }
};

struct PeriodicTaskList {
  SignInDays signin;
  PeriodTasks daily, weekly;
  int64_t refresh_ts = 0;  // server time, ms: all of it is old then
  void Json(platform::JsonFields& f) {
    f("signin", signin)("daily", daily)("weekly", weekly)("refresh_ts", refresh_ts);
  }
};

class PeriodicTasks : public Singleton<PeriodicTasks> {
 public:
  Value<PeriodicTaskList> Now;

  Task<> Fetch();  // joins a running one; throws
  bool Fetching() const { return !loading_.Ended(); }
  Task<bool> Refresh();  // for the player who waits: with the mask and the retry dialog
  bool Old() const;      // a new day has begun
  // What it brought, without the points of its own period. Empty when nothing came of it: the player has been told.
  Task<Rewards> Claim(std::string tid, PeriodicTaskType type);

 private:
  Task<> Load();
  void Count(const std::string& tid, PeriodicTaskType type, const Rewards& rewards);
  void ShowDots() const;
  Task<> loading_;
};

void ShowTasks();  // after a look at the server, on the first page where something waits

}  // namespace game
