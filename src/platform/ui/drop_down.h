#pragma once
// One of several: a button that shows the choice, and opens the others below it. In a layout:  dropdown rank
//
//   DropDown rank = ui("rank");
//   rank.Offer({{"Bronze", "RankBronze"}, {"Silver", "RankSilver"}});
//   rank.OnChange([this](int choice) { ... });

#include "platform/tree/view.h"

namespace platform {

class DropDownPart : public Component {
 public:
  struct Choice {
    std::string text, drawing = "";  // a layout; none: only the text
  };
  Signal<int> changed;

  void Offer(std::vector<Choice> choices, int chosen);
  int Chosen() const { return chosen_; }

 private:
  void Created() override {
    Button(object).OnClick([this] { Open(); });
  }
  void Hidden() override { list_.Destroy(); }
  void Open();
  void Choose(int choice);
  std::vector<Choice> choices_;
  int chosen_ = 0;
  Object list_;
};

class DropDown : public Widget<DropDownPart> {
 public:
  using Choice = DropDownPart::Choice;
  using Widget::Widget;
  void Offer(std::vector<Choice> choices, int chosen = 0) const {  // says nothing to OnChange
    With([&](auto& p) { p.Offer(std::move(choices), chosen); });
  }
  int Chosen() const { return part() ? part()->Chosen() : 0; }
  void OnChange(std::function<void(int choice)> action) const {
    With([&](auto& p) { p.changed.Subscribe(&p, std::move(action)); });
  }
};
template <>
inline constexpr const char* kWidgetKind<DropDown> = "dropdown";

}  // namespace platform
