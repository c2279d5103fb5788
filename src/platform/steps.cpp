/*
 * Runs a written script against the running app, in steps divided by semicolons that wait, tap,
 * drag, type or take pictures. RunSteps splits the text and runs one step after the other; RunStep
 * picks the action by the first word, from OwnSteps or the built-in ones. Actions find widgets by
 * name with FindVisible, wait over frames in WaitFor and feed input events. A step that can't be
 * done throws StepError, which ends the run.
 */
#include "platform/steps.h"

#include <cstdio>
#include <map>
#include <sstream>

#include "platform/scene.h"

namespace platform {
namespace {

constexpr double kWaitLimit = 240;  // seconds: a song is played to its end in one wait
constexpr double kTapLimit = 20;

using Words = std::vector<std::string>;
using Run = std::function<void(const Words&)>;

// Made at the first call, so that a static Step can register itself in whatever order the files
// are initialized.
std::map<std::string, Run>& OwnSteps() {
  static std::map<std::string, Run> steps;
  return steps;
}

std::vector<Words> Split(const std::string& text) {
  std::vector<Words> steps;
  std::istringstream all(text);
  for (std::string part; std::getline(all, part, ';');) {
    std::istringstream line(part);
    Words words;
    for (std::string word; line >> word;) words.push_back(word);
    if (!words.empty()) steps.push_back(std::move(words));
  }
  return steps;
}

std::string Joined(const Words& words, size_t first) {
  std::string text;
  for (size_t i = first; i < words.size(); ++i) text += (i > first ? " " : "") + words[i];
  return text;
}

bool CanTouch(Object widget) {
  // Pick may give something inside the widget, such as its label, so the parents are searched too.
  // Anything else in front makes this false.
  for (Object at = Pick(widget.ToScreen() * widget.LocalRect().Center()); at; at = at.Parent())
    if (at == widget) return true;
  return false;
}

Task<> WaitFor(std::string what, double seconds, std::function<bool()> holds) {
  const double limit = MachineTime() + seconds;
  co_await Until([&] { return holds() || MachineTime() > limit; });
  // Asked once more, as Until also ends at the limit. So holds must bear a second call at once;
  // Tap's does, since place hasn't moved by then.
  if (!holds()) throw StepError(what + ": not within " + std::to_string(static_cast<int>(seconds)) + " s");
}

Task<> Tap(std::string path) {
  Vec2 place{-1, -1};  // a widget on its way would be gone before the finger is up again
  co_await WaitFor("tap " + path, kTapLimit, [&] {
    const Object widget = FindVisible(path);
    if (!widget || !CanTouch(widget)) return false;
    // Takes two looks less than 4 apart: with centres at 100, 90 and 88 the third look lets the
    // tap go on.
    const Vec2 before = std::exchange(place, widget.ToScreen() * widget.LocalRect().Center());
    return (place - before).Length() < 4;
  });
  InputEvent event{InputEvent::Kind::Down, 100, place, "", MachineTime()};
  Feed(event);
  co_await NextFrame();
  event.kind = InputEvent::Kind::Up;
  event.time = MachineTime();
  Feed(event);
}

Task<> Drag(std::string path, float way) {
  constexpr int kFrames = 12;
  co_await WaitFor("drag " + path, kTapLimit, [&] { return static_cast<bool>(FindVisible(path)); });
  const Object widget = FindVisible(path);
  InputEvent event{InputEvent::Kind::Down, 100, widget.ToScreen() * widget.LocalRect().Center(), "", MachineTime()};
  Feed(event);
  event.kind = InputEvent::Kind::Move;
  for (int i = 0; i < kFrames; ++i) {
    co_await NextFrame();
    // With way 120 and a factor of 1, each of the 12 frames moves the finger by 10.
    event.point.y += way * CanvasFactor() / kFrames;
    event.time = MachineTime();
    Feed(event);
  }
  event.kind = InputEvent::Kind::Up;
  Feed(event);
}

void Press(const Words& words) {
  const int lane = words[1].at(0) - '0';
  if (lane < 0 || lane > 3 || (words[2] != "down" && words[2] != "up"))
    throw StepError(Joined(words, 0) + ": finger LANE down|up, lanes 0 to 3");
  if (!LanePoint(lane)) throw StepError(Joined(words, 0) + ": nothing is being played");
  // The lane doubles as the finger's number, so several lanes can be held down at once, each until
  // its own up; Tap and Drag use 100.
  Feed({words[2] == "down" ? InputEvent::Kind::Down : InputEvent::Kind::Up, lane, *LanePoint(lane), "", MachineTime()});
}

void Shoot(const std::string& file) {
  LayOut();
  DrawList list;
  DrawScene(list);
  SavePicture(*PaintPicture(list, StyleColor("ground")), file);
}

Task<> RunStep(Words words) {
  const std::string& name = words[0];
  // Counts the name as well. Own steps are let through with the name alone, so they have to check
  // for the words they need.
  const size_t needed = name == "finger" || name == "type" || name == "drag" ? 3 : name == "tree" || name == "quit" || OwnSteps().contains(name) ? 1 : 2;
  if (words.size() < needed) throw StepError(Joined(words, 0) + ": words are missing");
  const double limit = words.size() > 2 && (name == "wait" || name == "gone") ? std::stod(words[2]) : kWaitLimit;

  // Own steps come first, so one named "tap" would replace the built-in.
  if (OwnSteps().contains(name)) OwnSteps()[name](words);
  else if (name == "wait")
    co_await WaitFor("wait " + words[1], limit, [&] { return ActiveScene() == words[1] || FindVisible(words[1]); });
  else if (name == "gone") co_await WaitFor("gone " + words[1], limit, [&] { return !FindVisible(words[1]); });
  else if (name == "tap") co_await Tap(words[1]);
  else if (name == "drag") co_await Drag(words[1], std::stof(words[2]));
  else if (name == "type") {
    co_await Tap(words[1]);
    Feed({InputEvent::Kind::Text, 0, {}, Joined(words, 2), MachineTime()});
  } else if (name == "finger") Press(words);
  else if (name == "sleep") co_await UnscaledDelay(std::stod(words[1]) * 1000);
  else if (name == "shot") Shoot(words[1]);
  else if (name == "tree") std::fputs(VisibleTree().c_str(), stdout);
  else if (name == "quit") QuitApp();
  else throw StepError("unknown step: " + name);
}

template <class Visit>
void VisitVisible(Node* node, int depth, Visit visit) {
  // An inactive node hides all that is below it. A node comes before its children, and FindVisible
  // relies on this order to let the later match win.
  if (!node->active) return;
  visit(node, depth);
  for (Node* child : node->children) VisitVisible(child, depth + 1, visit);
}

}  // namespace

Step::Step(const char* name, Run run) { OwnSteps()[name] = std::move(run); }

Task<> RunSteps(std::string text) {
  for (Words& words : Split(text)) {
    if (AppQuitting()) co_return;
    try {
      co_await RunStep(words);
    } catch (const std::logic_error& error) {  // a number that is none
      // The number's own error doesn't tell the step, so "sleep abc" would be hard to find in a
      // long script.
      throw StepError(Joined(words, 0) + ": " + error.what());
    }
  }
}

Object FindVisible(const std::string& path) {
  const size_t slash = path.find('/');
  const std::string first = path.substr(0, slash), rest = slash == std::string::npos ? "" : path.substr(slash + 1);
  Object found;
  for (Node* root : {&SceneRoot(), &PersistentRoot()})
    VisitVisible(root, 0, [&](Node* node, int) {
      if (node->name != first) return;
      Object match = node;
      std::istringstream steps(rest);
      for (std::string step; match && std::getline(steps, step, '/');) {  // what lies between two names may be left out
        const Object child = match.Find(step);
        match = child ? child : match.FindBelow(step);
      }
      // The names may have led to an inactive node, which mustn't replace a visible match found
      // earlier.
      if (match.ActiveInTree()) found = match;  // what comes later lies above
    });
  return found;
}

std::string VisibleTree() {
  std::string text;
  for (Node* root : {&SceneRoot(), &PersistentRoot()})
    VisitVisible(root, 0, [&](Node* node, int depth) {
      // The two roots are left out, so their children begin at the margin and depth - 1 can't be
      // negative.
      if (depth == 0) return;
      text += std::string(static_cast<size_t>(depth - 1) * 2, ' ') + node->name;
      if (const auto* part = dynamic_cast<TextPart*>(node->graphic)) text += " \"" + part->text + "\"";
      text += '\n';
    });
  return text;
}

}  // namespace platform
