#include "playroom/gamepad.h"

#include <stdexcept>

#include "platform/bundle.h"
#include "songs/song_files.h"

namespace game {
using namespace platform;

namespace {

using LayoutPtr = std::shared_ptr<const Layout>;

struct Half {
  const char *directory, *part;  // where its bundles are kept, and what is taken out of them
  RemoteLocationModel source;
  LayoutPtr layout;  // the last one loaded
};
Half notes{"/gamepad/arrow", "keyboard_note"}, effects{"/gamepad/clickeffect", "keyboard_effect"};

Task<LayoutPtr> Load(Half* half, std::string id, RemoteLocationModel source, std::stop_token stop) {
  if (half->layout && half->source == source) co_return half->layout;
  LayoutPtr layout;
  if (id == ArrowModel().ArrowID && source.URLStr.empty()) {
    layout = Layout::Find(std::string(half->part) + "_default");
  } else {
    const std::string path = co_await FetchChecked(source, half->directory, nullptr, stop);
    const auto bundle = Bundle::Open(path);
    const auto text = bundle ? bundle->Take(half->part) : std::nullopt;
    if (!text) throw std::runtime_error("the skin has no part " + std::string(half->part));
    layout = std::make_shared<const Layout>(Layout::Parse(half->part, *text));
    layout->Make().Destroy();  // a faulty one fails here, not in the play room
  }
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
