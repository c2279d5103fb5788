#pragma once
// Small things that remind of a season. Each comes at the end of a chain of tasks, by mail.

#include "models/task.h"
#include "platform/ui/list.h"

namespace game {

class KeepsakesPage : public View {  // how far each of them is. Asks the server whenever it comes up
 private:
  void Shown() override;
  void Hidden() override { load.Cancel(); }
  Task<> Load();
  List list = ui("list");
  std::vector<TaskModel> rows;
  Task<> load;
};

}  // namespace game
