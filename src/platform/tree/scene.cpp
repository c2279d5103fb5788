#include "platform/tree/scene.h"

#include "platform/tree/animator.h"
#include "platform/tree/tween.h"

namespace platform {
namespace {

std::string active_scene;
std::function<void()> present;
bool paused = false, quitting = false;
int exit_status = 0;

}  // namespace

constinit Signal<std::string> SceneShown;

struct SceneLoad::State {
  std::string name;
  bool held = false;
  Completion<> done;
};

namespace {

std::shared_ptr<SceneLoad::State> next_scene;

void EndScene() {
  while (!SceneRoot().children.empty()) Object(&SceneRoot()).DestroyChildren();  // what makes more as it ends, too
}

void ChangeScene() {
  if (!next_scene || next_scene->held) return;
  const auto load = std::exchange(next_scene, nullptr);
  EndScene();
  FreeTheDead();
  active_scene = load->name;
  Guarded(Scene::Find(load->name)->open);
  SceneShown(load->name);
  load->done.Set();
}

}  // namespace

SceneLoad LoadScene(const std::string& name, bool hold) {
  if (!Scene::Find(name)) throw std::invalid_argument("no scene '" + name + "'");
  const auto load = std::make_shared<SceneLoad::State>(name, hold);
  const auto before = std::exchange(next_scene, load);
  if (before) before->done.Cancel();  // the last call wins
  return SceneLoad(load);
}

float SceneLoad::Progress() const { return state_->done.Ended() ? 1 : 0.9f; }
void SceneLoad::Activate() { state_->held = false; }
Task<> SceneLoad::Done() const {
  return [](Completion<> done) -> Task<> { co_await done; }(state_->done);
}

const std::string& ActiveScene() { return active_scene; }

void SetPresent(std::function<void()> draw) { present = std::move(draw); }

void StepFrame(double seconds, std::span<const InputEvent> input) {
  if (paused) PassTime(seconds);
  else AdvanceTime(seconds);
  for (const InputEvent& event : input) Feed(event);
  if (paused) return;
  RunPosted();
  RunStartHooks();
  RunFrameHooks();
  RunWaits();
  RunTweens();
  RunAnimators();
  RunStartHooks();
  RunLateHooks();
  LayOut();
  if (present) Guarded(present);
  RunEndOfFrameWaits();
  ChangeScene();
  FreeTheDead();
  EndInputFrame();
}

void PauseApp(bool pause) {
  if (paused == pause) return;
  paused = pause;
  TellPaused(pause);
}

void QuitApp(int status) {
  if (quitting) return;
  quitting = true;
  exit_status = status;
  TellQuitting();
}
bool AppQuitting() { return quitting; }
int ExitStatus() { return exit_status; }

void ClearWorld() {
  Object(&PersistentRoot()).DestroyChildren();
  EndScene();
  next_scene = nullptr;
  active_scene.clear();
  paused = quitting = false;
  exit_status = 0;
  KillAllTweens();
  FreeTheDead();
  SetTimeScale(1);
}

}  // namespace platform
