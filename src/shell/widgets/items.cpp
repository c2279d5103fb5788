#include "shell/widgets/items.h"

#include "songs/storaged_sprites_manager.h"

namespace game {

void ItemSlot::Clear() { Show(ItemLook()); }

void ItemSlot::Show(const ItemLook& look) {
  StoragedSpritesManager::LoadTextureCommon(cover, look.cover.value_or(CoverModel()));
  drawing.DestroyChildren();
  if (!look.cover && !look.drawing.empty()) MakeLayout(look.drawing, drawing);
  badge.DestroyChildren();
  if (!look.badge.empty()) MakeLayout(look.badge, badge);
  name = look.name;
  count = look.count ? std::to_string(*look.count) : "";
}

void ItemSlot::ShowState(std::string_view name) {
  for (const Object& state : states.Children()) state.SetActive(state.Name() == name);
}

}  // namespace game
