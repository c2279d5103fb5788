#include "devserver/task_chains.h"

#include <algorithm>

#include "devserver/mailbox.h"
#include "devserver/prizes.h"

namespace game::devserver {

std::vector<TaskModel> Describe(const Request& request, const Progress& progress, const TaskChain& chain) {
  std::vector<TaskModel> tasks;
  for (const TaskChain::Step& step : chain.steps) {
    TaskModel& task = tasks.emplace_back(TaskModel{.Tid = chain.IdOf(step),
                                                   .Desc = chain.desc,
                                                   .Target = step.target,
                                                   .Finish = std::min(progress.Of(chain.what), step.target),
                                                   .Rewards = {Prize(request, step.prize)},
                                                   .NeedProgress = true});
    if (task.Finish == task.Target) task.Status = TaskRewardStatus::CompleteNotReceived;
    if (progress.claimed.contains(task.Tid)) task.Status = TaskRewardStatus::Received;
  }
  return tasks;
}

TaskGroup Describe(const Request& request, const Progress& progress, const std::vector<TaskChain>& chains,
                   int64_t end) {
  auto group = std::make_shared<BattleActivePointTaskModel::SingleTaskModel>();
  for (const TaskChain& chain : chains) group->TaskModels.push_back(Describe(request, progress, chain));
  group->Expiration = end;
  return group;
}

std::optional<Rewards> Claim(const Request& request, Progress& progress, const TaskChain& chain,
                             const std::string& tid) {
  for (const TaskModel& task : Describe(request, progress, chain)) {
    if (task.Tid != tid || task.Status != TaskRewardStatus::CompleteNotReceived) continue;
    progress.claimed[tid] = true;
    return task.Rewards;
  }
  return std::nullopt;
}

void MailRest(const Request& request, Progress& progress, const TaskChain& chain) {
  std::vector<std::string> prizes;
  for (const TaskChain::Step& step : chain.steps)
    if (progress.Of(chain.what) >= step.target && progress.claimed.emplace(chain.IdOf(step), true).second)
      prizes.emplace_back(step.prize);
  if (!prizes.empty()) SendMail(request, MailLook::Plain, prizes);
}

Progress& Present(const Request& request, Periods<Progress>& periods, int64_t number, const TaskChain& chain) {
  if (const auto* before = periods.Before(number)) MailRest(request, periods.Of(before->number), chain);
  return periods.Of(number);
}

}  // namespace game::devserver
