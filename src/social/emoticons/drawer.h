#pragma once
// Where the player chooses an emoticon: in a drawer beside something, or in a sheet.
//
//   EmoticonDrawer* drawer = Open<EmoticonDrawer>(ui("emoticons"));
//   drawer->SendFrom("game_room");                                     // to the room that he is in
//
//   if (const auto chosen = co_await ChooseEmoticon()) ...

#include "platform/ui/list.h"
#include "social/emoticons/emoticons.h"

namespace game {

class EmoticonCell : public View {
 public:
  void Show(const EmoticonInfoModel& emoticon, bool tagged);  // tagged: whether it is pinned, hidden or new

 private:
  Image cover = ui("cover");
  Object pinned = ui("pinned"), veiled = ui("veiled"), fresh = ui("fresh");
};

class EmoticonGrid : public View {  // the owned ones, in their order
 public:
  std::function<void(const EmoticonInfoModel&)> Chosen;
  void ShowAll();  // the hidden ones, too, and how each is filed
  void Refresh();
  float HeightOf(int most_rows) const;  // that they need

 private:
  void Created() override;
  void Arrange();
  void Choose(const EmoticonInfoModel& emoticon);
  List cells = ui("cells");
  std::vector<EmoticonInfoModel> shown_;
  bool all_ = false;
  double chosen_ = -1;  // when the last one was
};

class EmoticonDrawer : public View {  // a button, and what opens at it
 public:
  std::function<void(const EmoticonInfoModel&)> Chosen;
  Signal<bool> Opened;                // or closed
  void SendFrom(std::string screen);  // its name in traces
  void Close() { SetOpen(false); }

 private:
  void Created() override;
  void Hidden() override { Close(); }
  void SetOpen(bool open);
  void KeepInside();
  Button button = ui("button");
  Object panel = ui("panel");
  EmoticonGrid* grid = Open<EmoticonGrid>(ui("grid"));
  std::string screen_;
  Vec2 place_;  // of the panel, by its layout
};

Task<std::optional<EmoticonInfoModel>> ChooseEmoticon(std::string title);  // in a sheet; none when he closes it

}  // namespace game
