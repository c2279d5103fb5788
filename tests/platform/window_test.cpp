#include "platform/system/window.h"

#include <SDL.h>
#include <gtest/gtest.h>

using namespace platform;

// "down 2 at 300, 40": finger or key events in the order in which the window reported them.
static std::string Told(Window& window) {
  std::string told;
  for (const InputEvent& event : window.Wait().input) {
    static const char* const kNames[] = {"down", "move", "up",    "text", "backspace", "enter",
                                         "back", "left", "right", "up",   "down",      "key"};
    told += kNames[int(event.kind)];
    if (event.kind <= InputEvent::Kind::Up)
      told += " " + std::to_string(event.finger) + " at " + std::to_string(int(event.point.x)) + ", " +
              std::to_string(int(event.point.y));
    told += event.text + "; ";
  }
  return told;
}

// By its place, which is named by an English keyboard.
static void Press(SDL_Keycode place, bool down, bool repeated = false, SDL_Keycode letter = 0) {
  SDL_Event event{};
  event.key = {.type = Uint32(down ? SDL_KEYDOWN : SDL_KEYUP),
               .repeat = repeated,
               .keysym = {.scancode = SDL_GetScancodeFromKey(place), .sym = letter ? letter : place}};
  SDL_PushEvent(&event);
}

static void Touch(Uint32 type, SDL_FingerID id, float x, float y) {
  SDL_Event event{};
  event.tfinger = {.type = type, .fingerId = id, .x = x, .y = y};
  SDL_PushEvent(&event);
}

// Opening a window looks for the desktop, whose library leaks when there is a display.
extern "C" const char* __lsan_default_suppressions() { return "leak:libdbus"; }

TEST(Window, TurnsKeysMouseAndTouchesIntoFingers) {
  setenv("SDL_VIDEODRIVER", "dummy", 1);
  Window window("Test", {400, 800});
  Told(window);

  Press(SDLK_d, true), Press(SDLK_d, false);
  EXPECT_EQ(Told(window), "key; ");  // no lanes on the screen
  SetLanePoint(0, Vec2{50, 40});
  SetLanePoint(3, Vec2{350, 40});
  Press(SDLK_d, true), Press(SDLK_d, true, true), Press(SDLK_k, true, false, 0x43B /* л */);
  EXPECT_EQ(Told(window), "down 1 at 50, 40; down 4 at 350, 40; ");
  SetLanePoint(0, {});
  SetLanePoint(3, {});  // the lanes go while the keys are held
  Press(SDLK_d, false), Press(SDLK_k, false), Press(SDLK_ESCAPE, true), Press(SDLK_RETURN, true);
  EXPECT_EQ(Told(window), "up 1 at 50, 40; up 4 at 350, 40; back; enter; ");

  Touch(SDL_FINGERDOWN, 77, 0.5f, 0.25f), Touch(SDL_FINGERDOWN, 78, 0, 1);
  Touch(SDL_FINGERUP, 77, 0.5f, 0.5f), Touch(SDL_FINGERDOWN, 79, 0.25f, 0);
  EXPECT_EQ(Told(window), "down 5 at 200, 600; down 6 at 0, 0; up 5 at 200, 400; down 5 at 100, 800; ");

  Window wide("Wide", {1000, 400});  // the game stands upright in its middle
  Told(wide);
  EXPECT_EQ(wide.Size(), Vec2(225, 400));
  Touch(SDL_FINGERDOWN, 80, 0.5f, 0.5f), Touch(SDL_FINGERDOWN, 81, 0.3f, 0.5f);
  EXPECT_EQ(Told(wide), "down 5 at 112, 200; down 6 at -87, 200; ");
}
