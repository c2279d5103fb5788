#include "stage/stage_effect.h"

#include "content/memory_cacher.h"
#include "foundation/sounds.h"
#include "net/exception_helper.h"

namespace game {
namespace {

const std::string kRecord = ".json";

// As bundles tell it; what isn't there is empty.
struct Record {
  int64_t animDurationMs = 0;
  float cameraScale = 1;
  std::string prefab, prefabOnLeftSide, selfPrefab, selfPrefabOnLeftSide, roleAnimatorController,
      selfAnimatorController;
  std::string winnerAnimatorController, AttackIcon, optionSprite, bgObject, Jumpscare, nodeSprite;
  StageEffect::PlayType playType = StageEffect::Any;
  int seasonID = 0;
  bool hideSelf = false, disableWinner = false, KeepEffectInstance = false, isGodEntry = false,
       isLegacyImposter = false;
  BaseEffectConfig untouched;

  void Json(JsonFields& f) {
    f("animDurationMs", animDurationMs)("cameraScale", cameraScale);
    f("prefab", prefab)("prefabOnLeftSide", prefabOnLeftSide);
    f("selfPrefab", selfPrefab)("selfPrefabOnLeftSide", selfPrefabOnLeftSide);
    f("roleAnimatorController", roleAnimatorController)("selfAnimatorController", selfAnimatorController);
    f("winnerAnimatorController", winnerAnimatorController)("AttackIcon", AttackIcon)("optionSprite", optionSprite);
    f("bgObject", bgObject)("playType", playType)("seasonID", seasonID);
    f("hideSelf", hideSelf)("disableWinner", disableWinner)("KeepEffectInstance", KeepEffectInstance);
    f("isGodEntry", isGodEntry)("isLegacyImposter", isLegacyImposter);
    f("Jumpscare", Jumpscare)("nodeSprite", nodeSprite);
    untouched.Json(f);
  }
};

AnimatorControllerPtr TakeMoves(const Bundle& bundle, const std::string& name) {
  const auto table = bundle.Take(name + ".moves.txt");
  return table ? AnimatorController::Parse(name + ".moves", *table) : nullptr;
}

}  // namespace

StageEffectPtr StageEffect::Take(const Bundle& bundle, const std::string& name) {
  const auto text = bundle.Take(name + kRecord);
  if (!text) return nullptr;
  const Record record = platform::ParseJson<Record>(*text);
  const auto object = [&](const std::string& part) { return Template::Take(bundle, part); };
  return std::make_shared<StageEffect>(StageEffect{
      .ms = record.animDurationMs,
      .camera = record.cameraScale,
      .object = object(record.prefab),
      .object_left = object(record.prefabOnLeftSide),
      .own = object(record.selfPrefab),
      .own_left = object(record.selfPrefabOnLeftSide),
      .victim = TakeMoves(bundle, record.roleAnimatorController),
      .attacker = TakeMoves(bundle, record.selfAnimatorController.empty() ? record.winnerAnimatorController
                                                                          : record.selfAnimatorController),
      .icon = object(record.AttackIcon),
      .option = object(record.optionSprite),
      .place = object(record.bgObject),
      .surprise = object(record.Jumpscare),
      .note = object(record.nodeSprite),
      .play = record.playType,
      .season = record.seasonID,
      .hide_attacker = record.hideSelf || record.disableWinner,
      .keep = record.KeepEffectInstance,
      .god = record.isGodEntry,
      .bursts = record.isLegacyImposter,
      .untouched = record.untouched,
  });
}

Object StageEffect::Make(Object parent, bool left, bool attacks, bool silent) const {
  const TemplatePtr &right_one = attacks ? own : object, &left_one = attacks ? own_left : object_left;
  const TemplatePtr& chosen = left && left_one ? left_one : right_one;
  if (!chosen) return {};
  const Object made = silent ? chosen->Make(parent) : MakeSounding(*chosen, parent);
  if (left && !left_one) made.SetScale(made.Scale() * Vec2{-1, 1});
  return made;
}

Object MakeSounding(const Template& of, Object parent) {
  const Object made = of.Make(parent);
  if (AnimatorPart* const moves = Animator(MovingPart(made)).part())
    moves->happened.Subscribe(moves, [](const std::string& sound) { SEPlayer::Instance().PlayOnStage(sound); });
  return made;
}

Task<StageEffects> LoadEffects(std::optional<RemoteLocationModel> bundle, ContentPath directory, std::stop_token stop) {
  using Key = std::pair<std::string, std::string>;
  static MemoryCacher<Key, StageEffects> loaded(20);
  if (!bundle || !bundle->Exists()) co_return StageEffects();
  const Key key{bundle->URLStr, bundle->MD5};
  if (const auto known = loaded.CheckCacheIfHas(key)) co_return *known;
  StageEffects effects;
  try {
    const Bundle opened = co_await AssetUtils::LoadBundleAsync(*bundle, directory, stop);
    for (const std::string& part : opened.Names())
      if (part.ends_with(kRecord)) {
        const std::string name = part.substr(0, part.size() - kRecord.size());
        effects[name] = StageEffect::Take(opened, name);
      }
    const Json by_size = Json::Parse(opened.Take("huge_kill_configs.json").value_or("{}"));
    for (const auto& [sizes, name] : by_size.Members()) effects[sizes] = StageEffect::Take(opened, name.String());
    loaded.Add(key, effects);
  } catch (const std::exception&) {
    ExceptionHelper::Handle(std::current_exception());
  }
  co_return effects;
}

}  // namespace game
