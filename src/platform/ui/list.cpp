#include "platform/ui/list.h"

#include <algorithm>

#include "platform/tree/tween.h"

namespace platform {
namespace {
const LayoutKind kList("list", [](Object o) { List{o}; });
}  // namespace

List::List(Object object) : Scroll(object) {
  if (!object) return;
  if (!object.ChildCount()) Object::Make("content", object).Fill();
  if (!object.Get<LayoutGroup>()) object.Add<LayoutGroup>()->SetEnabled(false);  // only holds spacing and padding
  list_ = object.GetOrAdd<ListPart>();
}

float List::Spacing() const { return Get<LayoutGroup>() ? Get<LayoutGroup>()->spacing : 0; }

void CellRow::Place(Object cell, int column, int columns, float gap) {
  const auto all = static_cast<float>(columns), before = static_cast<float>(column);
  cell.SetAnchors({before / all, 0}, {(before + 1) / all, 1});
  cell.SetEdges(gap * before / all, 0, gap * (all - 1 - before) / all, 0);
  cell.SetName(std::to_string(column));
}

// While rows are filled or hidden, the list can't be changed by what they do.
struct ListPart::Pass {
  explicit Pass(ListPart& list) : busy(list.busy_) {
    if (std::exchange(busy, true)) throw std::logic_error("a list's row changes the list while it is filled or hidden");
  }
  ~Pass() { busy = false; }
  bool& busy;
};

void ListPart::Build(int count, float position) {
  const auto& group = *object.Get<LayoutGroup>();
  const bool across = Scroller()->horizontal;
  {
    const Pass pass(*this);
    spacing_ = group.spacing;
    starts_.assign(1, across ? group.left : group.top);
    for (int row = 0; row < count; ++row) starts_.push_back(starts_.back() + source.size(row) + spacing_);
    if (count > 0) starts_.back() -= spacing_;
    for (const Seen& seen : std::exchange(seen_, {})) Drop(seen.object);
  }
  const Object content = Scroller()->Content();
  const float length = starts_.back() + (across ? group.right : group.bottom);
  across ? content.SetWidth(length) : content.SetHeight(length);
  Scroller()->SetOffset(position * Scroller()->Room());
  Update();
}

int ListPart::RowAt(float offset) const {
  const auto after = std::upper_bound(starts_.begin(), starts_.end(), offset);
  const auto count = static_cast<int>(starts_.size()) - 1;
  return std::clamp(static_cast<int>(after - starts_.begin()) - 1, 0, std::max(0, count - 1));
}

void ListPart::JumpTo(int row, float point_of_row, float point_of_view) {
  if (row < 0 || row + 1 >= static_cast<int>(starts_.size())) return;
  const float start = starts_[row], size = source.size(row);
  Scroller()->SetOffset(start + size * point_of_row - Scroller()->ViewLength() * point_of_view);
  Update();
}

void ListPart::Glide(int row) {
  if (row < 0 || row + 1 >= static_cast<int>(starts_.size())) return;
  ScrollPart* scroller = Scroller();
  const float middle = starts_[row] + source.size(row) / 2;
  scroller->speed = 0;
  KillTweens(scroller);
  TweenTo(
      scroller, [=] { return scroller->Offset(); }, [=](float offset) { scroller->Move(offset); },
      std::clamp(middle - scroller->ViewLength() / 2, 0.f, scroller->Room()), 0.3, Ease::OutCubic);
}

// A finger holds the carousel; a flick takes it at least to the next row.
void ListPart::Snap(double every_seconds) {
  constexpr float kFlick = 0.15f;  // s of its speed that count as way
  const auto go_on = [=, this] {
    if (every_seconds <= 0) return;
    next_ = Every(every_seconds, [this] { Glide(Middle() + 2 < static_cast<int>(starts_.size()) ? Middle() + 1 : 0); });
  };
  ScrollPart* scroller = Scroller();
  scroller->drag_began.Subscribe(this, [=, this] {
    KillTweens(scroller);
    next_.Close();
  });
  scroller->drag_ended.Subscribe(this, [=, this] {
    Glide(RowAt(scroller->Offset() + scroller->ViewLength() / 2 + scroller->speed * kFlick));
    go_on();
  });
  go_on();
}

Object ListPart::Row(int row) const {
  for (const Seen& seen : seen_)
    if (seen.row == row) return seen.object;
  return {};
}

void ListPart::Refresh() {
  const Pass pass(*this);
  for (Seen& seen : seen_) Fill(seen);
}
void ListPart::Refresh(int row) {
  const Pass pass(*this);
  for (Seen& seen : seen_)
    if (seen.row == row) Fill(seen);
}

void ListPart::Drop(Object row) {
  if (!row) return;
  row.SetActive(false);
  row.SetName("idle");
  idle_.push_back(row);
}

void ListPart::Fill(Seen& seen) {
  if (!Alive()) return;
  taking_ = seen.object;
  View* view = nullptr;
  Guarded([&] { view = source.view(seen.row); });
  if (!Alive()) return;
  const Object before = std::exchange(taking_, {}), now = view ? view->object : Object();
  if (before && !(before == now)) Drop(before);
  seen.object = now;
  if (!now) return;

  now.SetName(std::to_string(seen.row));
  Node& node = *now.node();
  const bool across = Scroller()->horizontal;
  const auto along = across ? &Vec2::x : &Vec2::y, other = across ? &Vec2::y : &Vec2::x;
  if (node.Size().*other <= 0) {  // a template that does not say how wide it is takes the whole width
    node.anchor_min.*other = 0;
    node.anchor_max.*other = 1;
    node.size_offset.*other = node.position.*other = 0;
  }
  const float size = source.size(seen.row), start = starts_[seen.row];
  node.anchor_min.*along = node.anchor_max.*along = across ? 0 : 1;
  node.size_offset.*along = size;
  node.position.*along = across ? start + node.pivot.x * size : -start - (1 - node.pivot.y) * size;
  now.SetActive(true);
}

void ListPart::Update() {
  if (!Alive()) return;
  const Pass pass(*this);
  view_ = Scroller()->ViewLength();
  const float top = Scroller()->Offset();
  const int count = static_cast<int>(starts_.size()) - 1;
  const int first = RowAt(top), last = count > 0 ? RowAt(top + view_) : -1;
  std::erase_if(seen_, [&](const Seen& seen) {
    const bool away = seen.row < first || seen.row > last;
    if (away) Drop(seen.object);
    return away;
  });
  for (int row = first, place = 0; row <= last; ++row, ++place) {
    if (place < static_cast<int>(seen_.size()) && seen_[place].row == row) continue;
    Seen added{row, {}};
    Fill(added);
    seen_.insert(seen_.begin() + place, added);
  }
}

void ListPart::Late() {
  if (view_ != Scroller()->ViewLength()) Update();
}

}  // namespace platform
