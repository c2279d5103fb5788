#include "meta/tasks/days.h"

#include "foundation/i18n.h"
#include "meta/tasks/task_rows.h"

namespace game {
namespace {

constexpr size_t kLast = 7;

class DayCell : public View {
 public:
  void Show(const TaskModel& day, std::function<Task<>(const TaskModel&)> claim) {
    const bool waiting = day.Status == TaskRewardStatus::CompleteNotReceived;
    number = I18N::TextWithArgs("day_loginreward", {std::to_string(day.Target)});
    number.SetColor(StyleColor(waiting ? "accent" : "quiet"));
    prize->Show(day.Rewards.front());
    prize->ShowState(StateOf(day.Status));
    second->object.SetActive(day.Rewards.size() > 1);
    if (second->object.Active()) second->Show(day.Rewards[1]);
    const Button button(object);
    button.SetTask([=] { return claim(day); });
    button.part()->clickable = waiting;
  }

 private:
  Text number = ui("number");
  ItemSlot *prize = Open<ItemSlot>(ui("prize")), *second = Open<ItemSlot>(ui("second"));
};

}  // namespace

// The layout has the places of the days, in their order.
void DaysView::Show(const std::vector<TaskModel>& days, std::function<Task<>(const TaskModel& day)> claim) {
  for (const Object& place : object.Children()) place.SetActive(false);
  for (size_t i = 0; i < days.size(); ++i) {
    const bool last = days[i].Target == static_cast<int>(kLast);
    if (days[i].Rewards.empty() || (!last && i >= kLast - 1)) continue;
    const Object place = object.Child(static_cast<int>(last ? kLast - 1 : i));
    place.SetActive(true);
    const auto cells = place.AllBelow<DayCell>();
    (cells.empty() ? Open<DayCell>(place) : cells.front())->Show(days[i], claim);
    if (last) return;
  }
}

}  // namespace game
