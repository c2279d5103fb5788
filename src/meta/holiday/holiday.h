#pragma once
// A festival: an activity of the season with a dialog of its own, which comes in a bundle. So a new one needs no code, only
// the bundle and an entry "holiday_activity" of the dynamic configuration. Below `tabs` and `pages` the dialog's layout has
// those pages that the festival needs, in its order, by the names of their kinds:
//
//   const HolidayPageKind kStall{"stall", [](Object place) -> HolidayPage* { return place.Add<StallPage>(); }};

#include "meta/activity/activity.h"
#include "models/dynamic_config.h"
#include "platform/run/registry.h"

namespace game {

Activity& Holiday();  // its tasks, days, wheel and stall. Dots: "holiday/tasks", "holiday/signin", "holiday/wheel"

struct HolidayTimes {  // of this one, or of the next; ms by the server's clock
  std::string id;
  int64_t open_ts = 0, close_ts = 0, introduce_close_ts = 0;
  void Json(JsonFields& f);
  static HolidayTimes Now(), Next();
  std::optional<HolidayActivityModel> Look() const;  // none: the player hears nothing of it
  std::optional<HolidayBackgroundReplacementModel> Grounds() const;
};

// What a festival puts in the place of others' pictures, by their names: "vs_panel_bg", "bossfight_top_bg". None when it
// has none, or is over. In a layout:  object banner fill holiday=teamvs_banner
Task<TemplatePtr> HolidayPicture(std::string name);

class HolidayPage : public View {
 public:
  virtual Task<> Load() = 0;  // whenever it is opened, before it shows. It may throw
};
struct HolidayPageKind : Registered<HolidayPageKind> {
  HolidayPage* (*open)(Object place);
};

// "": where something waits. Ends when the dialog is closed.
Task<> ShowHoliday(std::string page = "");

}  // namespace game
