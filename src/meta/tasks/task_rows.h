#pragma once
// Tasks in a list. Whoever has some says of what kind they are, and the rows do the rest:
//
//   constexpr TaskKind kDaily{"short", RewardType::DailyActivePoint, ClaimDaily};
//   list.Rows<TaskCell>(kTaskCellHeight, [&] { return rows.size(); }, [&](TaskCell& cell, int i) { cell.Show(rows[i]); });

#include "foundation/time_left.h"
#include "models/task.h"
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
};
struct TaskRow {
  const TaskKind* kind;
  TaskModel task;
  int64_t expiration;
  bool first = false;  // of what its group has open, or has done
};
// Of each group what can be claimed, then what is running; after all groups what was received.
std::vector<TaskRow> Rows(const std::vector<TaskGroup>& groups);

const char* StateOf(TaskRewardStatus status);  // of a prize, for ItemSlot

constexpr float kTaskCellHeight = 176;

class TaskCell : public View {
 public:
  void Show(const TaskRow& row);  // claims, and shows what came; its list follows the manager

 private:
  Object looks = ui("looks"), received = ui("received"), progress = ui("progress");
  Text name = ui("name"), points = ui("points"), progressText = ui("progressText");
  Image progressBar = ui("progressBar");
  TimeLeft left = ui("left");
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Button getButton = ui("getButton");
};

}  // namespace game
