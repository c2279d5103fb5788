#include "models/milestones.h"

#include <algorithm>
#include <utility>

namespace game {

Step StepAt(std::span<const int> targets, int total) {
  Step step;
  for (const int target : targets) {
    step.from = std::exchange(step.to, target);
    if (total < target) return step;
    ++step.reached;
  }
  return step;
}

Milestones::Milestones(std::vector<TaskModel> chain) : tasks(std::move(chain)) {
  if (!tasks.empty()) progress = tasks.back().Finish;
}

const TaskModel* Milestones::Next() const {
  const auto next = std::ranges::find_if(tasks, [&](const TaskModel& task) { return progress < task.Target; });
  if (next != tasks.end()) return &*next;
  return tasks.empty() ? nullptr : &tasks.back();
}

TaskModel Milestones::Part(size_t index) const {
  TaskModel part = tasks.at(index);
  const int start = index == 0 ? 0 : tasks[index - 1].Target;
  part.Target -= start;
  part.Finish = std::clamp(progress - start, 0, std::max(part.Target, 0));
  return part;
}

void Milestones::Reach(int new_progress, TaskRewardStatus status) {
  progress = new_progress;
  for (TaskModel& task : tasks) {
    task.Finish = progress;
    if (task.Target <= progress && task.Status == TaskRewardStatus::Incomplete) task.Status = status;
  }
}

const TaskModel* Current(const std::vector<TaskModel>& chain) {
  const auto open =
      std::ranges::find_if(chain, [](const TaskModel& task) { return task.Status != TaskRewardStatus::Received; });
  if (open != chain.end()) return &*open;
  return chain.empty() ? nullptr : &chain.back();
}

}  // namespace game
