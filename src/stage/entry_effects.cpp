#include "stage/entry_effects.h"

#include "platform/data/files.h"
#include "shell/widgets/players.h"
#include "stage/acting.h"

namespace game {
namespace {

constexpr const char* kRecord = "entry_effect_config";

// One that comes with the game. That of a rank shows the rank's light.
StageEffectPtr BuiltIn(const std::string& efid, Ranks rank) {
  const std::string light = "use rank_entry\n  use " + std::string(LightOf(rank));
  const std::string folder = PackageDirectory() + "/assets/bundles/entries";
  StageEffectPtr effect;
  Guarded([&] { effect = StageEffect::Take(*Bundle::Read(PackDirectory(folder, {{"rank.txt", light}})), efid); });
  return effect;
}

}  // namespace

Task<StageEffectPtr> LoadEntryEffect(std::optional<EntryEffectModel> effect, Ranks rank, std::stop_token stop) {
  if (!effect) co_return nullptr;
  if (effect->Animation.URLStr.empty()) co_return BuiltIn(effect->EFID, rank);
  co_return (co_await LoadEffects(effect->Animation, AssetPathCenter::EntryEffectDirectory, stop))[kRecord];
}

Task<> Arrive(Ref<RoleDecorContainer> singer, std::vector<StageEffectPtr> effects, bool left) {
  if (!singer) co_return;
  const Scope seen([=] {
    if (singer) singer->object.SetAlpha(1);
  });
  singer->object.SetAlpha(0);  // until the effect has him in its hands
  co_await Until([=] { return !singer || singer->GetRolePart()->IsContentValid(); });
  for (const StageEffectPtr& effect : effects) {
    if (!singer) co_return;
    if (!effect) continue;
    const Acting arrival(*singer, *effect,
                         {.moves = effect->victim, .trigger = left ? "entry_left" : "entry_right", .left = left});
    co_await NextFrame();
    if (!singer) co_return;
    singer->object.SetAlpha(1);
    co_await Until([&] { return arrival.Ended(); });
  }
}

}  // namespace game
