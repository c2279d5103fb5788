#include "platform/tree/animator.h"

#include <algorithm>
#include <sstream>

#include "platform/data/files.h"

namespace platform {

// --- the table ---

// What a track can move.
struct AnimatorController::Property {
  using Value = AnimatorController::Value;
  const char* name;
  enum Mix { Add, Multiply, Replace, Switch } mix;  // a switch holds until its next time
  Value (*read)(const LayoutValue&);
  Value (*get)(Object);
  void (*set)(Object, const Value&);

  Value Mixed(const Value& own, const Value& value) const {
    if (mix == Add) return {own.x + value.x};
    if (mix == Multiply) return {own.x * value.x, own.y * value.y};
    return value;
  }
};

const AnimatorController::Property AnimatorController::kProperties[] = {
    {"x", Property::Add, [](const LayoutValue& v) -> Value { return {v.Number()}; },
     [](Object o) -> Value { return {o.Position().x}; },
     [](Object o, const Value& v) { o.SetPosition({v.x, o.Position().y}); }},
    {"y", Property::Add, [](const LayoutValue& v) -> Value { return {v.Number()}; },
     [](Object o) -> Value { return {o.Position().y}; },
     [](Object o, const Value& v) { o.SetPosition({o.Position().x, v.x}); }},
    {"angle", Property::Add, [](const LayoutValue& v) -> Value { return {v.Number()}; },
     [](Object o) -> Value { return {o.Angle()}; }, [](Object o, const Value& v) { o.SetAngle(v.x); }},
    {"scale", Property::Multiply, [](const LayoutValue& v) -> Value { return {v.Pair().x, v.Pair().y}; },
     [](Object o) -> Value { return {o.Scale().x, o.Scale().y}; },
     [](Object o, const Value& v) { o.SetScale({v.x, v.y}); }},
    {"alpha", Property::Replace, [](const LayoutValue& v) -> Value { return {v.Number()}; },
     [](Object o) -> Value { return {o.Alpha()}; }, [](Object o, const Value& v) { o.SetAlpha(v.x); }},
    {"color", Property::Replace,
     [](const LayoutValue& v) -> Value {
       const Color c = v.ToColor();
       return {c.r, c.g, c.b, c.a};
     },
     [](Object o) -> Value {
       const Color c = o.GraphicColor();
       return {c.r, c.g, c.b, c.a};
     },
     [](Object o, const Value& v) { o.SetGraphicColor({v.x, v.y, v.z, v.w}); }},
    {"amount", Property::Replace, [](const LayoutValue& v) -> Value { return {v.Number()}; },
     [](Object o) -> Value {
       const auto* image = o.Get<ImagePart>();
       return {image ? image->amount : 0};
     },
     [](Object o, const Value& v) {
       if (auto* image = o.Get<ImagePart>()) image->amount = v.x;
     }},
    {"active", Property::Switch, [](const LayoutValue& v) -> Value { return {v.Flag() ? 1.f : 0.f}; },
     [](Object o) -> Value { return {o.Active() ? 1.f : 0.f}; },
     [](Object o, const Value& v) { o.SetActive(v.x >= 1); }},
    {"sprite", Property::Replace, nullptr,
     [](Object o) -> Value {
       if (const auto* image = o.Get<ImagePart>()) return {.sprite = image->sprite};
       const auto* renderer = o.Get<SpriteRenderer>();
       return {.sprite = renderer ? renderer->sprite : nullptr};
     },
     [](Object o, const Value& v) {
       if (auto* image = o.Get<ImagePart>()) image->sprite = v.sprite;
       if (auto* renderer = o.Get<SpriteRenderer>()) renderer->sprite = v.sprite;
     }},
};

namespace {

constexpr float kDefaultSeconds = 0.3f;
const std::pair<const char*, Ease::Curve> kEases[] = {
    {"linear", Ease::Linear}, {"in", Ease::InQuad}, {"out", Ease::OutQuad}};

// "0.6:value"
std::pair<float, std::string> SplitKey(const std::string& word) {
  const size_t colon = word.find(':');
  if (colon == std::string::npos) throw std::invalid_argument("'" + word + "' is not TIME:VALUE");
  return {LayoutValue{word.substr(0, colon)}.Number(), word.substr(colon + 1)};
}

int ToValue(const std::string& text) {
  return text == "yes" ? 1 : text == "no" ? 0 : static_cast<int>(LayoutValue{text}.Number());
}

}  // namespace

AnimatorControllerPtr AnimatorController::Parse(const std::string& name, std::string_view text,
                                                const Sprites& sprites) {
  auto made = std::make_shared<AnimatorController>();

  const auto read_state = [&](const std::vector<std::string>& words) {
    struct State state;
    state.name = words[0];
    for (size_t i = 1; i < words.size(); ++i) {
      const std::string& word = words[i];
      const auto following = [&] {
        if (++i == words.size()) throw std::invalid_argument("nothing after '" + word + "'");
        return words[i];
      };
      if (word == "loop") state.loop = true;
      else if (word == "then") state.next = following();
      else if (word == "when") {
        const std::string condition = following();
        const size_t equals = condition.find('=');
        state.when.push_back({condition.substr(0, equals), {}});
        if (equals != std::string::npos) state.when.back().value = ToValue(condition.substr(equals + 1));
      } else state.seconds = LayoutValue{word}.Number();
    }
    made->states_.push_back(std::move(state));
  };

  const auto read_track = [&](const std::vector<std::string>& words) {
    if (made->states_.empty()) throw std::invalid_argument("a track without a state");
    struct State& state = made->states_.back();
    if (words[0] == "event") {
      for (size_t i = 1; i < words.size(); ++i) state.events.push_back(SplitKey(words[i]));
      return;
    }
    if (words.size() < 3) throw std::invalid_argument("a track is OBJECT PROPERTY TIME:VALUE...");
    const auto property = std::find_if(std::begin(kProperties), std::end(kProperties),
                                       [&](const Property& p) { return words[1] == p.name; });
    if (property == std::end(kProperties)) throw std::invalid_argument("unknown property '" + words[1] + "'");
    Track track{words[0], property};
    size_t first = 2;
    for (const auto& [word, ease] : kEases)
      if (words[2] == word) {
        track.ease = ease;
        first = 3;
      }
    for (size_t i = first; i < words.size(); ++i) {
      const auto [time, value] = SplitKey(words[i]);
      if (!track.keys.empty() && time < track.keys.back().time) throw std::invalid_argument("times must rise");
      const SpritePtr sprite = !property->read && sprites ? sprites(value) : nullptr;
      if (property->read) track.keys.push_back({time, property->read({value})});
      else if (sprite) track.keys.push_back({time, {.sprite = sprite}});
    }
    if (track.keys.empty() && property->read) throw std::invalid_argument("a track without times");
    if (track.keys.empty()) return;  // its pictures are missing
    state.tracks.push_back(std::move(track));
  };

  std::istringstream lines{std::string(text)};
  std::string line;
  for (int number = 1; std::getline(lines, line); ++number) {
    std::istringstream rest(line.substr(0, line.find("//")));
    std::vector<std::string> words;
    for (std::string word; rest >> word;) words.push_back(word);
    if (words.empty()) continue;
    try {
      if (line[0] == ' ') read_track(words);
      else if (words.size() == 2 && words[0] == "use") made->Use(words[1]);
      else if (words.size() == 3 && words[1] == "=") made->values_[words[0]] = ToValue(words[2]);
      else read_state(words);
    } catch (const std::invalid_argument& error) {
      throw LayoutError(name + ".txt:" + std::to_string(number) + ": " + error.what());
    }
  }

  for (struct State& state : made->states_) {
    if (state.seconds <= 0) {
      for (const Track& track : state.tracks) state.seconds = std::max(state.seconds, track.keys.back().time);
      for (const auto& event : state.events) state.seconds = std::max(state.seconds, event.first);
    }
    if (state.seconds <= 0) state.seconds = kDefaultSeconds;
    for (const Condition& condition : state.when)
      if (condition.value) made->values_.try_emplace(condition.parameter, 0);
    const bool known = state.next.empty() || std::any_of(made->states_.begin(), made->states_.end(),
                                                         [&](const auto& other) { return other.name == state.next; });
    if (!known) throw LayoutError(name + ".txt: " + state.name + " leads to no state '" + state.next + "'");
  }
  return made;
}

AnimatorControllerPtr AnimatorController::Find(const std::string& name) {
  static std::map<std::string, AnimatorControllerPtr> known;
  const auto found = known.find(name);
  if (found != known.end()) return found->second;
  const std::string file = PackageDirectory() + "/assets/animators/" + name + ".txt";
  return known[name] = FileExists(file) ? Parse(name, ReadFile(file)) : nullptr;
}

void AnimatorController::Use(const std::string& name) {
  const auto shared = Find(name);
  if (!shared) throw std::invalid_argument("no animator '" + name + "'");
  for (const auto& state : shared->states_) {
    const auto own = std::ranges::find(states_, state.name, [](const auto& each) { return each.name; });
    if (own == states_.end()) {
      states_.push_back(state);
      continue;
    }
    for (const Track& track : state.tracks) {
      const auto same = [&](const Track& t) { return t.path == track.path && t.property == track.property; };
      if (std::ranges::none_of(own->tracks, same)) own->tracks.push_back(track);
    }
  }
  values_.insert(shared->values_.begin(), shared->values_.end());
}

std::vector<std::string> AnimatorController::Parameters() const {
  std::vector<std::string> names;
  for (const auto& [name, value] : values_) names.push_back(name);
  for (const auto& state : states_) {
    if (state.when.empty()) names.push_back(state.name);
    for (const Condition& condition : state.when)
      if (!condition.value) names.push_back(condition.parameter);
  }
  return names;
}

// --- the player ---

namespace {
std::vector<Ref<AnimatorPart>> animators;  // those that are on

const LayoutWord kAnimator("animator", [](Object o, const LayoutValue& v) {
  const auto controller = AnimatorController::Find(v.text);
  if (!controller) throw std::invalid_argument("no animator '" + v.text + "'");
  Animator(o).SetController(controller);
});
}  // namespace

void RunAnimators() {
  std::erase_if(animators, [](const auto& animator) { return !animator; });
  const size_t count = animators.size();
  for (size_t i = 0; i < count; ++i)
    if (AnimatorPart* animator = animators[i].Get()) Guarded([&] { animator->Advance(FrameTime()); });
}

const AnimatorControllerPtr& AnimatorPart::Plain() {
  static const auto plain = AnimatorController::Parse("plain", "Idle loop");
  return plain;
}

void AnimatorPart::Shown() {
  on_ = true;
  if (std::find(animators.begin(), animators.end(), Ref(this)) == animators.end()) animators.push_back(this);
  Begin();
}

void AnimatorPart::SetController(AnimatorControllerPtr controller) {
  if (controller) Restore();
  moved_.clear();
  state_ = nullptr;
  state_name_.clear();
  values_.clear();
  controller_ = std::move(controller);
  if (on_) Begin();
}

void AnimatorPart::Begin() {
  if (!controller_ || controller_->states_.empty()) return;
  Enter(controller_->states_[0], controller_->states_[0].name);
  FollowValues();
}

void AnimatorPart::Trigger(std::string_view name) {
  if (!on_ || !controller_) return;
  for (const auto& state : controller_->states_) {
    const auto asks = [&](const auto& condition) { return !condition.value && condition.parameter == name; };
    if (state.when.empty() ? state.name == name : std::any_of(state.when.begin(), state.when.end(), asks))
      return Enter(state, state.name);
  }
  static const auto sign = AnimatorController::Parse("sign", "Sign\n . scale 0:1 0.08:1.06 0.3:1");
  Enter(sign->states_[0], name);
}

int AnimatorPart::GetValue(std::string_view name) const {
  if (const auto set = values_.find(name); set != values_.end()) return set->second;
  if (!controller_) return 0;
  const auto first = controller_->values_.find(name);
  return first == controller_->values_.end() ? 0 : first->second;
}

void AnimatorPart::SetValue(std::string_view name, int value) {
  if (!controller_ || !controller_->values_.contains(name) || GetValue(name) == value) return;
  values_.insert_or_assign(std::string(name), value);
  if (on_) FollowValues();
}

void AnimatorPart::FollowValues() {
  for (const auto& state : controller_->states_)
    for (const auto& condition : state.when)
      if (condition.value && GetValue(condition.parameter) == *condition.value) {
        if (state_ != &state) Enter(state, state.name);
        return;
      }
}

bool AnimatorPart::Play(std::string_view name) {
  if (!on_ || !controller_) return false;
  for (const auto& state : controller_->states_)
    if (state.name == name) return Enter(state, name), true;
  return false;
}

void AnimatorPart::Enter(const AnimatorController::State& state, std::string_view name, float time) {
  Restore();
  moved_.clear();
  state_ = &state;
  state_name_ = name;
  time_ = time;
  entered_at_ = FrameCount();
  ++entered_;
  for (const auto& track : state.tracks) {
    const size_t slash = track.path.find('/');
    Object target = track.path == "." ? object : object.FindBelow(track.path.substr(0, slash));
    if (slash != std::string::npos) target = target.Find(track.path.substr(slash + 1));
    if (!target) continue;
    const auto own = track.property->get(target);
    moved_.push_back({&track, target, own, own});
  }
  Pose();
  Tell(-1, time);
}

namespace {
bool Same(const auto& a, const auto& b) {
  return a.x == b.x && a.y == b.y && a.z == b.z && a.w == b.w && a.sprite == b.sprite;
}
}  // namespace

void AnimatorPart::Restore() {
  for (auto moved = moved_.rbegin(); moved != moved_.rend(); ++moved)
    if (const auto* property = moved->track->property; Same(property->get(moved->object), moved->written))
      property->set(moved->object, moved->own);
}

void AnimatorPart::Pose() {
  const auto keep = controller_;
  const float time = state_->loop ? std::fmod(time_, state_->seconds) : std::min(time_, state_->seconds);
  const int entered = entered_;
  for (size_t i = 0; i < moved_.size() && entered == entered_; ++i) {  // a hook of what becomes active may do anything
    Moved& moved = moved_[i];
    const auto& [path, property, ease, keys] = *moved.track;
    const auto now = property->get(moved.object);
    if (!Same(now, moved.written)) moved.own = now;  // the game has placed it anew

    const auto after = std::find_if(keys.begin(), keys.end(), [&](const auto& key) { return key.time > time; });
    AnimatorController::Value value = after == keys.begin() ? keys.front().value : std::prev(after)->value;
    if (after != keys.begin() && after != keys.end()) {
      const auto& from = *std::prev(after);
      const float share = property->mix == AnimatorController::Property::Switch
                              ? 0
                              : ease((time - from.time) / (after->time - from.time));
      const auto& to = after->value;
      value = {Mix(value.x, to.x, share), Mix(value.y, to.y, share), Mix(value.z, to.z, share),
               Mix(value.w, to.w, share), value.sprite};
    }
    property->set(moved.object, property->Mixed(moved.own, value));
    if (entered == entered_) moved_[i].written = property->get(moved_[i].object);
  }
}

bool AnimatorPart::Tell(float from, float to) {
  const auto keep = controller_;
  const int entered = entered_;
  const auto& state = *state_;
  for (const auto& [time, name] : state.events) {
    // In a loop an event comes again in each round.
    const float round = state.loop ? std::floor((to - time) / state.seconds) * state.seconds : 0;
    const float at = time + std::max(0.f, round);
    if (at > from && at <= to) happened(name);
    if (!Alive() || entered != entered_) return false;
  }
  return true;
}

void AnimatorPart::Advance(double seconds) {
  if (!on_ || !state_ || entered_at_ == FrameCount()) return;
  const float before = time_;
  time_ += static_cast<float>(seconds) * speed;
  if (!Tell(before, time_)) return;
  if (!state_->next.empty() && !state_->loop && time_ >= state_->seconds) {
    for (const auto& state : controller_->states_)
      if (state.name == state_->next) return Enter(state, state.name, time_ - state_->seconds);
  }
  Pose();
}

bool Animator::Has(std::string_view parameter) const {
  if (!Controller()) return false;
  const auto names = Controller()->Parameters();
  return std::find(names.begin(), names.end(), parameter) != names.end();
}

void Animator::OnEvent(std::string name, std::function<void()> action) const {
  With([&](AnimatorPart& p) {
    p.happened.Subscribe(&p, [name = std::move(name), action = std::move(action)](const std::string& what) {
      if (what == name) action();
    });
  });
}

}  // namespace platform
