#include "platform/system/device.h"

#include <SDL.h>

#include <algorithm>
#include <array>
#include <string_view>

namespace platform {
namespace {

bool HasWindow() { return SDL_WasInit(SDL_INIT_VIDEO) != 0; }

}  // namespace

void KeepScreenAwake(bool awake) {
  if (awake) SDL_DisableScreenSaver();
  else SDL_EnableScreenSaver();
}

// Some addresses come from the server or from other players, and the system would open files and programs as well.
void OpenAddress(const std::string& address) {
  constexpr std::array<std::string_view, 4> kinds = {"https://", "http://", "mailto:", "market://"};
  if (HasWindow() && std::any_of(kinds.begin(), kinds.end(), [&](auto kind) { return address.starts_with(kind); }))
    SDL_OpenURL(address.c_str());
}

std::string Clipboard() {
  char* held = SDL_GetClipboardText();
  std::string text = held ? held : "";
  SDL_free(held);
  return text;
}

void SetClipboard(const std::string& text) { SDL_SetClipboardText(text.c_str()); }

void Vibrate(int) {}  // no desktop has a motor

std::array<float, 3> Acceleration() {
  static SDL_Sensor* const sensor = []() -> SDL_Sensor* {
    if (SDL_InitSubSystem(SDL_INIT_SENSOR) != 0) return nullptr;
    for (int i = 0; i < SDL_NumSensors(); ++i)
      if (SDL_SensorGetDeviceType(i) == SDL_SENSOR_ACCEL) return SDL_SensorOpen(i);
    return nullptr;
  }();
  std::array<float, 3> reading{};
  if (!sensor) return reading;
  SDL_SensorUpdate();
  SDL_SensorGetData(sensor, reading.data(), 3);
  for (float& axis : reading) axis /= SDL_STANDARD_GRAVITY;
  return reading;
}

}  // namespace platform
