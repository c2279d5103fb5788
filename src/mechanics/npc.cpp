#include "mechanics/npc.h"

#include "content/play_room_bundles.h"
#include "mechanics/season_bundles.h"
#include "platform/tree/tween.h"
#include "stage/acting.h"
#include "stage/backdrop.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kSize = 0.64f;                           // of a singer
constexpr float kAside = 1.2f;                           // of its bubble, towards whom it looks at
constexpr int kBehind = 2, kInFront = 20;                // of the singers
constexpr float kEdge = 4;                               // beyond it nobody is seen
constexpr double kComes = 0.4, kGoes = 0.25;             // s
constexpr double kFlash = 0.25, kTurn = 0.1, kWalk = 1;  // s
constexpr Tone kWhite{{}, {1, 1, 1, 0}};
constexpr const char* kMoods[] = {"Happy", "Sad", "Sarcastic"};
constexpr const char* kClips[] = {"entry", "attack", "attack_all", "exit", "even", "song"};

int MoodOf(const std::string& key) {  // its name, or its number
  const auto named = std::ranges::find(kMoods, key);
  return named == std::end(kMoods) ? std::atoi(key.c_str()) : int(named - kMoods);
}

}  // namespace

NpcLookPtr NpcLook::Take(Match& match, const Json& guest) {
  const auto bundle = SeasonBundle(match, guest["animation"]);
  const auto config = bundle ? bundle->Take("config.json") : std::nullopt;
  if (!config) return nullptr;
  auto look = std::make_shared<NpcLook>();
  look->id = guest["npc_id"].String();
  look->bundle = *bundle;
  const Json levels = Json::Parse(*config)["levels"];
  for (const Json& told : levels.Items()) {
    const std::string name = told["name"].String(told.String());
    if (auto figure = Template::Take(*bundle, name))
      look->levels.push_back({name, std::move(figure), told["at_once"].Bool(), told["behind"].Bool()});
  }
  if (levels.Items().empty()) {
    Json about = Json::Object{{"npc_id", look->id}, {"animation", guest["animation"]["url"]}};
    about.Set(levels.IsArray() ? "asset_level_len" : "asset_level_null", levels.IsArray() ? Json(0) : Json(true));
    Tracker::Send("npc_loading", "error_no_levels", about.Members());
  }
  if (look->levels.empty()) return nullptr;
  for (const char* clip : kClips) look->clips[clip] = StageEffect::Take(*bundle, clip);
  for (const auto& [mood, emoticons] : guest["emoticons"].Members())
    std::erase_if(look->emoticons[MoodOf(mood)] = FromJson<std::vector<EmoticonInfoModel>>(emoticons),
                  [](const EmoticonInfoModel& emoticon) { return !emoticon.Asset.android.Exists(); });
  return look;
}

void Npc::Bring(NpcLookPtr look, int first_level, Vec2 at) {
  look_ = std::move(look);
  body_->Hush();
  object.SetSorting(kBehind);
  object.SetScale(kSize);
  object.SetPosition(at);
  object.SetTint({});
  place.Begin(at);
  faces_left.Begin(true);
  turned_.SetScale(1);
  level.Begin(first_level);
  Show(first_level);
}

Task<> Npc::Enter(NpcLookPtr look, int first_level, Vec2 at) {
  const Vec2 from{at.x > 0 ? kEdge : -kEdge, at.y};
  Bring(std::move(look), first_level, from);
  place.Begin(at);
  co_await MoveTo(object, at, kComes, Ease::OutCubic);
  co_await Play("entry");
}

const NpcLook::Level& Npc::LevelAt(int level) const {
  static const NpcLook::Level nobody;
  return look_ ? look_->levels[size_t(std::clamp(level, 0, int(look_->levels.size()) - 1))] : nobody;
}

