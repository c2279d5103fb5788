#pragma once
// Drives a run by what a player could do; tests, scripts and people use the same steps:
//
//   wait NAME [SECONDS]   until a scene is shown or a widget is visible; 240 s at most, if nothing is said
//   gone NAME [SECONDS]   until no such widget is visible
//   tap WIDGET [SECONDS]  a name, or a path such as songList/2/play; the last one drawn, once it can be touched
//   drag WIDGET UNITS     a finger moves up from its middle, or down
//   type WIDGET TEXT
//   finger LANE down|up   lanes count from 0, from the left
//   sleep SECONDS
//   away SECONDS          the player leaves the app, and comes back
//   shot FILE.png         right after the wait for a scene: once everything in it has come in; a second one follows at once,
//                         so let a "sleep" stand before it
//   film NAME COUNT MS    so many pictures, NAME_00.png and on, this far apart
//   tree                  prints the visible widgets with their texts
//   quit
//
// Steps are separated by ";". One that can't be done, or not within its time, throws StepError with a line that says which
// and why.

#include <functional>
#include <string>
#include <vector>

#include "platform/run/registry.h"
#include "platform/run/task.h"
#include "platform/tree/object.h"

namespace platform {

struct StepError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

Task<> RunSteps(std::string steps);

// A step of the game's own, as a static object:  const Step kAuto("auto", [](auto words) { ... });
struct Step : Registered<Step> {
  using Words = std::vector<std::string>;  // the first is its name
  Step(const char* name, std::function<void(const Words&)> run);
  Step(const char* name, size_t count, std::function<Task<>(Words)> run);  // needs so many words after its name
  const size_t count;
  const std::function<Task<>(Words)> run;
};

constexpr double kTapLimit = 20;                                 // s
Task<> TapWidget(std::string path, double seconds = kTapLimit);  // as the step does: once a finger can reach it
Object FindVisible(const std::string& path);                     // the topmost one whose name or path this is
std::string VisibleTree();

}  // namespace platform
