#include "platform/run/steps.h"

#include <cstdio>
#include <sstream>
#include <thread>

#include "platform/tree/scene.h"
#include "platform/ui/widgets.h"

namespace platform {
namespace {

constexpr double kWaitLimit = 240;  // seconds: a song is played to its end in one wait
constexpr double kEntrance = 3;     // until what a new scene loads, moves in and counts up has come to rest

using Words = Step::Words;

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

// Why a finger can't reach it; "" when it can.
std::string Obstacle(Object widget) {
  if (!widget) return "there is none";
  if (const auto* button = widget.Get<ButtonPart>(); button && !button->clickable) return "it is off";
  const Vec2 middle = widget.ToScreen() * widget.LocalRect().Center();
  if (IsSecondTap(middle)) return "it has just come to where the last tap was";
  const Object touched = Pick(middle);
  std::string path;
  for (Object at = touched; at; at = at.Parent()) {
    if (at == widget) return "";
    path = at.Name() + (path.empty() ? "" : "/") + path;
  }
  return touched ? path + " covers it" : "nothing there hears a finger";
}

Task<> WaitFor(double seconds, std::function<bool()> holds) {
  const double limit = MachineTime() + seconds;
  co_await Until([&] { return holds() || MachineTime() > limit; });
  if (!holds()) throw StepError("not in time");
}
double Limit(const Words& words, double usual = kWaitLimit) { return words.size() > 2 ? std::stod(words[2]) : usual; }

Task<> Drag(std::string path, float way) {
  constexpr int kFrames = 12;
  co_await WaitFor(kTapLimit, [&] { return static_cast<bool>(FindVisible(path)); });
  const Object widget = FindVisible(path);
  InputEvent event{InputEvent::Kind::Down, 100, widget.ToScreen() * widget.LocalRect().Center(), "", MachineTime()};
  Feed(event);
  event.kind = InputEvent::Kind::Move;
  for (int i = 0; i < kFrames; ++i) {
    co_await NextFrame();
    event.point.y += way * CanvasFactor() / kFrames;
    event.time = MachineTime();
    Feed(event);
  }
  event.kind = InputEvent::Kind::Up;
  Feed(event);
}

void Press(const Words& words) {
  const int lane = words[1].at(0) - '0';
  if (lane < 0 || lane > 3 || (words[2] != "down" && words[2] != "up")) throw StepError("lanes 0 to 3, down or up");
  if (!LanePoint(lane)) throw StepError("nothing is being played");
  Feed({words[2] == "down" ? InputEvent::Kind::Down : InputEvent::Kind::Up, lane, *LanePoint(lane), "", MachineTime()});
}

void Shoot(const std::string& file) {
  LayOut();
  DrawList list;
  DrawScene(list);
  SavePicture(*PaintPicture(list, StyleColor("ground")), file);
}

// As a player sees it: a frame isn't whole before its end.
Task<> ShootFrame(std::string file) {
  co_await EndOfFrame();
  {
    const StoppedClock painting;  // else the next frame would be as far away as it takes to paint
    Shoot(file);
  }
  co_await NextFrame();
}

Task<> Film(Words words) {
  const int count = std::stoi(words[2]);
  const double every = std::stod(words[3]) / 1000, start = MachineTime();
  for (int i = 0; i < count; ++i) {
    co_await Until([&] { return MachineTime() >= start + i * every; });
    co_await ShootFrame(words[1] + (i < 10 ? "_0" : "_") + std::to_string(i) + ".png");
  }
}

Task<> Type(Words words) {
  co_await TapWidget(words[1]);
  Feed({InputEvent::Kind::Text, 0, {}, Joined(words, 2), MachineTime()});
}

std::function<Task<>(Words)> AtOnce(std::function<void(const Words&)> run) {
  return [run = std::move(run)](const Words& words) {
    run(words);
    return Task<>();
  };
}

const Step kSteps[] = {
    {"wait", 1, [](Words w) { return WaitFor(Limit(w), [=] { return ActiveScene() == w[1] || FindVisible(w[1]); }); }},
    {"gone", 1, [](Words w) { return WaitFor(Limit(w), [=] { return !FindVisible(w[1]); }); }},
    {"tap", 1, [](Words w) { return TapWidget(w[1], Limit(w, kTapLimit)); }},
    {"drag", 2, [](Words w) { return Drag(w[1], std::stof(w[2])); }},
    {"type", 2, Type},
    {"finger", 2, AtOnce(Press)},
    {"sleep", 1, [](Words w) -> Task<> { co_await UnscaledDelay(std::stod(w[1]) * 1000); }},
    {"away", 1, AtOnce([](const Words& w) {
       PauseApp(true);
       std::this_thread::sleep_for(std::chrono::duration<double>(std::stod(w[1])));
       PauseApp(false);
     })},
    {"shot", 1, [](Words w) { return ShootFrame(w[1]); }},
    {"film", 3, Film},
    {"tree", 0, AtOnce([](const Words&) {
       std::fputs(VisibleTree().c_str(), stdout);
       std::fflush(stdout);
     })},
    {"quit", 0, AtOnce([](const Words&) { QuitApp(); })},
};

template <class Visit>
void VisitVisible(Node* node, int depth, Visit visit) {
  if (!node->active) return;
  visit(node, depth);
  for (Node* child : node->children) VisitVisible(child, depth + 1, visit);
}

}  // namespace

Task<> TapWidget(std::string path, double seconds) {
  Vec2 place{-1, -1};
  int still = 0;  // frames: a widget on its way would be gone before the finger is up again
  std::string obstacle;
  const auto reached = [&] {
    const Object widget = FindVisible(path);
    obstacle = Obstacle(widget);
    if (!obstacle.empty()) return false;
    const Vec2 before = std::exchange(place, widget.ToScreen() * widget.LocalRect().Center());
    still = (place - before).Length() < 4 ? still + 1 : 0;
    return still >= 3;
  };
  try {
    co_await WaitFor(seconds, reached);
  } catch (const StepError& late) {
    throw StepError(std::string(late.what()) + ": " + (obstacle.empty() ? "it moves" : obstacle));
  }
  InputEvent event{InputEvent::Kind::Down, 100, place, "", MachineTime()};
  Feed(event);
  co_await NextFrame();
  event.kind = InputEvent::Kind::Up;
  event.time = MachineTime();
  Feed(event);
}

Step::Step(const char* name, std::function<void(const Words&)> run) : Step(name, 0, AtOnce(std::move(run))) {}
Step::Step(const char* name, size_t needed, std::function<Task<>(Words)> action)
    : Registered(name), count(needed), run(std::move(action)) {}

Task<> RunSteps(std::string text) {
  bool entered = false;
  for (const Words& words : Split(text)) {
    if (AppQuitting()) co_return;
    std::string fault;
    try {
      const Step* step = Step::Find(words[0]);
      if (!step) throw StepError("there is no such step");
      if (words.size() <= step->count) throw StepError("words are missing");
      if (entered && words[0] == "shot") co_await UnscaledDelay(kEntrance * 1000);
      co_await step->run(words);
      entered = words[0] == "wait" && ActiveScene() == words[1];
    } catch (const std::invalid_argument&) {
      fault = "not a number";
    } catch (const std::exception& error) {
      fault = error.what();
    }
    if (!fault.empty()) throw StepError(Joined(words, 0) + ": " + fault);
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
      if (match.ActiveInTree()) found = match;  // what comes later lies above
    });
  return found;
}

std::string VisibleTree() {
  std::string text;
  for (Node* root : {&SceneRoot(), &PersistentRoot()})
    VisitVisible(root, 0, [&](Node* node, int depth) {
      if (depth == 0) return;
      text += std::string(static_cast<size_t>(depth - 1) * 2, ' ') + node->name;
      if (const auto* part = dynamic_cast<TextPart*>(node->graphic)) text += " \"" + part->text + "\"";
      text += '\n';
    });
  return text;
}

}  // namespace platform
