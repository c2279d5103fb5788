#include "shell/widgets/difficulty.h"

#include <algorithm>

#include "foundation/i18n.h"

namespace game {
namespace {

const DifficultyStyle kLevels[] = {
    {TextKey("difficulty_easy"), Color::Hex(0x6FE3C4), Color::Hex(0x1B4A47)},
    {TextKey("difficulty_normal"), Color::Hex(0x8FB2FF), Color::Hex(0x263B73)},
    {TextKey("difficulty_hard"), Color::Hex(0xFFC56B), Color::Hex(0x5E431C)},
    {TextKey("difficulty_expert"), Color::Hex(0xFF9C6B), Color::Hex(0x663321)},
    {TextKey("difficulty_insane"), Color::Hex(0xFF8090), Color::Hex(0x6B2435)},
    {TextKey("difficulty_ultimate"), Color::Hex(0xF58BE0), Color::Hex(0x612459)},
    {TextKey("difficulty_nightmare"), Color::Hex(0xC79BFF), Color::Hex(0x43286E)},
    {TextKey("difficulty_omega"), Color::Hex(0x15121F), Color::Hex(0xF4F1FA)},
};

}  // namespace

std::string DifficultyStyle::GetDescription() const { return I18N::Text(descriptionI18NKey); }

const DifficultyStyle& DifficultyStyleConfig::GetStyle(int difficulty) {
  return kLevels[std::clamp<int>(difficulty - 1, 0, std::size(kLevels) - 1)];
}

void DifficultyBadge::Refresh(int difficulty) {
  const DifficultyStyle& style = DifficultyStyleConfig::GetStyle(difficulty);
  object.SetGraphicColor(style.BorderColor);
  name_ = style.GetDescription();
  name_.SetColor(style.TextColor);
}

}  // namespace game
