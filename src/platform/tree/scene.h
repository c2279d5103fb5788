#pragma once
// Scenes and the frame loop.
//
// A scene is a view of its own canvas, registered where it is written:  const SceneType<MainRoom> kMainRoom;

#include <functional>
#include <span>
#include <string>

#include "platform/run/registry.h"
#include "platform/run/value.h"
#include "platform/tree/view.h"

namespace platform {

struct Scene : Registered<Scene> {
  std::function<void()> open;
};
template <class V>
struct SceneType {
  const Scene scene{TypeName<V>(), [] {
                      const Object canvas = Object::Make(TypeName<V>());
                      canvas.MakeCanvas(0);
                      Open<V>(canvas);
                    }};
};

// The new scene takes the place of the present one after this frame. With activation held it waits until Activate().
class SceneLoad {
 public:
  float Progress() const;  // 0.9 while it is held, 1 when the scene is there
  void Activate();
  Task<> Done() const;

  struct State;
  explicit SceneLoad(std::shared_ptr<State> state) : state_(std::move(state)) {}

 private:
  std::shared_ptr<State> state_;
};
SceneLoad LoadScene(const std::string& name, bool hold = false);  // throws std::invalid_argument for an unknown name
const std::string& ActiveScene();                                 // the new one from its created hooks on
extern Signal<std::string> SceneShown;

// One frame: input, worker results, start and frame hooks, waits, tweens, animators, late hooks, layout, drawing, waits
// for the frame's end, a scene change, and the memory of what was destroyed.
void StepFrame(double seconds, std::span<const InputEvent> input = {});
void SetPresent(std::function<void()> draw);  // how a frame gets to the player; none: nothing is drawn

void PauseApp(bool paused);  // while paused no frame runs and no scaled time passes
void QuitApp(int status = 0);
bool AppQuitting();
int ExitStatus();

void ClearWorld();  // all scenes and objects, between two frames: the next test begins from nothing

}  // namespace platform
