#pragma once
// Tasks that go on where the last one has ended: three wins, then ten, then twenty-five.

#include "devserver/periods.h"
#include "devserver/progress.h"
#include "models/task.h"

namespace game::devserver {

struct TaskChain {
  struct Step {
    int target;
    const char* prize;  // see prizes.h
  };
  const char *id, *desc;
  Counts what;
  std::vector<Step> steps;
  std::string IdOf(const Step& step) const { return std::string(id) + "_" + std::to_string(step.target); }
};

std::vector<TaskModel> Describe(const Request& request, const Progress& progress, const TaskChain& chain);
using TaskGroup = std::shared_ptr<BattleActivePointTaskModel::SingleTaskModel>;
TaskGroup Describe(const Request& request, const Progress& progress, const std::vector<TaskChain>& chains, int64_t end);
// What the task pays; none when nothing is due.
std::optional<Rewards> Claim(const Request& request, Progress& progress, const TaskChain& chain,
                             const std::string& tid);

// What the chain has brought and nobody has taken comes by mail.
void MailRest(const Request& request, Progress& progress, const TaskChain& chain);
// Of this period, once the last one's rest is in the mail.
Progress& Present(const Request& request, Periods<Progress>& periods, int64_t number, const TaskChain& chain);

}  // namespace game::devserver
