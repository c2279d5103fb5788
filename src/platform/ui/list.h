#pragma once
// A list of any length that keeps views only for the rows that are seen. In a layout:  list songs fill spacing=16
//
//   List songs = ui("songs");
//   songs.Rows<SongRow>(176, [this] { return models.size(); }, [this](SongRow& row, int i) { row.Show(models[i]); });
//   songs.Reload();
//
// A row that was seen before keeps what it showed, so whoever fills it sets everything (SetClick, not OnClick), and
// doesn't change the list meanwhile. Rows of several kinds and sizes come from a ListSource. A row's object is named by
// its number: songs/12/play.

#include "platform/ui/scroll.h"

namespace platform {

struct ListSource {
  std::function<int()> count;
  std::function<float(int row)> size;  // height, or width in a horizontal list
  std::function<View*(int row)> view;  // takes it from the list with Take<SongRow>() and fills it
};

class ListPart : public Component {
 public:
  ListSource source;

  void Reload(float position = 0) { Build(source.count ? source.count() : 0, position); }  // 0 top, 1 bottom
  void Clear() { Build(0, 0); }
  void Refresh();  // fills the rows that are seen
  void Refresh(int row);
  void JumpTo(int row, float point_of_row, float point_of_view);
  void Glide(int row);
  void Snap(double every_seconds);
  int RowAt(float offset) const;
  Object Row(int row) const;  // none when it is not seen
  ScrollPart* Scroller() const { return object.Get<ScrollPart>(); }

  // A view that is not in use, or a new one. Only while a row is asked for.
  template <class V>
  V* Take() {
    V* view = taking_ ? taking_.Get<V>() : nullptr;
    for (size_t i = 0; !view && i < idle_.size(); ++i)
      if ((view = idle_[i].Get<V>())) idle_.erase(idle_.begin() + static_cast<long>(i));
    return view ? view : Open<V>(Scroller()->Content());
  }

 protected:
  void Created() override {
    Scroller()->scrolled.Subscribe(this, [this](float) { Update(); });
  }
  void Late() override;  // its size may have changed

 private:
  struct Seen {
    int row;
    Object object;
  };
  struct Pass;
  void Build(int count, float position);
  void Update();
  void Fill(Seen& seen);
  void Drop(Object row);
  int Middle() const { return RowAt(Scroller()->Offset() + Scroller()->ViewLength() / 2); }
  std::vector<float> starts_{0};  // of each row, and the end of the last
  std::vector<Seen> seen_;        // in order
  std::vector<Object> idle_;
  Object taking_;  // the row's own view, when it is filled again
  float spacing_ = 0, view_ = 0;
  bool busy_ = false;
  Scope next_;  // of a carousel
};

// A row of equal cells, which makes a list a grid.
class CellRow : public View {
 public:
  template <class V, class Fill>
  void Show(int columns, int first, int count, float gap, Fill fill) {
    for (int column = 0; column < columns; ++column) {
      const int cell = first + column;
      V* view = object.Child(column).Get<V>();
      if (!view && cell < count) Place((view = Open<V>(object))->object, column, columns, gap);
      if (view) view->object.SetActive(cell < count);
      if (cell < count) fill(*view, cell);
    }
  }

 private:
  static void Place(Object cell, int column, int columns, float gap);
};

class List : public Scroll {
 public:
  List() = default;
  explicit List(Object object);

  void SetSource(ListSource source) const {
    WithList([&](auto& p) { p.source = std::move(source); });
  }
  template <class V, class Count, class Fill>
  void Rows(float size, Count count, Fill fill) const {
    WithList([&](ListPart& p) {
      p.source = {[=] { return static_cast<int>(count()); }, [=](int) { return size; },
                  [=, &p](int row) -> View* {
                    V* view = p.Take<V>();
                    fill(*view, row);
                    return view;
                  }};
    });
  }
  // A grid, as wide as the list. Cell 4 of 3 in a row is prizes/1/1.
  template <class V, class Count, class Fill>
  void Cells(int columns, float height, Count count, Fill fill) const {
    const auto rows = [=] { return (static_cast<int>(count()) + columns - 1) / columns; };
    Rows<CellRow>(height, rows, [=, gap = Spacing()](CellRow& row, int i) {
      row.Show<V>(columns, i * columns, static_cast<int>(count()), gap, fill);
    });
  }
  template <class V>
  V* Take() const {
    return list_ ? list_->Take<V>() : nullptr;
  }

  void Reload(float position = 0) const {
    WithList([&](auto& p) { p.Reload(position); });
  }
  void Clear() const {
    WithList([](auto& p) { p.Clear(); });
  }
  void Refresh() const {
    WithList([](auto& p) { p.Refresh(); });
  }
  void Refresh(int row) const {
    WithList([&](auto& p) { p.Refresh(row); });
  }
  // At once, so that a point of the row (0 start, 1 end) lies at a point of the view (0 top, 1 bottom).
  void JumpTo(int row, float point_of_row = 0, float point_of_view = 0) const {
    WithList([&](auto& p) { p.JumpTo(row, point_of_row, point_of_view); });
  }
  void Glide(int row) const {
    WithList([&](auto& p) { p.Glide(row); });
  }  // to the middle of the view
  // A carousel: it rests on whole rows. With a time it also goes on by itself, and from the last row to the first.
  void Snap(double every_seconds = 0) const {
    WithList([&](auto& p) { p.Snap(every_seconds); });
  }
  int RowAt(float offset) const { return list_ ? list_->RowAt(offset) : 0; }
  Object Row(int row) const { return list_ ? list_->Row(row) : Object(); }

 private:
  template <class Change>
  void WithList(Change change) const {
    if (ListPart* list = list_.Get()) change(*list);
  }
  float Spacing() const;
  Ref<ListPart> list_;
};
template <>
inline constexpr const char* kWidgetKind<List> = "list";

}  // namespace platform