void Npc::Show(int level) {
  const NpcLook::Level& now = LevelAt(level);
  spreading_.Cancel();
  behind_.Destroy();
  body_->UpdateRoleFromPrefab(now.behind ? nullptr : now.figure, true);
  body_->SetRoleMirror(!faces_left.Shown());
  Fly(flies_);
  if (now.behind) spreading_ = Spread(now);
}

Task<> Npc::Spread(NpcLook::Level place) {
  const std::string film = co_await SimpleAssetBundleManager::GetVideoPath(look_->bundle, place.name);
  behind_ = Backdrop({{place.figure, film}}).Shown();
}

Task<> Npc::Play(std::string clip, std::vector<Ref<Actor>> victims) {
  const auto found = look_ ? look_->clips.find(clip) : std::map<std::string, StageEffectPtr>::const_iterator();
  const StageEffectPtr effect = look_ && found != look_->clips.end() ? found->second : nullptr;
  if (!effect) co_return;
  const bool silent = muted && *muted;
  const Task<> blows = Strike(nullptr, std::move(victims), effect);
  const Acting acting(*body_, *effect, {.moves = effect->attacker, .attacks = true, .silent = silent});
  const auto make = [&](const Template& of) { return silent ? of.Make() : MakeSounding(of); };
  const Object surprise = effect->surprise ? make(*effect->surprise) : Object();
  const Scope over([surprise] { surprise.Destroy(); });
  surprise.SetSorting(kInFront);
  co_await Delay(double(effect->ms));
  co_await blows;
}

Task<> Npc::Attack(std::vector<Ref<Actor>> victims) {
  const bool all = victims.size() > 1 && look_ && look_->clips.at("attack_all");
  return Play(all ? "attack_all" : "attack", std::move(victims));
}

Task<> Npc::Leave(std::string clip) {
  const Scope gone([self = Ref(this)] {
    if (self) self->Bring(nullptr, 0, kMiddle);
  });
  co_await Play(std::move(clip));
  co_await MoveXTo(object, object.Position().x > 0 ? kEdge : -kEdge, kGoes, Ease::InQuad);
}

void Npc::Sing(GameDetailKeyType lane, bool success) {
  if (auto* singer = body_->GetRoleAnimator<SingerAnimator>()) singer->Sing(int(lane), success);
}

void Npc::Say(Mood mood) {
  if (!look_ || (muted && *muted) || RunningTime() <= said_ + 1) return;
  const auto found = look_->emoticons.find(mood);
  if (found == look_->emoticons.end() || found->second.empty()) return;
  said_ = RunningTime();
  body_->Say(found->second[size_t(std::rand()) % found->second.size()], faces_left.Shown() ? -kAside : kAside);
}

void Npc::Fly(bool flies) {
  flies_ = flies;
  body_->GetRoleAnimator().SetBool("aerial", flies);
}

void Npc::Frame() {
  if (!beat_.Reached(FrameTime())) return;
  if (auto* singer = body_->GetRoleAnimator<SingerAnimator>()) singer->PlayIdleIfNeed();
}

// --- one change at a time ---

Task<> Npc::Grow(int wish) {
  if (!look_ || &LevelAt(wish) == &LevelAt(level.Shown())) co_return;
  if (LevelAt(wish).at_once) co_return Show(wish);
  const Scope plain([self = Ref(this)] {
    if (!self) return;
    self->flash_.Kill();
    self->object.SetTint({});
  });
  co_await (flash_ = TintTo(object, kWhite, kFlash));
  Show(wish);
  co_await (flash_ = TintTo(object, {}, kFlash));
}

Task<> Npc::Turn(bool left) {
  co_await ScaleTo(turned_, Vec2{0, 1}, kTurn, Ease::Linear);
  body_->SetRoleMirror(!left);
  co_await ScaleTo(turned_, Vec2{1, 1}, kTurn, Ease::Linear);
}

Task<> Npc::Go(Vec2 to) { co_await MoveTo(object, to, kWalk); }

}  // namespace game
