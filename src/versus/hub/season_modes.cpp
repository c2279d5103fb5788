#include "versus/hub/season_modes.h"

#include "foundation/app_state.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "net/app_config_manager.h"
#include "shell/links.h"

namespace game {
namespace {

constexpr ConfigKey<bool> kMayRefresh{"auto_refresh_season_enable", true, true};

class SeasonModeButton : public View {
 public:
  void Begin(const SeasonMode& of) {
    mode = &of;
    object.SetName(of.key);
    MakeLayout(of.drawing, picture);
    name = I18N::Text(of.name);
    Button(object).SetTask([open = of.open] {
      SoundManager::Instance().Play(SoundType::Next);
      return open();
    });
  }
  Period Refresh() {
    const Period now = mode->now();
    object.SetActive(now.state < Period::None);
    if (!object.Active()) return now;
    const bool open = now.state == Period::Open;
    Button(object).SetClickable(open || mode->early);
    picture.SetAlpha(open ? 1 : 0.5f);
    if (std::exchange(until, now.time) == now.time) return now;
    left.Until(now.time, open ? TextKey("time_only") : TextKey("mode_opens_in"));
    if (mode->dress) mode->dress(object);
    return now;
  }

 private:
  const SeasonMode* mode = nullptr;
  Object picture = ui("picture");
  Text name = ui("name");
  TimeLeft left = ui("left");
  int64_t until = 0;
};

class SeasonModes : public Component {
 public:
  std::function<void(int64_t)> stale;

 private:
  void Created() override {
    for (const auto& [key, mode] : SeasonMode::All()) {
      buttons.push_back(Open<SeasonModeButton>(object));
      buttons.back()->Begin(*mode);
    }
  }
  void Frame() override {
    const int64_t now = AppState::ServerTime() / 1000;
    if (std::exchange(second, now) == now) return;
    for (SeasonModeButton* button : buttons) {
      const Period period = button->Refresh();
      if (period.state != Period::Stale || !kMayRefresh() || period.time <= asked) continue;
      if (AppState::ServerTime() < period.time + TimeLeft::kClockError) continue;
      asked = period.time;
      return stale(period.time);
    }
  }
  std::vector<SeasonModeButton*> buttons;
  int64_t second = 0;
  static inline int64_t asked = 0;  // the latest time that a refresh was asked for
};

const Install kLinks([] {
  Links::BattleIsOpen = [](const std::string& name) {
    const SeasonMode* mode = SeasonMode::Find(name);
    return mode && mode->now().state == Period::Open;
  };
});

}  // namespace

void ClosePeriod::Json(JsonFields& f) {
  f("close_ts", close_ts)("refresh_ts", refresh_ts)("next_start_season_id", next_start_season_id);
}

Period PeriodOf(const std::optional<ClosePeriod>& told) {
  const int64_t now = AppState::ServerTime();
  if (!told) return {};
  if (now < told->close_ts) return {Period::Open, told->close_ts};
  if (told->refresh_ts < 1) return {};
  if (now > told->refresh_ts) return {Period::Stale, told->refresh_ts};
  return {AppState::SeasonID() < told->next_start_season_id ? Period::NextSeason : Period::Later, told->refresh_ts};
}

void ShowSeasonModes(Object place, std::function<void(int64_t)> stale) {
  place.Add<SeasonModes>()->stale = std::move(stale);
}

}  // namespace game
