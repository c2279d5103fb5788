// The game's program: reads the command line, opens the window or none, and runs the frame loop.

#include <malloc.h>
#include <sys/stat.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <thread>

#include "app/connect.h"
#include "app/local_ads.h"
#include "app/play_song.h"
#include "app/simulate.h"
#include "foundation/app_state.h"
#include "net/exception_helper.h"
#include "platform/data/files.h"
#include "platform/data/preferences.h"
#include "platform/run/steps.h"
#include "platform/sound/sound.h"
#include "platform/system/device.h"
#include "platform/system/window.h"
#include "platform/tree/scene.h"
#include "platform/ui/scroll.h"
#include "shell/links.h"

using namespace platform;

namespace {

struct Options {
  bool headless = false, ads = false;
  std::string steps, sound_file, scene = "Splash", song, difficulty, theme, scenario, server, log_to;
  bool log = false, battle = false;
  int port = 0, singers = 2;
  Vec2 size;
};

[[noreturn]] void Fail(const std::string& message) {
  std::fprintf(stderr, "play: %s\n", message.c_str());
  std::exit(1);
}

Options ReadOptions(int argc, char** argv) {
  Options options;
  for (int i = 1; i < argc; ++i) {
    const std::string option = argv[i];
    const auto value = [&]() -> std::string {
      if (i + 1 >= argc || !*argv[i + 1]) Fail(option + " needs a value");
      return argv[++i];
    };
    if (option == "--headless") options.headless = true;
    else if (option == "--do") options.steps = value();
    else if (option == "--sound-to") options.sound_file = value();
    else if (option == "--data") SetDataDirectory(value());
    else if (option == "--ads") options.ads = true;
    else if (option == "--link") game::Links::AtLaunch = value();
    else if (option == "--server") {
      options.server = value();
      if (!options.server.starts_with("http")) Fail("--server takes an address such as http://192.168.1.20:8080");
    } else if (option == "--port") {
      options.port = std::atoi(value().c_str());
      if (options.port < 1 || options.port > 65535) Fail("--port takes a number up to 65535");
    } else if (option == "--scene") options.scene = value();
    else if (option == "--song") {
      options.song = value();
      options.scene = "PlayRoom";
    } else if (option == "--battle") options.battle = true;
    else if (option == "--singers") {
      options.singers = std::atoi(value().c_str());
      if (options.singers < 2 || options.singers > game::kMostSingers) Fail("--singers takes a number from 2 to 9");
    } else if (option == "--theme") options.theme = value();
    else if (option == "--difficulty") options.difficulty = value();
    else if (option == "--simulate") options.scenario = value();
    else if (option == "--log") options.log = true;
    else if (option == "--log-to") options.log_to = value();
    else if (option == "--size") {
      const std::string size = value();
      if (std::sscanf(size.c_str(), "%fx%f", &options.size.x, &options.size.y) != 2 || options.size.x < 100 ||
          options.size.y < 100)
        Fail("--size takes WIDTHxHEIGHT");
    } else if (option == "--help") {
      std::fputs(ReadFile(PackageDirectory() + "/docs/play.txt").c_str(), stdout);
      std::exit(0);
    } else Fail("unknown option " + option + "; see ./play --help");
  }
  if (options.battle) options.scene = "BattleRoom";
  return options;
}

Task<> Drive(std::string steps) {
  try {
    co_await RunSteps(std::move(steps));
  } catch (const StepError& error) {
    std::fprintf(stderr, "play: %s\n", error.what());
    QuitApp(1);
  }
}

// A frame begins on time; a late one is not made up for, but the game is told how long it took.
class Pace {
 public:
  explicit Pace(int rate) : length_(1.0 / rate) {}
  double Next() const { return last_ + length_; }
  double Begin() {
    const double now = MachineTime();
    return now - std::exchange(last_, now);
  }

 private:
  double length_, last_ = MachineTime();
};

void RunHeadless(Vec2 size) {
  SetScreenSize(size.x > 0 ? size : Vec2{1080, 1920});
  Pace pace(60);
  while (!AppQuitting()) {
    std::this_thread::sleep_for(std::chrono::duration<double>(pace.Next() - MachineTime()));
    StepFrame(pace.Begin());
  }
}

void RunInWindow(Vec2 size) {
  Window window("Korvandel", size);
  DrawList list;
  OpenSoundDevice();
  SetPresent([&] {
    DrawScene(list);
    window.Present(list, StyleColor("ground"));
  });
  Pace pace(std::max(60, Device().refresh_rate));
  while (!AppQuitting()) {
    const WindowEvents events = window.Wait(pace.Next());
    if (!(window.Size() == ScreenSize())) SetScreenSize(window.Size());
    if (!(events.wheel == Vec2())) TurnWheel(events.wheel_point, events.wheel);
    StepFrame(pace.Begin(), events.input);
    if (events.focus_lost) game::AppEvents::FocusLost();
    if (events.paused) {
      PauseApp(true);
      CloseSoundDevice();  // the music goes on unheard, and no song is late
    }
    if (events.resumed) {
      OpenSoundDevice();
      PauseApp(false);
    }
    if (events.quit) QuitApp();
  }
  SetPresent(nullptr);
}

}  // namespace

int main(int argc, char** argv) {
  ::umask(077);                          // the session is stored among the game's files
  ::mallopt(M_MMAP_THRESHOLD, 1 << 20);  // a song gives its memory back when it ends
  ::mallopt(M_ARENA_MAX, 2);             // each would keep what its threads had at most
  try {
    const Options options = ReadOptions(argc, argv);
    if (!options.scenario.empty()) return game::Simulate(options.scenario, options.log);
    SetErrorSink(game::ExceptionHelper::Handle);
    const Scope tidy = SceneShown.Subscribe([](const std::string&) { ::malloc_trim(0); });  // what the last one had
    LoadFonts();
    if (!options.sound_file.empty()) RecordSound(options.sound_file);
    const bool alone = options.battle || !options.song.empty();
    const auto server = alone ? nullptr : game::Connect(options.server, options.port);
    if (!options.steps.empty()) game::SetWorld("first_song", "0");  // unless the steps ask for it
    if (!options.log_to.empty()) game::KeepConsoleLog(options.log_to);
    if (options.ads) game::UseLocalAds(server.get());
    if (options.battle) game::PrepareBattle(options.song, options.difficulty, options.singers, options.theme);
    else if (alone) game::PrepareSong(options.song, options.difficulty);
    LoadScene(options.scene);
    Task<> driver;
    if (!options.steps.empty()) driver = Drive(options.steps);
    options.headless ? RunHeadless(options.size) : RunInWindow(options.size);
    driver.Cancel();  // the game may have ended before its steps
    const int status = ExitStatus();
    Prefs().Flush();
    ClearWorld();
    CloseSoundDevice();
    RecordSound("");
    return status;
  } catch (const std::exception& error) {
    Fail(error.what());
  }
}
