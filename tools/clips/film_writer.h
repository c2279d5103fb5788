#pragma once
// Writes a film: H.264 and AAC in an MP4 file.

#include <cstdint>
#include <memory>
#include <string>
#include <vector>

#include "platform/draw/draw.h"

class FilmWriter {
 public:
  FilmWriter(const std::string& file, int width, int height, int frames_per_second);  // throws std::runtime_error
  ~FilmWriter();
  void Add(const platform::Texture& picture);        // the next frame
  void Finish(const std::vector<int16_t>& samples);  // the whole sound: stereo, 48000 a second

 private:
  struct Parts;
  std::unique_ptr<Parts> parts_;
};
