#include "tools/clips/film_writer.h"

extern "C" {
#include <libavcodec/avcodec.h>
#include <libavformat/avformat.h>
#include <libavutil/opt.h>
#include <libswscale/swscale.h>
}

#include <algorithm>
#include <stdexcept>

namespace {

constexpr int kRate = 48000;

void Check(bool right, const char* what) {
  if (!right) throw std::runtime_error(std::string("the film's ") + what + " can't be written");
}

}  // namespace

struct FilmWriter::Parts {
  AVFormatContext* container = nullptr;
  AVCodecContext *video = nullptr, *sound = nullptr;
  SwsContext* scaler = nullptr;
  AVFrame *picture = av_frame_alloc(), *samples = av_frame_alloc();
  AVPacket* packet = av_packet_alloc();

  ~Parts() {
    av_packet_free(&packet);
    av_frame_free(&picture), av_frame_free(&samples);
    sws_freeContext(scaler);
    avcodec_free_context(&video), avcodec_free_context(&sound);
    if (container) avio_closep(&container->pb);
    avformat_free_context(container);
  }

  AVCodecContext* Open(AVCodecID id, auto settings) {
    const AVCodec* const codec = avcodec_find_encoder(id);
    AVCodecContext* encoder = avcodec_alloc_context3(codec);
    settings(*encoder);
    encoder->flags |= AV_CODEC_FLAG_GLOBAL_HEADER;
    Check(codec && avcodec_open2(encoder, codec, nullptr) >= 0, "format");
    AVStream* const stream = avformat_new_stream(container, nullptr);
    stream->time_base = encoder->time_base;
    avcodec_parameters_from_context(stream->codecpar, encoder);
    return encoder;
  }

  void Write(AVCodecContext* encoder, AVFrame* frame) {  // no frame: the end
    Check(avcodec_send_frame(encoder, frame) >= 0, "frames");
    while (avcodec_receive_packet(encoder, packet) >= 0) {
      packet->stream_index = encoder == sound;
      av_packet_rescale_ts(packet, encoder->time_base, container->streams[packet->stream_index]->time_base);
      Check(av_interleaved_write_frame(container, packet) >= 0, "data");
    }
  }
};

FilmWriter::FilmWriter(const std::string& file, int width, int height, int frames_per_second)
    : parts_(std::make_unique<Parts>()) {
  Parts& p = *parts_;
  av_log_set_level(AV_LOG_ERROR);
  avformat_alloc_output_context2(&p.container, nullptr, "mp4", file.c_str());
  Check(p.container && avio_open(&p.container->pb, file.c_str(), AVIO_FLAG_WRITE) >= 0, "file");
  p.video = p.Open(AV_CODEC_ID_H264, [&](AVCodecContext& video) {
    video.width = width, video.height = height;
    video.pix_fmt = AV_PIX_FMT_YUV420P;
    video.time_base = {1, frames_per_second};
    video.gop_size = 2 * frames_per_second;
    video.thread_count = 1;  // the same film on every machine
    av_opt_set(video.priv_data, "preset", "veryfast", 0);
    av_opt_set(video.priv_data, "tune", "animation", 0);
    av_opt_set(video.priv_data, "crf", "21", 0);
  });
  p.sound = p.Open(AV_CODEC_ID_AAC, [](AVCodecContext& sound) {
    sound.sample_rate = kRate;
    sound.sample_fmt = AV_SAMPLE_FMT_FLTP;
    sound.ch_layout = AV_CHANNEL_LAYOUT_STEREO;
    sound.time_base = {1, kRate};
    sound.bit_rate = 128000;
  });
  Check(avformat_write_header(p.container, nullptr) >= 0, "beginning");
  p.picture->width = width, p.picture->height = height;
  p.picture->format = AV_PIX_FMT_YUV420P;
  p.picture->pts = 0;
  Check(av_frame_get_buffer(p.picture, 0) >= 0, "picture");
  p.scaler = sws_getContext(width, height, AV_PIX_FMT_RGBA, width, height, AV_PIX_FMT_YUV420P, SWS_BILINEAR, nullptr,
                            nullptr, nullptr);
}

FilmWriter::~FilmWriter() = default;

void FilmWriter::Add(const platform::Texture& picture) {
  Parts& p = *parts_;
  av_frame_make_writable(p.picture);
  const uint8_t* const rows[] = {picture.Pixels().data()};
  const int strides[] = {4 * picture.Width()};
  sws_scale(p.scaler, rows, strides, 0, picture.Height(), p.picture->data, p.picture->linesize);
  p.Write(p.video, p.picture);
  ++p.picture->pts;
}

void FilmWriter::Finish(const std::vector<int16_t>& samples) {
  Parts& p = *parts_;
  p.Write(p.video, nullptr);
  const int most = p.sound->frame_size, all = static_cast<int>(samples.size() / 2);
  for (int at = 0; at < all; at += most) {
    p.samples->nb_samples = std::min(most, all - at);
    p.samples->format = p.sound->sample_fmt;
    p.samples->ch_layout = p.sound->ch_layout;
    p.samples->pts = at;
    Check(av_frame_get_buffer(p.samples, 0) >= 0, "sound");
    for (int side = 0; side < 2; ++side)
      for (int n = 0; n < p.samples->nb_samples; ++n)
        reinterpret_cast<float*>(p.samples->data[side])[n] = samples[2 * (at + n) + side] / 32768.f;
    p.Write(p.sound, p.samples);
    av_frame_unref(p.samples);
  }
  p.Write(p.sound, nullptr);
  Check(av_write_trailer(p.container) >= 0, "end");
}
