#include "shell/widgets/items.h"

#include "content/season_hotfix_manager.h"
#include "models/lottery.h"
#include "songs/pictures.h"

namespace game {
namespace {

constexpr float kSmall = 160;  // a card below this width has room for a number, not for words
constexpr float kNameFont = 32, kNumberFont = 46, kReadable = 7400;  // the font times the width

constexpr float kNameRoom = 250;  // a name that is wider takes two lines

struct Rarity {
  RarityV2Type type;
  const char *color, *tag;
};
constexpr Rarity kRarities[] = {
    {RarityV2Type::None, "pressed", ""},   {RarityV2Type::Rare, "rare", "★"}, {RarityV2Type::Super, "super", "★★"},
    {RarityV2Type::Ultra, "ultra", "★★★"}, {RarityV2Type::EX1, "ex", "EX 1"}, {RarityV2Type::EX2, "ex", "EX 2"},
    {RarityV2Type::EX3, "ex", "EX 3"},     {RarityV2Type::EX4, "ex", "EX 4"}, {RarityV2Type::EX5, "ex", "EX 5"},
    {RarityV2Type::EX6, "ex", "EX 6"},
};
const Rarity& RarityOf(RarityV2Type type) {
  const auto found = std::ranges::find(kRarities, type, &Rarity::type);
  return found == std::end(kRarities) ? kRarities[0] : *found;
}

void Label(Image label, const std::string& words) {
  const Text text(label.Child(0));
  text.SetText(words);
  label.SetActive(!words.empty());
  label.SetWidth(text.part()->OwnSize().x + 28);
}

// Until it is there, the look's own drawing stands in; when it can't be had, at least a gift.
void ShowPicture(Image cover, Object drawing, const ItemLook& look) {
  cover.SetActive(false);
  drawing.SetActive(true);
  if (look.drawing.empty()) drawing.DestroyChildren();  // the gift of the picture before
  Pictures::Load(cover, look.cover.value_or(CoverModel()), [=](bool arrived) {
    if (!arrived && drawing.ChildCount() == 0) MakeLayout("DrawnGift", drawing);
    drawing.SetActive(!arrived);
  });
}

std::string Address(const ItemLook& look) { return look.cover ? look.cover->URL() : ""; }

}  // namespace

void ItemSlot::Show(const ItemLook& look) {
  const ItemLook before = std::exchange(shown_, look);
  const Color color = StyleColor(RarityOf(look.rarity).color);
  frame.SetColor(color);
  light.part()->lower = Color{color.r, color.g, color.b, look.rarity == RarityV2Type::None ? 0 : 0.45f};
  ShowTags(object, look);

  if (look.drawing != before.drawing) {
    drawing.DestroyChildren();
    const bool drawn = look.drawing.empty() || SeasonHotfixManager::Draw("keepsakeOverride", look.drawing, drawing);
    if (!drawn) MakeLayout("DrawnGift", drawing);
  }
  if (Address(look) != Address(before) || !cover.Active()) ShowPicture(cover, drawing, look);

  const std::string number = look.count ? std::to_string(*look.count) : "";
  const bool small = object.Size().x < kSmall;
  const bool numbered = small || look.name.empty();
  name = numbered ? number : look.name;
  name.SetFontSize(numbered ? std::max(kNumberFont, kReadable / object.Size().x) : kNameFont);
  name.part()->wrap = false;
  const bool two_lines = !numbered && look.name.find(' ') != look.name.npos && name.part()->OwnSize().x > kNameRoom;
  name.part()->wrap = two_lines;
  if (two_lines) name.SetFontSize(kNameFont * 0.78f);
  count = "×" + number;
  amount.SetActive(!small && !look.name.empty() && look.count.value_or(1) > 1);
}

void ItemSlot::ShowState(std::string_view name) {
  for (const Object& state : states.Children()) state.SetActive(state.Name() == name);
}

void ShowTags(Object card, const ItemLook& look) {
  const Rarity& rarity = RarityOf(look.rarity);
  const Image label(card.FindBelow("label"));
  label.SetColor(StyleColor(rarity.color));
  Label(label, rarity.tag);
  Label(Image(card.FindBelow("badge")), look.badge);
}

void ShowGifts(Object row, const Rewards& rewards) {
  row.DestroyChildren();
  row.SetActive(!rewards.empty());
  for (const RewardModel& reward : MergeByQuantityIgnoreRefer(rewards)) {
    const Object place = Object::Make("gift", row);
    place.SetSize({120, 144});
    Open<ItemSlot>(place)->Show(reward);
  }
}

void PriceTag::Show(PType type, int now, int former) {
  const Currency* currency = Currency::Find(type);
  coin.SetActive(currency);
  drawing.DestroyChildren();
  if (currency) MakeLayout(currency->drawing, drawing);
  const auto write = [](Text text, int number) {
    text = std::to_string(number);
    text.SetWidth(text.part()->OwnSize().x + 4);
  };
  write(amount, now);
  write(before, former);
  before.SetActive(former > now);
}

void GuaranteeBar::Show(const std::optional<ProgressModel>& progress) {
  object.SetActive(progress && progress->Status == 0);
  if (!progress) return;
  count = std::to_string(progress->Progress) + "/" + std::to_string(progress->Guarantee);
  const auto needed = static_cast<float>(progress->Guarantee);
  bar.SetAmount(needed > 0 ? std::clamp(static_cast<float>(progress->Progress) / needed, 0.f, 1.f) : 1);
  Pictures::Show(cover, progress->Icon.value_or(CoverModel()));
}

}  // namespace game
