#include "social/emoticons/drawer.h"

#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "platform/tree/tween.h"
#include "shell/user_profile_manager.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kColumns = 5, kLargeColumns = 4;
constexpr int kAboveAll = DialogManager::SORTING_ORDER_LIMIT + 8;  // toasts have drawers, too
constexpr double kPause = 0.5;                                     // s between two choices

class ChooseEmoticonDialog : public BaseDialog {
 public:
  const std::shared_ptr<std::optional<EmoticonInfoModel>> chosen = std::make_shared<std::optional<EmoticonInfoModel>>();

 private:
  void Created() override {
    grid->Chosen = [this](const EmoticonInfoModel& emoticon) {
      *chosen = emoticon;
      DismissWithOKSE();
    };
    Emoticons::Instance().Changed.Subscribe(this, [this] { Fit(); });
    Fit();
  }
  void Fit() {
    constexpr float kAround = 196;  // the title and the edges
    panel.SetHeight(kAround + grid->HeightOf(4));
  }

  Object panel = ui("panel");
  EmoticonGrid* grid = Open<EmoticonGrid>(ui("grid"));
};

}  // namespace

// --- the grid ---

void EmoticonCell::Show(const EmoticonInfoModel& emoticon, bool tagged) {
  using State = EmoticonInfoModel::EmoticonState;
  Pictures::Show(cover, emoticon.Cover);
  Button(object).SetGraphicColor(tagged ? StyleColor("raised") : Color{1, 1, 1, 0});
  cover.SetAlpha(tagged && emoticon.State == State::Hidden ? 0.4f : 1);
  pinned.SetActive(tagged && emoticon.State == State::Pinned);
  veiled.SetActive(tagged && emoticon.State == State::Hidden);
  fresh.SetActive(tagged && emoticon.State == State::Default && HintTagHelper::CurrentModel.newEids.Has(emoticon.EID));
}

void EmoticonGrid::Created() {
  Arrange();
  Emoticons& emoticons = Emoticons::Instance();
  emoticons.Changed.Subscribe(this, [this] { Refresh(); });
  if (emoticons.All.empty()) emoticons.Fetch();
  Refresh();
}

void EmoticonGrid::Arrange() {
  const int columns = all_ ? kLargeColumns : kColumns;
  cells.Cells<EmoticonCell>(
      columns, object.Size().x / float(columns), [this] { return shown_.size(); },
      [this](EmoticonCell& cell, int i) {
        cell.Show(shown_[i], all_);
        Button(cell.object).SetClick([this, one = shown_[i]] { Choose(one); });
      });
}

void EmoticonGrid::ShowAll() {
  all_ = true;
  Arrange();
  Refresh();
}

float EmoticonGrid::HeightOf(int most_rows) const {
  constexpr float kGap = 8;
  const int rows = std::clamp((static_cast<int>(shown_.size()) + kColumns - 1) / kColumns, 1, most_rows);
  return float(rows) * (object.Size().x / kColumns + kGap);
}

void EmoticonGrid::Refresh() {
  shown_ = all_ ? Emoticons::Instance().All : Emoticons::Instance().Usable();
  cells.Reload(1 - cells.Position());
}

// A quick finger sends one, not five.
void EmoticonGrid::Choose(const EmoticonInfoModel& emoticon) {
  const double now = UnscaledRunningTime();
  if (!all_ && now < chosen_ + kPause) return;
  chosen_ = now;
  if (Chosen) Chosen(emoticon);
}

// --- the drawer ---

void EmoticonDrawer::Created() {
  place_ = panel.Position();
  panel.MakeCanvas(kAboveAll);
  panel.SetActive(false);
  button.OnClick([this] { SetOpen(!panel.Active()); });
  grid->Chosen = [this](const EmoticonInfoModel& emoticon) {
    if (Chosen) Chosen(emoticon);
    Close();
  };
  FingerDown.Subscribe(this, [this](const Finger& finger) {
    for (Object at = finger.touched; at; at = at.Parent())
      if (at == object) return;
    Close();
  });
}

void EmoticonDrawer::SetOpen(bool open) {
  if (panel.Active() == open) return;
  panel.SetActive(open);
  if (open) {
    panel.SetHeight(24 + grid->HeightOf(3));
    if (!screen_.empty()) Tracker::Send("v2_battle_mode_" + screen_, "show_sticker");
    KeepInside();
    panel.SetScale({1, 0.2f});
    ScaleTo(panel, 1, 0.15, Ease::OutCubic);
  }
  Opened(open);
}

// Towards the middle of the screen: all of it can be reached.
void EmoticonDrawer::KeepInside() {
  constexpr float kEdge = 24;
  panel.SetPosition(place_);
  panel.SetScale(1);
  const float factor = CanvasFactor(), width = ScreenSize().x / factor;
  const Rect shape = panel.LocalRect();
  const float left = (panel.ToScreen() * Vec2{shape.x, 0}).x / factor, right = left + shape.w;
  const float shift = left < kEdge ? kEdge - left : std::min(0.f, width - kEdge - right);
  const bool above = (object.ToScreen() * Vec2{}).y < ScreenSize().y / 2;
  panel.SetPosition({place_.x + shift, above ? place_.y : object.Size().y - place_.y - shape.h});
}

void EmoticonDrawer::SendFrom(std::string screen) {
  screen_ = std::move(screen);
  Chosen = [this](const EmoticonInfoModel& emoticon) {
    if (!screen_.empty()) Tracker::Send("v2_battle_mode_" + screen_, "sticker_sent");
    Emoticons::Instance().Send(emoticon);
    NotificationCenter::ShowEmojiMulti(emoticon, UserProfileManager::Instance().GetCurrentPlayerID().value_or(""));
  };
}

// --- the sheet ---

Task<std::optional<EmoticonInfoModel>> ChooseEmoticon(std::string title) {
  auto* dialog = DialogManager::GetDialog<ChooseEmoticonDialog>();
  const auto chosen = dialog->chosen;
  dialog->SetTitle(title);
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  co_return *chosen;
}

}  // namespace game
