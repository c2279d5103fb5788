#include "solo/adventure/chapter_window.h"

#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
using namespace platform;

namespace {

constexpr double kSlideSeconds = 0.25;

void Tap(const char* label) {
  SEPlayer::Instance().PlayOneShot("SE_Tap");
  Tracker::Send("v2_adventure_home", label);
}

}  // namespace

void ChapterWindow::Created() {
  mask.SetActive(false);
  closed_ = sheet.Position().y;
  for (const Button& button : {toggle, mask}) button.OnClick([this] { Slide(!open_); });
  previous.OnClick([this] { Step(-1); });
  next.OnClick([this] { Step(1); });
  DragItem* swipe = sheet.Add<DragItem>();
  swipe->ToRight = [this] { Step(-1); };
  swipe->ToLeft = [this] { Step(1); };
}

void ChapterWindow::ShowNothing() { object.SetActive(false); }

void ChapterWindow::Show(int chapter_number) {
  const Adventure& adventure = Adventure::Instance();
  const auto chapter = adventure.Known(chapter_number);
  if (!chapter) return;
  shown_ = chapter_number;
  object.SetActive(true);
  const AdventureProgress place = adventure.Place;
  const bool done = shown_ < place.ChapterIndex, here = shown_ == place.ChapterIndex;
  previous.SetActive(shown_ > Adventure::First());
  next.SetActive(shown_ + 1 < adventure.End());
  number = I18N::TextWithArgs("adventure_chapter", {std::to_string(shown_ - Adventure::First() + 1)});
  title = chapter->Title;
  Pictures::Load(cover, chapter->Cover, {}, cover.Parent().Size());
  const int passed = here ? place.SectionIndex - 1 : 0;
  bar->Show(*chapter, done ? int(chapter->Sections.size()) : passed, here);
  prize->object.SetActive(!chapter->Rewards.empty());
  if (chapter->Rewards.empty()) return;
  prize->Show(chapter->Rewards.front());
  prize->ShowState(done ? "received" : "");
}

void ChapterWindow::Open(int chapter_number) {
  if (!open_) Slide(true);
  Show(chapter_number);
}

// Closed, it is about the player's own chapter again.
void ChapterWindow::Slide(bool open) {
  if (moving_.Playing()) return;
  if (open) Tap("click_chapter_window");
  open_ = open;
  mask.SetActive(open);
  mask.SetAlpha(0);
  FadeTo(mask, 1, kSlideSeconds);
  RotateTo(toggle.Find("arrow"), open ? 180 : 0, kSlideSeconds);
  const float way = open ? sheet.Size().y - toggle.Size().y : 0;
  moving_ = MoveYTo(sheet, closed_ + way, kSlideSeconds, Ease::OutCubic);
  if (!open) Show(Adventure::Instance().Place.ChapterIndex);
}

Task<> ChapterWindow::Step(int way) {
  if (!Ready()) co_return;
  Tap(way < 0 ? "chapter_window_click_left" : "chapter_window_click_right");
  const int wanted = shown_ + way;
  const auto found = co_await Adventure::Instance().Find(wanted);
  if (!open_) co_return;
  if (found) Show(wanted);
  else (way < 0 ? previous : next).SetActive(false);
}

}  // namespace game
