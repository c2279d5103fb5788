#pragma once
// Videos: the picture in a texture, the sound through the mixer. A worker decodes ahead, and the audio clock tells which
// frame is shown.
//
//   auto* film = ui("film").Add<VideoPlayer>();  // shows on the image of its own object
//   film->ended.Subscribe(this, [this] { Close(); });
//   film->SetSource("https://...");              // prepares it: the first frame shows
//   film->Play();                                // begins when it is prepared

#include <deque>
#include <memory>
#include <string>

#include "platform/draw/draw.h"
#include "platform/run/value.h"
#include "platform/sound/sound.h"
#include "platform/tree/object.h"

namespace platform {

struct VideoFrame {
  double time = 0;  // from the first start on; grows on in a loop
  std::vector<uint8_t> pixels;
};

class VideoPlayer : public Component {
 public:
  Signal<> prepared, sought, ended;
  Signal<std::string> failed;  // for the log: what can't be played, and why
  AudioSource sound;           // its volume, muting and group of the mixer are the caller's, all else is the player's

  void SetSource(std::string source);  // a path or an address; "" for none
  void Play();                         // goes on, or begins anew after the end
  void Pause();
  void Stop();                             // pauses at the first frame
  bool Playing() const { return plays_; }  // or will, when it is prepared
  bool Prepared() const { return picture_ != nullptr; }
  void SetLoop(bool loop);

  double Length() const { return sound.Clip().Length(); }  // seconds
  double Position() const { return sound.Position(); }
  void SetPosition(double seconds);                       // `sought` tells when its frame shows
  const TexturePtr& Picture() const { return picture_; }  // for other images; the same until the next source
  double Delay() const { return late_; }                  // by which the last frame came too late, in seconds

 protected:
  void Frame() override;
  void Hidden() override;
  void Shown() override;

 private:
  Task<> Prepare(std::string source);
  Task<> Decode();
  void Show(const VideoFrame& frame);

  std::shared_ptr<class VideoFile> file_;  // with one job at a time
  std::deque<VideoFrame> frames_;
  int64_t ahead_ = 0;  // how many of them may wait
  TexturePtr picture_;
  Task<> preparing_;
  double round_ = 0, last_ = 0, late_ = 0;  // round_: when the present one of a loop began
  int jump_ = 0;  // counts the changes of place: what was decoded for an older one is thrown away
  bool plays_ = false, over_ = false, seeking_ = false;
  bool decoding_ = false, read_ = false;  // a job runs; there is nothing left for one
};

}  // namespace platform
