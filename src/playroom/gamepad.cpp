#include "playroom/gamepad.h"

#include "content/remote_resource.h"

namespace game {
using namespace platform;

namespace {

using LayoutPtr = std::shared_ptr<const Layout>;

struct Half {
  ContentPath directory;  // where its bundles are kept
  const char* part;       // what is taken out of them
  std::string id;
  RemoteLocationModel source;
  LayoutPtr layout;  // the last one loaded
};
Half notes{AssetPathCenter::ArrowDirectory, "keyboard_note"};
Half effects{AssetPathCenter::ClickEffectDirectory, "keyboard_effect"};

Task<LayoutPtr> Load(Half* half, std::string id, RemoteLocationModel source, std::stop_token stop) {
  if (half->layout && half->id == id && half->source == source) co_return half->layout;
  LayoutPtr layout;
  if (id == ArrowModel().ArrowID && source.URLStr.empty()) {
    layout = Layout::Find(std::string(half->part) + "_default");
  } else {
    layout = co_await GetItem({source, half->part}, half->directory, stop, &TakeLayout);
    layout->Make().Destroy();  // a faulty one fails here, not in the play room
  }
  half->id = id;
  half->source = source;
  co_return half->layout = layout;
}

}  // namespace

GamePadAppearanceConfig GamePadAppearanceConfig::Default() {
  return {Layout::Find("keyboard_effect_default"), Layout::Find("keyboard_note_default"), {}, {}};
}

Task<GamePadAppearanceConfig> GamePadResourceManager::LoadConfig(std::optional<ArrowModel> arrow,
                                                                 std::optional<ClickEffectModel> click_effect,
                                                                 std::stop_token stop) {
  const ArrowModel note = arrow.value_or(ArrowModel());
  const ClickEffectModel effect = click_effect.value_or(ClickEffectModel());
  const LayoutPtr note_config =
      co_await Load(&notes, note.ArrowID, note.Animation.value_or(RemoteLocationModel()), stop);
  const LayoutPtr effect_config =
      co_await Load(&effects, effect.ClickEffectID, effect.Animation.value_or(RemoteLocationModel()), stop);
  co_return GamePadAppearanceConfig{effect_config, note_config, arrow, click_effect};
}

}  // namespace game
