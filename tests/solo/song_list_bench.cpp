// The main room with 5,000 songs; the drawing itself is left out.

#include <benchmark/benchmark.h>

#include "platform/run/steps.h"
#include "platform/tree/scene.h"
#include "platform/ui/controls.h"
#include "platform/ui/list.h"
#include "songs/songs_manager.h"

namespace game {
namespace {

void FillCatalogue() {
  SongsManager::Instance().mainStageModels.clear();
  for (int i = 0; i < 5000; ++i) {
    StageModel song;
    song.MetaModel = {.Sid = std::to_string(i),
                      .Title = "Song " + std::to_string(i * 7919),
                      .Artist = "The " + std::to_string(i % 97)};
    song.Restriction = RestrictionModel{.UnlockStatus = true};
    song.MoreStageModels.assign(2, song);
    SongsManager::Instance().AddSongInModelList(std::move(song));
  }
}

struct Frame {
  DrawList list;
  void Step() {
    StepFrame(0.016);
    DrawScene(list);
    benchmark::DoNotOptimize(list.Vertices().data());
  }
};

void FirstFrameOfTheSongList(benchmark::State& state) {
  FillCatalogue();
  Frame frame;
  for (auto _ : state) {
    state.PauseTiming();
    LoadScene("MainRoom");
    frame.Step();
    state.ResumeTiming();
    frame.Step();
  }
  ClearWorld();
}
BENCHMARK(FirstFrameOfTheSongList)->Unit(benchmark::kMillisecond);

void ScrollingTheSongList(benchmark::State& state) {
  FillCatalogue();
  Frame frame;
  LoadScene("MainRoom");
  for (int i = 0; i < 60; ++i) frame.Step();
  const List songs(FindVisible("songList"));
  float offset = 0;
  for (auto _ : state) {
    songs.part()->SetOffset(offset += 59);  // a new row every fourth frame
    frame.Step();
    if (offset > 1'000'000) offset = 0;
  }
  ClearWorld();
}
BENCHMARK(ScrollingTheSongList)->Unit(benchmark::kMicrosecond);

// A key in the search field, with the frame that shows what it found.
void TypingInTheSearchField(benchmark::State& state) {
  FillCatalogue();
  Frame frame;
  LoadScene("MainRoom");
  for (int i = 0; i < 60; ++i) frame.Step();
  const TextInput field(FindObject("searchBox/searchField"));
  bool more = false;
  for (auto _ : state) {
    field.SetValue((more = !more) ? "song 7" : "song 79");
    frame.Step();
  }
  field.SetValue("");
  ClearWorld();
}
BENCHMARK(TypingInTheSearchField)->Unit(benchmark::kMillisecond);

void ChoosingDifficulties(benchmark::State& state) {
  FillCatalogue();
  Frame frame;
  LoadScene("MainRoom");
  for (int i = 0; i < 60; ++i) frame.Step();
  bool more = false;
  for (auto _ : state) {
    SongsManager::Instance().SetDifficulties((more = !more) ? std::vector{1} : std::vector{1, 2});
    frame.Step();
  }
  SongsManager::Instance().SetDifficulties({});
  ClearWorld();
}
BENCHMARK(ChoosingDifficulties)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace game
