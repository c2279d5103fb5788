#include "content/remote_resource.h"
#include "meta/holiday/holiday.h"

namespace game {
namespace {

struct PictureOfHoliday : Component {
  std::string name;
  Task<> Start() override {
    const TemplatePtr picture = co_await HolidayPicture(name);
    if (!picture) co_return;
    object.DestroyChildren();
    picture->Make(object);
  }
};
const LayoutWord kHoliday("holiday",
                          [](Object o, const LayoutValue& v) { o.GetOrAdd<PictureOfHoliday>()->name = v.text; });

}  // namespace

Task<TemplatePtr> HolidayPicture(std::string name) {
  const HolidayTimes now = HolidayTimes::Now();
  const auto grounds = now.Grounds();
  const auto pack = grounds && grounds->BackgroundPack ? grounds->BackgroundPack->RemoteLocation() : std::nullopt;
  if (!pack || AppState::ServerTime() >= std::max(now.close_ts, now.introduce_close_ts)) co_return nullptr;
  co_return (co_await DropError(GetItem({*pack, name}, AssetPathCenter::HolidayTextureDirectory))).value_or(nullptr);
}

}  // namespace game
