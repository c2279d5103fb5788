// Paints the films between the songs of a story, with the game's own drawing. FOLDER holds their templates, 1.txt and so
// on, as the bundles do; each film lasts as long as its part of the music, which is divided evenly among them. An event
// of a template's animator is a sound that is heard then. With MUSIC "none" the film is silent and lasts one round of its
// animator: a song's background.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <stdexcept>

#include "platform/data/files.h"
#include "platform/draw/path.h"
#include "platform/sound/audio_clip.h"
#include "platform/tree/scene.h"
#include "platform/tree/template.h"
#include "tools/clips/film_writer.h"

using namespace platform;

namespace {

constexpr int kWidth = 720, kHeight = 1280, kFrames = 30;  // a second
constexpr int kRate = 48000;

void Mix(std::vector<int16_t>& into, size_t at, const AudioClip& clip, size_t from, float volume) {
  const auto& samples = clip.Samples()->samples;
  for (; at < into.size() && from < samples.size(); ++at, ++from)
    into[at] =
        static_cast<int16_t>(std::clamp(static_cast<float>(into[at]) + volume * samples[from], -32768.f, 32767.f));
}

double RoundOf(Object made) {  // seconds
  auto* animator = MovingPart(made).Get<AnimatorPart>();
  StepFrame(0);
  animator->Advance(1);
  const double seconds = 1 / animator->Time();
  animator->Advance(seconds - 1);
  return seconds;
}

}  // namespace

int main(int argc, char** argv) try {
  if (argc != 6) throw std::runtime_error("wanted: FOLDER NUMBER MUSIC SOUNDS OUT.mp4");
  const std::string folder = argv[1], sounds = argv[4];
  const int number = std::atoi(argv[2]);
  const auto bundle = Bundle::Read(PackDirectory(folder));

  SetScreenSize({kWidth, kHeight});
  Object::Make("camera").Add<Camera>()->size = 5;
  const Object made = Template::Take(*bundle, argv[2])->Make();
  const bool silent = argv[3] == std::string("none");
  const AudioClip music = silent ? AudioClip() : ReadAudio(argv[3]);
  const auto films =
      std::ranges::count_if(bundle->Names(), [](const std::string& name) { return !name.ends_with(".moves.txt"); });
  const double length = silent ? RoundOf(made) : music.Length() / static_cast<double>(films);
  std::vector<int16_t> sound(2 * std::llround(length * kRate));
  if (!silent) Mix(sound, 0, music, sound.size() * (number - 1), 1);

  size_t now = 0;
  if (auto* animator = MovingPart(made).Get<AnimatorPart>())
    animator->happened.Subscribe(animator, [&](const std::string& name) {
      Mix(sound, 2 * now, ReadAudio(sounds + "/" + name + ".wav"), 0, 0.8f);
    });
  FilmWriter film(argv[5], kWidth, kHeight, kFrames);
  DrawList list;
  for (int frame = 0; frame < length * kFrames; ++frame) {
    now = size_t{kRate} * frame / kFrames;
    StepFrame(frame ? 1.0 / kFrames : 0);
    DrawScene(list);
    film.Add(*PaintPicture(list, {0, 0, 0, 1}));
  }
  film.Finish(sound);
  ClearWorld();
} catch (const std::exception& error) {
  std::fprintf(stderr, "make_clip: %s\n", error.what());
  return 1;
}
