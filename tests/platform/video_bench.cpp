#include <benchmark/benchmark.h>

#include <thread>

#include "platform/data/files.h"
#include "platform/tree/scene.h"
#include "platform/ui/widgets.h"
#include "platform/video/video.h"

using namespace platform;

namespace {

// As a moving background would be: by how much its frames come too late, in ms.
void AFilmBesideASong(benchmark::State& state) {
  AudioSource song;
  song.SetClip(ReadAudio(ContentDirectory() + "/songs/neon_tide/music.mp3"));
  auto* film = Image(Object::Make("film")).Add<VideoPlayer>();
  film->SetSource(ContentDirectory() + "/videos/last_bowl_1.mp4");
  auto frame = [next = MachineTime()]() mutable {
    StepFrame(1 / 60.0);
    next = std::max(next + 1 / 60.0, MachineTime());
    std::this_thread::sleep_for(std::chrono::duration<double>(next - MachineTime()));
  };
  while (!film->Prepared()) frame();
  double worst = 0;
  for (auto _ : state) {
    song.Play();
    film->Play();
    while (film->Playing()) frame(), worst = std::max(worst, film->Delay());
  }
  state.counters["worst_ms"] = worst * 1000;
  ClearWorld();
}
BENCHMARK(AFilmBesideASong)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
