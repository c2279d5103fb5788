#pragma once
// Seven days of signing in, one prize each. The seventh is the large one.

#include "models/task.h"
#include "shell/widgets/items.h"

namespace game {

class DaysView : public View {
 public:
  void Show(const std::vector<TaskModel>& days, std::function<Task<>(const TaskModel& day)> claim);
};

}  // namespace game
