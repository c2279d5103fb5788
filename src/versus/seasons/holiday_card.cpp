// The festival among the modes of the season: what it is called and looks like comes with it. The next one is announced.

#include "meta/holiday/holiday.h"
#include "songs/pictures.h"
#include "versus/hub/season_modes.h"

namespace game {
namespace {

bool Runs() { return HolidayTimes::Now().Look() && AppState::ServerTime() < HolidayTimes::Now().close_ts; }

Period Now() {
  const HolidayTimes next = HolidayTimes::Next();
  if (Runs()) return {Period::Open, HolidayTimes::Now().close_ts};
  if (!next.Look()) return {};
  return {AppState::ServerTime() < next.open_ts ? Period::Later : Period::Stale, next.open_ts};
}

void Dress(Object card) {
  const auto look = (Runs() ? HolidayTimes::Now() : HolidayTimes::Next()).Look();
  if (!look) return;
  const Text name(card.FindBelow("name")), left(card.FindBelow("left"));
  name.SetText(look->EntryTitle);
  if (const auto color = ParseColor(look->EntryTitleColor)) name.SetColor(*color);
  if (const auto color = ParseColor(look->EntryTimeColor)) left.SetColor(*color);
  Pictures::Show(Image(card.FindBelow("cover")), look->EntryCover.value_or(CoverModel()));
}

const SeasonMode kCard{"holiday", "HolidayCover", "", Now, [] { return ShowHoliday(); }, false, Dress};

}  // namespace
}  // namespace game
