/*
 * Decodes a video that lies in memory with FFmpeg: its whole sound in one go as stereo samples,
 * its pictures a few at a time as RGBA. FFmpeg reads through ReadBytes() and SeekBytes(), and the
 * constructor turns away what has no picture stream, no known length or too large a size. Sound()
 * and Read() draw on the same container, packet and frame, so reading the sound uses up the
 * pictures' packets too and puts the place back to the start. Ask for the sound before the
 * pictures, or seek again after it.
 */
#include "platform/video/video_file.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libswresample/swresample.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <array>
#include <cstring>
#include <utility>

#include "platform/sound/sound_device.h"

namespace platform {
namespace {

constexpr int kLargest = 4096;    // pixels of a side
constexpr double kLongest = 900;  // seconds; the sound lies in memory

// FFmpeg's freeing functions mostly take the address of a pointer in order to clear it. Here that
// clears only the parameter, which is enough, since the unique_ptr is done with it.
struct Free {
  void operator()(AVCodecContext* codec) const { avcodec_free_context(&codec); }
  void operator()(AVPacket* packet) const { av_packet_free(&packet); }
  void operator()(AVFrame* frame) const { av_frame_free(&frame); }
  void operator()(SwsContext* scaler) const { sws_freeContext(scaler); }
  void operator()(SwrContext* resampler) const { swr_free(&resampler); }
  void operator()(AVIOContext* io) const {
    // The buffer is freed through `io`, since FFmpeg may have replaced the one it was given at
    // first.
    av_freep(&io->buffer);
    avio_context_free(&io);
  }
  void operator()(AVFormatContext* container) const { avformat_close_input(&container); }
};
template <class T>
using Held = std::unique_ptr<T, Free>;

struct Bytes {
  std::string all;
  int64_t at = 0;
};

// With 10 bytes in all and `at` at 8, a request for 4 gives 2, and the next one the end. The
// smaller count is chosen in 64 bits, before it is narrowed to int.
int ReadBytes(void* from, uint8_t* to, int count) {
  auto& bytes = *static_cast<Bytes*>(from);
  count = static_cast<int>(std::min<int64_t>(count, std::ssize(bytes.all) - bytes.at));
  if (count <= 0) return AVERROR_EOF;
  std::memcpy(to, bytes.all.data() + bytes.at, count);
  bytes.at += count;
  return count;
}

int64_t SeekBytes(void* in, int64_t to, int whence) {
  auto& bytes = *static_cast<Bytes*>(in);
  // A question for the size, which must not move the place.
  if (whence & AVSEEK_SIZE) return std::ssize(bytes.all);
  if (whence == SEEK_CUR) to += bytes.at;
  if (whence == SEEK_END) to += std::ssize(bytes.all);
  // The place just behind the last byte is allowed; the next read there reports the end. A refused
  // seek leaves `at` as it was.
  return to < 0 || to > std::ssize(bytes.all) ? -1 : bytes.at = to;
}

}  // namespace

struct VideoFile::Parts {
  std::string name;
  Bytes bytes;
  // Declared before `container`, so it is destroyed after it: closing a container leaves a reader
  // that was handed in to its owner.
  Held<AVIOContext> io;
  Held<AVFormatContext> container;
  Held<AVCodecContext> video;
  Held<SwsContext> scaler;
  Held<AVFrame> picture{
      av_frame_alloc()};  // of the film's size, whatever that of a frame; its rows have room behind them
  Held<AVPacket> packet{av_packet_alloc()};
  Held<AVFrame> frame{av_frame_alloc()};
  int stream = -1, sound = -1;
  double length = 0, from = 0, round = 0;  // frames before `from` aren't wanted; `round`: when the present one began
  bool ended = false;

  AVRational TimeBase(int of) const { return container->streams[of]->time_base; }
  // Containers may begin at a time other than zero, while callers count from zero. Rewind() adds
  // this and Read() takes it off: with a start of 0.5, Rewind(2) seeks to 2.5 seconds.
  double Start() const {
    return container->start_time == AV_NOPTS_VALUE ? 0 : container->start_time / double{AV_TIME_BASE};
  }

