#pragma once
// A video's data, decoded step by step. One thread at a time.

#include <memory>
#include <stdexcept>
#include <string>
#include <vector>

#include "platform/video/video.h"

namespace platform {

struct VideoError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

class VideoFile {
 public:
  VideoFile(std::string name, std::string bytes);  // throws VideoError
  ~VideoFile();
  int Width() const;
  int Height() const;

  AudioClip Sound();  // all of it; silence where there is none, so that the audio clock can tell the video's time
  void Seek(double seconds);
  std::vector<VideoFrame> Read(int most, bool loop);  // the next frames; fewer at the end, none after it

 private:
  struct Parts;
  std::unique_ptr<Parts> parts_;
};

}  // namespace platform
