/*
 * Turns a finished stereo sound into a file, as MP3 through LAME or as 16-bit WAV laid out byte by
 * byte. Both build the whole file in memory and hand it to Write(), so an encoder that fails
 * leaves nothing on disk. Failures come out as std::runtime_error.
 */
#include "sound_files.h"

#include <lame/lame.h>

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <fstream>
#include <memory>
#include <stdexcept>

namespace {
void Write(const std::string& path, const std::vector<unsigned char>& bytes) {
  std::ofstream out(path, std::ios::binary);
  out.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
  // Closing flushes the stream, so the check below sees a full disk as well as a path that
  // couldn't be opened.
  out.close();
  if (!out) throw std::runtime_error(path + ": can't be written");
}
}  // namespace

void WriteMp3(const std::string& path, const Sound& sound) {
  const std::unique_ptr<lame_global_flags, decltype(&lame_close)> lame(lame_init(), lame_close);
  lame_set_in_samplerate(lame.get(), kRate);
  lame_set_num_channels(lame.get(), 2);
  lame_set_quality(lame.get(), 5);
  lame_set_VBR(lame.get(), vbr_default);
  lame_set_VBR_quality(lame.get(), 3);
  lame_set_bWriteVbrTag(lame.get(), 1);
  if (lame_init_params(lame.get()) < 0) throw std::runtime_error("the MP3 encoder refuses its settings");

  std::vector<unsigned char> bytes(sound.size() * 5 / 4 + 20000);
  int used = lame_encode_buffer_ieee_float(lame.get(), sound.left.data(), sound.right.data(), int(sound.size()),
                                           bytes.data(), int(bytes.size()));
  if (used >= 0) {
    const int rest = lame_encode_flush(lame.get(), bytes.data() + used, int(bytes.size()) - used);
    used = rest < 0 ? rest : used + rest;
  }
  if (used < 0) throw std::runtime_error(path + ": MP3 encoding failed");
  bytes.resize(size_t(used));
  lame_get_lametag_frame(lame.get(), bytes.data(), bytes.size());  // over the empty first frame that was kept for it
  Write(path, bytes);
}

void WriteWav(const std::string& path, const Sound& sound) {
  std::vector<unsigned char> bytes;
  const auto number = [&](uint32_t value, int size) {
    for (int i = 0; i < size; ++i) bytes.push_back(uint8_t(value >> (8 * i)));
  };
  const auto text = [&](const char* four) { bytes.insert(bytes.end(), four, four + 4); };
  // Two channels of 2 bytes make 4 bytes a sample: one second is 192000.
  const uint32_t data = uint32_t(sound.size()) * 4;
  // 36 counts the header after this field: 4 for WAVE, 24 for the format chunk, 8 before the
  // samples.
  text("RIFF"), number(36 + data, 4), text("WAVE");
  text("fmt "), number(16, 4), number(1, 2), number(2, 2), number(kRate, 4), number(kRate * 4, 4), number(4, 2);
  number(16, 2), text("data"), number(data, 4);
  // Clamped first: a sample of 1.2 becomes 32767 instead of wrapping to a negative number.
  for (size_t i = 0; i < sound.size(); ++i)
    for (const float s : {sound.left[i], sound.right[i]})
      number(uint16_t(int16_t(std::lround(std::clamp(s, -1.0f, 1.0f) * 32767))), 2);
  Write(path, bytes);
}
