#pragma once

#include "platform/sound/sound.h"

// Samples that count up, so that each tells its place in the clip.
inline platform::AudioClip Ramp(int length, int first = 1000, uint32_t rate = 48000) {
  std::string bytes("RIFF....WAVEfmt \x10\0\0\0\1\0\1\0", 24);
  const auto append = [&](auto number) { bytes.append(reinterpret_cast<const char*>(&number), sizeof number); };
  append(rate), append(rate * 2);
  bytes.append("\2\0\x10\0data", 8);
  append(static_cast<uint32_t>(length * 2));
  for (int i = 0; i < length; ++i) append(static_cast<int16_t>(first + i));
  return platform::AudioClip("ramp", bytes);
}
