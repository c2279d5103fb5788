#include "meta/tasks/task_rows.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

Task<> ClaimAndShow(Task<Rewards> (*claim)(std::string), std::string tid) {
  co_await ShowRewardsTogether(co_await claim(std::move(tid)));
}

int PointsOf(const TaskModel& task, RewardType type) {
  int points = 0;
  for (const RewardModel& reward : task.Rewards)
    if (reward.GetRewardType() == type) points += reward.Quantity.value_or(0);
  return points;
}

}  // namespace

std::vector<TaskRow> Rows(const std::vector<TaskGroup>& groups) {
  std::vector<TaskRow> rows;
  const auto add = [&](const TaskGroup& group, std::initializer_list<TaskRewardStatus> statuses) {
    const size_t begin = rows.size();
    for (const TaskRewardStatus status : statuses)
      for (const TaskModel& task : group.tasks)
        if (task.Status == status) rows.push_back({group.kind, task, group.expiration, rows.size() == begin});
  };
  for (const TaskGroup& group : groups)
    add(group, {TaskRewardStatus::CompleteNotReceived, TaskRewardStatus::Incomplete});
  for (const TaskGroup& group : groups) add(group, {TaskRewardStatus::Received});
  return rows;
}

const char* StateOf(TaskRewardStatus status) {
  if (status == TaskRewardStatus::CompleteNotReceived) return "claimable";
  return status == TaskRewardStatus::Received ? "received" : "";
}

void TaskCell::Show(const TaskRow& row) {
  const TaskModel& task = row.task;
  const bool done = task.Status == TaskRewardStatus::Received;
  for (const Object& look : looks.Children()) look.SetActive(look.Name() == (done ? "received" : row.kind->look));
  name = task.Desc;
  name.SetAlpha(done ? 0.5f : 1);

  const int paid = PointsOf(task, row.kind->points);
  points = "+" + std::to_string(paid);
  points.Parent().SetActive(paid > 0);
  const auto other = std::ranges::find_if(
      task.Rewards, [&](const RewardModel& reward) { return reward.GetRewardType() != row.kind->points; });
  prize->object.SetActive(other != task.Rewards.end());
  if (other != task.Rewards.end()) prize->Show(*other);

  progress.SetActive(task.NeedProgress);
  left.SetActive(!task.NeedProgress);
  if (task.NeedProgress) {
    progressText = std::to_string(task.Finish) + "/" + std::to_string(task.Target);
    progressBar.SetAmount(static_cast<float>(task.Finish) / static_cast<float>(std::max(task.Target, 1)));
  } else {
    left.Until(row.expiration, TextKey("tasks_reset_in"), TextKey("tasks_expired"));
  }

  received.SetActive(done);
  getButton.SetActive(task.Status == TaskRewardStatus::CompleteNotReceived);
  getButton.SetTask([claim = row.kind->claim, tid = task.Tid] {
    Tracker::Send("v2_holiday_click", "task");
    return ClaimAndShow(claim, tid);
  });
}

}  // namespace game
