#include "platform/sound/sound_device.h"

#include <SDL.h>

#include <algorithm>
#include <bit>
#include <utility>

#include "platform/sound/sound.h"

namespace platform {
namespace {
SDL_AudioDeviceID device = 0;
int buffer = 512;  // frames that it asks for at once
}  // namespace

bool OpenSoundDevice() {
  if (device) return true;
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
  SDL_AudioSpec wanted{}, given;
  wanted.freq = kSampleRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = static_cast<Uint16>(buffer);
  wanted.callback = [](void*, Uint8* bytes, int size) {
    FillDevice(reinterpret_cast<float*>(bytes), size / static_cast<int>(2 * sizeof(float)));
  };
  device = SDL_OpenAudioDevice(nullptr, 0, &wanted, &given, 0);
  if (!device || !ConnectDevice()) {
    SDL_CloseAudioDevice(std::exchange(device, 0));
    SDL_QuitSubSystem(SDL_INIT_AUDIO);
    return false;
  }
  SDL_PauseAudioDevice(device, 0);
  return true;
}

void SetSoundBuffer(int frames) {
  const int wanted = static_cast<int>(std::bit_ceil(static_cast<unsigned>(std::clamp(frames, 128, 8192))));
  if (std::exchange(buffer, wanted) == wanted || !device) return;
  CloseSoundDevice();
  OpenSoundDevice();
}

void CloseSoundDevice() {
  if (!device) return;
  SDL_CloseAudioDevice(std::exchange(device, 0));  // returns after the last request
  DisconnectDevice();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace platform
