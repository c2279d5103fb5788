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
  std::function<float(int row)> size;    // height, or width in a horizontal list
  std::function<View*(int row)> view;    // takes it from the list with Take<SongRow>() and fills it
};

class ListPart : public Component {
 public:
  ListSource source;

  void Reload(float position = 0) { Build(source.count ? source.count() : 0, position); }  // 0 top, 1 bottom
  void Clear() { Build(0, 0); }
  void Refresh();  // fills the rows that are seen
  void Refresh(int row);
  void JumpTo(int row, float point_of_row, float point_of_view);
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
  void Created() override { Scroller()->scrolled.Subscribe(this, [this](float) { Update(); }); }
  void Late() override;  // its size may have changed

 private:
  struct Seen { int row; Object object; };
  struct Pass;
  void Build(int count, float position);
  void Update();
  void Fill(Seen& seen);
  void Drop(Object row);
  std::vector<float> starts_{0};  // of each row, and the end of the last
  std::vector<Seen> seen_;        // in order
  std::vector<Object> idle_;
  Object taking_;                 // the row's own view, when it is filled again
  float spacing_ = 0, view_ = 0;
  bool busy_ = false;
};

class List : public Scroll {
 public:
  List() = default;
  explicit List(Object object);

  void SetSource(ListSource source) const { WithList([&](auto& p) { p.source = std::move(source); }); }
  template <class V, class Count, class Fill>
  void Rows(float size, Count count, Fill fill) const {
    WithList([&](ListPart& p) {
      p.source = {[=] { return static_cast<int>(count()); }, [=](int) { return size; }, [=, &p](int row) -> View* {
                    V* view = p.Take<V>();
                    fill(*view, row);
                    return view;
                  }};
    });
  }
  template <class V>
  V* Take() const { return list_ ? list_->Take<V>() : nullptr; }

  void Reload(float position = 0) const { WithList([&](auto& p) { p.Reload(position); }); }
  void Clear() const { WithList([](auto& p) { p.Clear(); }); }
  void Refresh() const { WithList([](auto& p) { p.Refresh(); }); }
  void Refresh(int row) const { WithList([&](auto& p) { p.Refresh(row); }); }
  // At once, so that a point of the row (0 start, 1 end) lies at a point of the view (0 top, 1 bottom).
  void JumpTo(int row, float point_of_row = 0, float point_of_view = 0) const {
    WithList([&](auto& p) { p.JumpTo(row, point_of_row, point_of_view); });
  }
  int RowAt(float offset) const { return list_ ? list_->RowAt(offset) : 0; }
  Object Row(int row) const { return list_ ? list_->Row(row) : Object(); }

 private:
  template <class Change>
  void WithList(Change change) const { if (ListPart* list = list_.Get()) change(*list); }
  Ref<ListPart> list_;
};
template <> inline constexpr const char* kWidgetKind<List> = "list";

}  // namespace platform
