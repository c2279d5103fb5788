#pragma once
// Rising targets over one counter: the levels of a pass, the points of a day, the wins of a season.

#include <span>

#include "models/task.h"

namespace game {

struct Step {
  int reached = 0;       // how many targets; a total that equals one reaches it
  int from = 0, to = 0;  // the totals between which the next one lies; once all are reached, the last
};
Step StepAt(std::span<const int> targets, int total);

// A chain of tasks, each of which pays at a higher progress.
struct Milestones {
  std::vector<TaskModel> tasks;
  int progress = 0;

  Milestones() = default;
  explicit Milestones(std::vector<TaskModel> chain);
  int Total() const { return tasks.empty() ? 0 : tasks.back().Target; }
  const TaskModel* Next() const;                          // the first beyond the progress, else the last
  TaskModel Part(size_t index) const;                     // as a task that begins where the one before it ends
  void Reach(int new_progress, TaskRewardStatus status);  // of those that were incomplete until now
};

// The first of a chain that wasn't received, else the last.
const TaskModel* Current(const std::vector<TaskModel>& chain);

}  // namespace game
