#include "platform/video/video.h"

#include "platform/data/files.h"
#include "platform/net/http.h"
#include "platform/ui/widgets.h"
#include "platform/video/video_file.h"

namespace platform {
namespace {

constexpr int64_t kAhead = 8, kBytesAhead = 64 << 20;  // frames that wait decoded

}  // namespace

void VideoPlayer::SetSource(std::string source) {
  preparing_.Cancel();
  Stop();
  sound.SetClip({});
  file_ = nullptr;
  seeking_ = false;
  picture_ = nullptr;
  if (!source.empty()) preparing_ = Prepare(std::move(source));
}

Task<> VideoPlayer::Prepare(std::string source) {
  std::string problem;
  try {
    std::string bytes;
    if (source.find("://") != std::string::npos) bytes = (co_await Fetch({.url = source})).body;
    else bytes = co_await OnWorker([source] { return ReadFile(source); });
    struct Opened {
      std::shared_ptr<VideoFile> file;
      AudioClip sound;
      std::vector<VideoFrame> first;
    };
    auto opened = co_await OnWorker([source, bytes = std::move(bytes)]() mutable {
      Opened opened{.file = std::make_shared<VideoFile>(source.substr(source.rfind('/') + 1), std::move(bytes))};
      opened.sound = opened.file->Sound();
      opened.first = opened.file->Read(1, false);
      if (opened.first.empty()) throw VideoError(source + " has no picture");
      return opened;
    });
    file_ = std::move(opened.file);
    sound.SetClip(std::move(opened.sound));
    VideoFrame& first = opened.first.front();
    ahead_ = std::clamp<int64_t>(kBytesAhead / std::ssize(first.pixels), 2, kAhead);
    picture_ = std::make_shared<Texture>(file_->Width(), file_->Height(), std::move(first.pixels));
    if (object.Get<ImagePart>()) Image(object).SetTexture(picture_);
  } catch (const std::exception& error) {
    problem = error.what();
  }
  if (!problem.empty()) {
    plays_ = false;
    failed(problem);
    co_return;
  }
  if (plays_) sound.GoOn();
  prepared();
}

void VideoPlayer::Play() {
  if (over_) SetPosition(0);
  plays_ = true;
  if (file_ && object.ActiveInTree()) sound.GoOn();
}

void VideoPlayer::Pause() {
  plays_ = false;
  sound.Pause();
}

void VideoPlayer::Stop() {
  Pause();
  SetPosition(0);
}

void VideoPlayer::SetLoop(bool loop) { sound.SetLoop(loop); }

void VideoPlayer::SetPosition(double seconds) {
  sound.SetPosition(seconds);
  ++jump_;
  frames_.clear();
  round_ = last_ = 0;
  seeking_ = true;
  over_ = read_ = false;
}

void VideoPlayer::Shown() {
  if (plays_ && file_) sound.GoOn();
}
void VideoPlayer::Hidden() { sound.Pause(); }

// One job at a time; a change of place meanwhile makes its frames worthless.
Task<> VideoPlayer::Decode() {
  decoding_ = true;
  const int jump = jump_;
  const auto file = file_;
  auto frames = co_await OnWorker(
      [file, jumped = seeking_, to = Position(), loop = sound.Loop(), most = ahead_ - std::ssize(frames_)] {
        if (jumped) file->Seek(to);
        return file->Read(static_cast<int>(most), loop);
      });
  decoding_ = false;
  if (jump != jump_ || file != file_) co_return;
  read_ = frames.empty();
  for (VideoFrame& frame : frames) frames_.push_back(std::move(frame));
  if (!std::exchange(seeking_, false) || frames_.empty()) co_return;
  Show(frames_.front());
  sought();
}

void VideoPlayer::Frame() {
  if (!file_) return;
  if (plays_ && !sound.Playing()) {
    plays_ = false;
    over_ = true;
    ended();
    return;
  }
  const double position = Position();
  if (position < last_ && plays_) round_ += Length();
  last_ = position;
  const double now = round_ + position;
  while (frames_.size() > 1 && frames_[1].time <= now) frames_.pop_front();
  if (!frames_.empty() && frames_.front().time <= now) {
    Show(frames_.front());
    frames_.pop_front();
  }
  if (!decoding_ && !read_ && std::ssize(frames_) <= ahead_ / 2) Decode();
}

void VideoPlayer::Show(const VideoFrame& frame) {
  late_ = plays_ ? round_ + Position() - frame.time : 0;
  picture_->Write({0, 0, picture_->Width(), picture_->Height()}, frame.pixels);
}

}  // namespace platform
