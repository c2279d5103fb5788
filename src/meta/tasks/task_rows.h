#pragma once
// Tasks in a list. Whoever has some says of what kind they are, and the rows do the rest:
//
//   constexpr TaskKind kDaily{"short", RewardType::DailyActivePoint, ClaimDaily};
//   TaskList* tasks = Open<TaskList>(ui("tasks"));
//   tasks->Show({GroupOf(kDaily, now.DailyTaskModels, I18N::Text("tasks_daily"))});

#include "foundation/time_left.h"
#include "models/task.h"
#include "platform/ui/list.h"
#include "shell/widgets/items.h"

namespace game {

struct TaskKind {
  const char* look;                         // the child of `looks` that shows: "short", "season"
  RewardType points;                        // what a row says that it pays
  Task<Rewards> (*claim)(std::string tid);  // of its manager; empty when nothing came of it
};
struct TaskGroup {
  const TaskKind* kind;
  std::vector<TaskModel> tasks;
  int64_t expiration = 0;  // server time, ms
  std::string title = "";
};
// Of each chain the task that is open; the last one when all are done.
TaskGroup GroupOf(const TaskKind& kind, const std::shared_ptr<BattleActivePointTaskModel::SingleTaskModel>& period,
                  std::string title = "");

struct TaskRow {
  const TaskGroup* group;
  TaskModel task;
  bool first = false;  // of what its group has open, or has done: a head stands above it
};
// Of each group what can be claimed, then what is running; after all groups what was received.
std::vector<TaskRow> Rows(const std::vector<TaskGroup>& groups);

const char* StateOf(TaskRewardStatus status);  // of a prize, for ItemSlot

class TaskCell : public View {
 public:
  void Show(const TaskRow& row);  // claims, and shows what came; its list follows the manager

 private:
  Object looks = ui("looks"), received = ui("received"), progress = ui("progress"), coin = ui("coin");
  Text name = ui("name"), points = ui("points"), progressText = ui("progressText");
  Image progressBar = ui("progressBar");
  TimeLeft left = ui("left");
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Button getButton = ui("getButton");
};

class TaskList : public View {
 public:
  TaskList();
  void Show(std::vector<TaskGroup> groups);  // stays where the player has scrolled to

 private:
  struct Line {
    const TaskRow* row;
    bool head;
  };
  View* Fill(const Line& line);
  List list = ui("list");
  std::vector<TaskGroup> groups_;
  std::vector<TaskRow> rows_;
  std::vector<Line> lines_;
};

}  // namespace game
