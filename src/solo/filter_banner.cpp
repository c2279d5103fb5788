#include "solo/filter_banner.h"

#include "foundation/entry_icon_helper.h"
#include "platform/system/device.h"
#include "platform/tree/tween.h"
#include "telemetry/tracker.h"

namespace game {

void FilterBanner::Created() {
  clickButton.OnClick([this] {
    Tracker::Send("v2_home_song_list", "click_promote_banner");
    const std::string& page = entry_.OpenUrl;
    if (page.starts_with("https://") || page.starts_with("http://")) OpenAddress(page);
  });
}

void FilterBanner::Refresh(EntryModel entry) {
  if (entry.id != entry_.id) front_ = 0;
  entry_ = std::move(entry);
  showing_.Cancel();
  showing_ = Render();
}

Task<> FilterBanner::Render() {
  clickButton.SetActive(false);
  try {
    co_await EntryIconHelper::LoadIcon(entry_.Covers);
  } catch (const std::exception&) {
    ReportError(std::current_exception());  // those that are there will do
  }
  std::vector<TexturePtr> covers;
  for (const std::string& url : entry_.Covers)
    if (TexturePtr cover = EntryIconHelper::GetIconByUrl(url)) covers.push_back(std::move(cover));
  clickButton.SetActive(true);
  if (covers.empty()) co_return;
  for (;; ++front_) {
    KillTweens(bg1);
    bg1.SetTexture(covers[front_ % covers.size()]);
    bg1.SetColor({});
    if (covers.size() == 1) co_return;
    bg2.SetTexture(covers[(front_ + 1) % covers.size()]);
    co_await Delay(3000);
    co_await AlphaTo(bg1, 0, 1);
  }
}

}  // namespace game
