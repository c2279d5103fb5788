#include "platform/sound/audio_clip.h"

#include <mpg123.h>

#include <algorithm>
#include <cmath>
#include <cstring>
#include <numbers>
#include <numeric>

#include "platform/data/files.h"
#include "platform/sound/sound_device.h"

namespace platform {
namespace {

constexpr size_t kLongest = 900;  // seconds; a few bytes of silence may promise more

struct Decoded {
  std::vector<int16_t> samples;  // stereo
  long rate = 0;
  bool TooLong() const { return samples.size() / 2 > kLongest * static_cast<size_t>(rate); }
};

struct Bytes {
  std::string_view all;
  size_t at = 0;
};

ssize_t ReadBytes(void* from, void* to, size_t count) {
  auto& bytes = *static_cast<Bytes*>(from);
  count = std::min(count, bytes.all.size() - bytes.at);
  std::memcpy(to, bytes.all.data() + bytes.at, count);
  bytes.at += count;
  return static_cast<ssize_t>(count);
}

off_t SeekBytes(void* in, off_t to, int whence) {
  auto& bytes = *static_cast<Bytes*>(in);
  if (whence == SEEK_CUR) to += static_cast<off_t>(bytes.at);
  if (whence == SEEK_END) to += static_cast<off_t>(bytes.all.size());
  if (to < 0 || to > static_cast<off_t>(bytes.all.size())) return -1;
  bytes.at = static_cast<size_t>(to);
  return to;
}

Decoded DecodeMp3(std::string_view file) {
  Bytes bytes{file};
  const std::unique_ptr<mpg123_handle, decltype(&mpg123_delete)> decoder(mpg123_new(nullptr, nullptr), mpg123_delete);
  if (!decoder) throw std::bad_alloc();
  mpg123_param(decoder.get(), MPG123_ADD_FLAGS, MPG123_QUIET | MPG123_FORCE_STEREO | MPG123_GAPLESS, 0);
  mpg123_replace_reader_handle(decoder.get(), ReadBytes, SeekBytes, nullptr);
  Decoded decoded;
  int channels = 0, encoding = 0;
  if (mpg123_open_handle(decoder.get(), &bytes) != MPG123_OK ||
      mpg123_getformat(decoder.get(), &decoded.rate, &channels, &encoding) != MPG123_OK ||
      mpg123_format_none(decoder.get()) != MPG123_OK ||
      mpg123_format(decoder.get(), decoded.rate, MPG123_STEREO, MPG123_ENC_SIGNED_16) != MPG123_OK)
    return {};
  auto& samples = decoded.samples;
  if (const off_t length = mpg123_length(decoder.get()); length > 0 && length < 1 << 24) samples.reserve(length * 2);
  int result = MPG123_OK;
  while ((result == MPG123_OK || result == MPG123_NEW_FORMAT) && !decoded.TooLong()) {
    std::array<int16_t, 16384> part;
    size_t size = 0;
    result = mpg123_read(decoder.get(), part.data(), sizeof part, &size);
    samples.insert(samples.end(), part.begin(), part.begin() + size / sizeof(int16_t));
  }
  return decoded;  // a file that breaks off plays up to there
}

template <class T>
T Number(std::string_view bytes, size_t at) {
  T number{};
  if (at + sizeof number <= bytes.size()) std::memcpy(&number, bytes.data() + at, sizeof number);
  return number;
}

Decoded DecodeWav(std::string_view file) {
  Decoded decoded;
  int channels = 0;
  for (size_t at = 12; at + 8 <= file.size();) {
    const auto chunk = file.substr(at + 8, Number<uint32_t>(file, at + 4));
    if (file.substr(at, 4) == "fmt ") {
      channels = Number<uint16_t>(chunk, 2);
      decoded.rate = Number<uint32_t>(chunk, 4);
      if (Number<uint16_t>(chunk, 14) != 16) return {};
    } else if (file.substr(at, 4) == "data" && channels > 0) {
      const size_t frame = 2 * channels;
      decoded.samples.reserve(chunk.size() / frame * 2);
      for (size_t i = 0; i + frame <= chunk.size(); i += frame) {
        decoded.samples.push_back(Number<int16_t>(chunk, i));
        decoded.samples.push_back(Number<int16_t>(chunk, channels > 1 ? i + 2 : i));
      }
    }
    at += 8 + chunk.size() + chunk.size() % 2;
  }
  return decoded;
}

// Brings the samples to the output's rate with a windowed sinc. The positions between two input samples repeat, so
// there is one row of weights for each.
std::vector<int16_t> Resample(const std::vector<int16_t>& in, int rate) {
  const int common = std::gcd(rate, kSampleRate), up = kSampleRate / common, down = rate / common;
  const double band = std::min(1.0, static_cast<double>(kSampleRate) / rate);
  const int half = static_cast<int>(std::ceil(16 / band)), taps = 2 * half;
  std::vector<float> weights(static_cast<size_t>(up) * taps);
  for (int row = 0; row < up; ++row) {
    float* const weight = &weights[static_cast<size_t>(row) * taps];
    for (int tap = 0; tap < taps; ++tap) {
      const double x = tap - half + 1 - static_cast<double>(row) / up, angle = std::numbers::pi * x;
      const double sinc = std::abs(x) < 1e-9 ? 1 : std::sin(band * angle) / (band * angle);
      weight[tap] = static_cast<float>(sinc * (0.5 + 0.5 * std::cos(angle / half)));
    }
    const float sum = std::accumulate(weight, weight + taps, 0.0f);
    for (int tap = 0; tap < taps; ++tap) weight[tap] /= sum;
  }

  const auto frames = static_cast<int64_t>(in.size() / 2);
  std::vector<int16_t> out(static_cast<size_t>(frames * up / down) * 2);
  for (size_t n = 0; n < out.size() / 2; ++n) {
    const int64_t position = static_cast<int64_t>(n) * down, first = position / up - half + 1;
    const float* const weight = &weights[static_cast<size_t>(position % up) * taps];
    float left = 0, right = 0;
    const int64_t end = std::min<int64_t>(taps, frames - first);
    for (int64_t tap = std::max<int64_t>(0, -first); tap < end; ++tap) {
      left += weight[tap] * in[(first + tap) * 2];
      right += weight[tap] * in[(first + tap) * 2 + 1];
    }
    out[n * 2] = static_cast<int16_t>(std::lround(std::clamp(left, -32768.0f, 32767.0f)));
    out[n * 2 + 1] = static_cast<int16_t>(std::lround(std::clamp(right, -32768.0f, 32767.0f)));
  }
  return out;
}

}  // namespace

AudioClip::AudioClip(std::string name, std::string_view bytes) {
  Decoded decoded = bytes.starts_with("RIFF") ? DecodeWav(bytes) : DecodeMp3(bytes);
  if (decoded.rate < 8000 || decoded.rate > 192000 || decoded.TooLong()) decoded.samples.clear();
  else if (decoded.rate != kSampleRate) decoded.samples = Resample(decoded.samples, static_cast<int>(decoded.rate));
  if (decoded.samples.empty()) throw AudioError(name + " is not a sound that can be played");
  decoded.samples.shrink_to_fit();  // a song takes megabytes, and was read piece by piece
  data_ = std::make_shared<const Data>(std::move(name), std::move(decoded.samples));
}

AudioClip::AudioClip(std::string name, std::vector<int16_t> samples)
    : data_(std::make_shared<const Data>(std::move(name), std::move(samples))) {}

const std::string& AudioClip::Name() const {
  static const std::string none;
  return data_ ? data_->name : none;
}

double AudioClip::Length() const { return data_ ? static_cast<double>(data_->Frames()) / kSampleRate : 0; }

AudioClip ReadAudio(const std::string& path) { return AudioClip(path.substr(path.rfind('/') + 1), ReadFile(path)); }

Task<AudioClip> LoadAudio(std::string path) {
  if (path.starts_with("file://")) path.erase(0, 7);
  co_return co_await OnWorker([path] { return ReadAudio(path); });
}

}  // namespace platform