  Held<AVCodecContext> Open(int of, int threads) const {
    const AVCodecParameters* const kind = container->streams[of]->codecpar;
    const AVCodec* const codec = avcodec_find_decoder(kind->codec_id);
    Held<AVCodecContext> decoder(codec ? avcodec_alloc_context3(codec) : nullptr);
    if (!decoder || avcodec_parameters_to_context(decoder.get(), kind) < 0) return nullptr;
    decoder->thread_count = threads;
    return avcodec_open2(decoder.get(), codec, nullptr) < 0 ? nullptr : std::move(decoder);
  }

  // The stream's next frame; false at the end. What is damaged is skipped.
  bool Next(AVCodecContext& decoder, int of) {
    // Frames are taken until the decoder asks for more, then one packet is read. When the file
    // runs out, the null packet makes the decoder hand over the frames it still holds, and after
    // these it reports its end.
    while (true) {
      const int got = avcodec_receive_frame(&decoder, frame.get());
      if (got >= 0) return true;
      if (got != AVERROR(EAGAIN)) return false;
      const bool more = av_read_frame(container.get(), packet.get()) >= 0;
      if (!more) avcodec_send_packet(&decoder, nullptr);
      else if (packet->stream_index == of) avcodec_send_packet(&decoder, packet.get());
      av_packet_unref(packet.get());
    }
  }

  void Rewind(double seconds) {
    const auto to = static_cast<int64_t>((seconds + Start()) * AV_TIME_BASE);
    // This lands at a key frame at or before the time, since later frames build on it. Read()
    // drops those that end before `from`.
    av_seek_frame(container.get(), -1, to, AVSEEK_FLAG_BACKWARD);
    // Drops what was decoded for the old place. A decoder that has reached its end also takes no
    // packets until it is flushed.
    avcodec_flush_buffers(video.get());
    from = seconds;
    ended = false;
  }

