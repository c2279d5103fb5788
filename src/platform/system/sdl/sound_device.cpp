#include "platform/sound/sound_device.h"

#include <SDL.h>

#include <utility>

#include "platform/sound/sound.h"

namespace platform {
namespace {
SDL_AudioDeviceID device = 0;
}

bool OpenSoundDevice() {
  if (device) return true;
  if (SDL_InitSubSystem(SDL_INIT_AUDIO) != 0) return false;
  SDL_AudioSpec wanted{}, given;
  wanted.freq = kSampleRate;
  wanted.format = AUDIO_F32SYS;
  wanted.channels = 2;
  wanted.samples = 512;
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

void CloseSoundDevice() {
  if (!device) return;
  SDL_CloseAudioDevice(std::exchange(device, 0));  // returns after the last request
  DisconnectDevice();
  SDL_QuitSubSystem(SDL_INIT_AUDIO);
}

}  // namespace platform
