// Paints the cover of a song from the colours and the motif in its song.json.

#include <cstdio>
#include <exception>
#include <string>

#include "motifs.h"
#include "platform/data/files.h"
#include "platform/data/json.h"

namespace {

constexpr int kSize = 512, kSamples = 3;  // pixels of a side, samples of a pixel's side

Color Parse(const std::string& colour) {
  return Color::Hex(static_cast<uint32_t>(std::stoul(colour.substr(colour.starts_with('#')), nullptr, 16)));
}

platform::Texture Paint(const Painter& painter, const Palette& palette) {
  std::vector<uint8_t> pixels;
  pixels.reserve(size_t{4} * kSize * kSize);
  for (int y = 0; y < kSize; ++y) {
    for (int x = 0; x < kSize; ++x) {
      float sum[3] = {};
      for (int i = 0; i < kSamples * kSamples; ++i) {
        const float dx = (static_cast<float>(i % kSamples) + 0.5f) / kSamples,
                    dy = (static_cast<float>(i / kSamples) + 0.5f) / kSamples;
        const Color color =
            painter({(static_cast<float>(x) + dx) / kSize, 1 - (static_cast<float>(y) + dy) / kSize}, palette);
        sum[0] += std::min(color.r, 1.f), sum[1] += std::min(color.g, 1.f), sum[2] += std::min(color.b, 1.f);
      }
      for (const float part : sum)
        pixels.push_back(static_cast<uint8_t>(std::max(0.f, part) * 255 / (kSamples * kSamples) + 0.5f));
      pixels.push_back(255);
    }
  }
  return {kSize, kSize, std::move(pixels)};
}

}  // namespace

int main(int count, char** words) {
  if (count != 3) {
    std::fputs("usage: make_cover SONG.json COVER.png\n", stderr);
    return 1;
  }
  try {
    const platform::Json song = platform::Json::Parse(platform::ReadFile(words[1]));
    const auto colour = [&](size_t i) { return Parse(song["colours"][i].String()); };
    const auto motif = Motif::All().find(song["motif"].String());
    if (motif == Motif::All().end()) throw std::runtime_error("there is no motif " + song["motif"].String());
    platform::SavePicture(Paint(motif->second, {colour(0), colour(1), colour(2)}), words[2]);
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s: %s\n", words[1], error.what());
    return 1;
  }
}