  std::vector<uint8_t> Pixels() {
    // The old scaler is handed over, because this call either gives it back or frees it and makes
    // another, as when the frame size changes midway.
    scaler.reset(sws_getCachedContext(scaler.release(), frame->width, frame->height, AVPixelFormat(frame->format),
                                      picture->width, picture->height, AV_PIX_FMT_RGBA, SWS_BILINEAR, nullptr, nullptr,
                                      nullptr));
    if (scaler)
      sws_scale(scaler.get(), frame->data, frame->linesize, 0, frame->height, picture->data, picture->linesize);
    const size_t row = size_t{4} * picture->width;
    std::vector<uint8_t> pixels(row * picture->height);
    // Copied row by row, since a row of `picture` can be longer than its pixels: 100 pixels are
    // 400 bytes, but may take 448 there.
    for (int y = 0; y < picture->height; ++y)
      std::memcpy(&pixels[y * row], picture->data[0] + ptrdiff_t{y} * picture->linesize[0], row);
    return pixels;
  }
};

VideoFile::VideoFile(std::string name, std::string bytes) : parts_(std::make_unique<Parts>()) {
  Parts& p = *parts_;
  p.name = std::move(name);
  p.bytes.all = std::move(bytes);
  const auto check = [&](bool right) {
    if (!right) throw VideoError(p.name + " is not a video that can be played");
  };

  // This holds for the whole process, not just for this video.
  av_log_set_level(AV_LOG_QUIET);
  constexpr int kBuffer = 1 << 16;
  p.io.reset(avio_alloc_context(static_cast<uint8_t*>(av_malloc(kBuffer)), kBuffer, 0, &p.bytes, ReadBytes, nullptr,
                                SeekBytes));
  AVFormatContext* container = avformat_alloc_context();
  container->pb = p.io.get();
  // Not the kinds that are lists of other files.
  container->format_whitelist = av_strdup("mov,mp4,m4a,3gp,3g2,mj2,matroska,webm");
  // On failure this frees the context itself, so p.container takes it over only afterwards.
  check(avformat_open_input(&container, nullptr, nullptr, nullptr) >= 0);
  p.container.reset(container);
  check(avformat_find_stream_info(container, nullptr) >= 0);
  p.stream = av_find_best_stream(container, AVMEDIA_TYPE_VIDEO, -1, -1, nullptr, 0);
  p.sound = av_find_best_stream(container, AVMEDIA_TYPE_AUDIO, -1, p.stream, nullptr, 0);
  check(p.stream >= 0);
  const AVCodecParameters& size = *container->streams[p.stream]->codecpar;
  // Checked before the picture's buffer is allocated from these numbers.
  check(size.width > 0 && size.height > 0 && size.width <= kLargest && size.height <= kLargest);
  // An unknown duration is a huge negative number, so the next check refuses it as well.
  p.length = container->duration / double{AV_TIME_BASE};
  check(p.length > 0 && p.length < kLongest);
  p.video = p.Open(p.stream, 2);
  check(p.video != nullptr);
  p.picture->width = size.width;
  p.picture->height = size.height;
  p.picture->format = AV_PIX_FMT_RGBA;
  check(av_frame_get_buffer(p.picture.get(), 64) >= 0);
}

VideoFile::~VideoFile() = default;
int VideoFile::Width() const { return parts_->picture->width; }
int VideoFile::Height() const { return parts_->picture->height; }

AudioClip VideoFile::Sound() {
  Parts& p = *parts_;
  // Two samples, left and right, for each moment.
  const size_t length = std::llround(p.length * kSampleRate) * 2;
  std::vector<int16_t> samples;
  if (const auto decoder = p.sound >= 0 ? p.Open(p.sound, 1) : nullptr) {
    samples.reserve(length);
    Held<SwrContext> resampler;
    std::array<int, 3> resampled{};
    while (samples.size() < length && p.Next(*decoder, p.sound)) {
      const std::array kind{p.frame->format, p.frame->sample_rate, p.frame->ch_layout.nb_channels};
      // `resampled` begins with zeros, so the first frame makes a resampler too.
      if (std::exchange(resampled, kind) != kind) {  // it may change midway
        AVChannelLayout stereo = AV_CHANNEL_LAYOUT_STEREO;
        SwrContext* made = nullptr;
        swr_alloc_set_opts2(&made, &stereo, AV_SAMPLE_FMT_S16, kSampleRate, &p.frame->ch_layout,
                            AVSampleFormat(p.frame->format), p.frame->sample_rate, 0, nullptr);
        resampler.reset(made);
        if (!made || swr_init(made) < 0) break;
      }
      const size_t before = samples.size();
      // An upper bound, so the samples grow by it and are then cut to what came: with room for
      // 1100 and 1024 converted, 2200 are added and 2048 stay. A negative count is an error and
      // adds nothing.
      const int room = swr_get_out_samples(resampler.get(), p.frame->nb_samples);
      samples.resize(before + size_t{2} * std::max(room, 0));
      uint8_t* to[] = {reinterpret_cast<uint8_t*>(samples.data() + before)};
      const int got = swr_convert(resampler.get(), to, room, const_cast<const uint8_t**>(p.frame->extended_data),
                                  p.frame->nb_samples);
      samples.resize(before + size_t{2} * std::max(got, 0));
    }
    p.Rewind(0);
  }
  // Cuts what is too long and fills up with zeros, which are silence, also after a break or
  // without a sound stream. So the clip is as long as the video.
  samples.resize(length);
  return {p.name, std::move(samples)};
}

void VideoFile::Seek(double seconds) {
  parts_->round = 0;
  parts_->Rewind(seconds);
}

std::vector<VideoFrame> VideoFile::Read(int most, bool loop) {
  Parts& p = *parts_;
  std::vector<VideoFrame> frames;
  // Each call may go back to the start once without having seen a frame, as the last call may have
  // taken the final one. A second end right after that sets `ended`, which only Rewind() clears.
  int since_start = 1;  // a video without any frame must not be looked through for ever
  while (std::ssize(frames) < most && !p.ended) {
    if (!p.Next(*p.video, p.stream)) {
      if (!loop || since_start == 0) p.ended = true;
      else {
        p.Rewind(0);
        // Times grow on over the rounds: in a video of 10 seconds, the frame at 0.04 comes as
        // 10.04 in the second round.
        p.round += p.length;
        since_start = 0;
      }
      continue;
    }
    ++since_start;
    const int64_t stamp = p.frame->best_effort_timestamp;
    const double time = stamp == AV_NOPTS_VALUE ? p.from : stamp * av_q2d(p.TimeBase(p.stream)) - p.Start();
    const double duration = p.frame->pkt_duration * av_q2d(p.TimeBase(p.stream));
    // Keeps the frame that is showing at `from`, though it began earlier. After a seek to 2, one
    // at 1.98 that lasts 0.04 stays, and one at 1.94 goes. The small margin absorbs rounding, and
    // a frame of unknown duration is kept.
    if (time + duration > p.from + 1e-6 || duration <= 0) frames.push_back({p.round + time, p.Pixels()});
  }
  return frames;
}

}  // namespace platform
