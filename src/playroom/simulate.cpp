#include "playroom/simulate.h"

#include <cstdio>

#include "platform/data/files.h"
#include "playroom/core/solo_play.h"

namespace game {
namespace {
using platform::Json;
using platform::JsonError;

struct Scenario {
  platform::Json beatmap;
  int hp = 0, side = 0, frame_ms = 0;
  std::vector<std::vector<int64_t>> touches;  // time, lane, pressed

  void Json(platform::JsonFields& f) {
    f.Vital("beatmap", beatmap);
    f.Vital("hp", hp);
    f.Vital("side", side);
    f.Vital("frame_ms", frame_ms);
    f.Vital("touches", touches);
  }

  void AfterJson() const {
    int64_t latest = 0;
    for (size_t i = 0; i < touches.size(); ++i) {
      const auto& touch = touches[i];
      const bool valid = touch.size() == 3 && touch[0] >= latest && touch[1] >= 0 && touch[1] < kLaneCount &&
                         (touch[2] == 0 || touch[2] == 1);
      if (!valid) throw JsonError("touch " + std::to_string(i) + " is no [time, lane, state] in time order");
      latest = touch[0];
    }
  }
};

const char* Name(InnerHitResult result) {
  switch (result) {
    case InnerHitResult::Perfect:
      return "perfect";
    case InnerHitResult::Great:
      return "great";
    case InnerHitResult::Good:
      return "good";
    default:
      return "miss";
  }
}

// A room without a screen. The play ends for good when the song or the HP do.
class BareRoom : public SoloRoom {
 public:
  BareRoom(BeatmapModel chart, const SoloSetup& setup) : play_(std::move(chart), setup, *this) {
    play_.states.Enter(PlayState::Playing);
  }

  bool Over() const { return !result_.IsNull(); }
  void Frame(int64_t now) { play_.Frame(double(now_ = now)); }
  void Lanes(const std::array<bool, kLaneCount>& down, int64_t now) { play_.Lanes(down, double(now_ = now)); }

  Json Result(bool with_log) const {
    Json result = result_;
    if (with_log) result.Set("log", log_);
    return result;
  }

 private:
  void SongOver() override { End("song"); }
  void BloodChanged(int hp, int) override {
    if (hp <= 0) End("hp");
  }

  void End(const char* by) {
    if (Over()) return;
    result_ = platform::WriteJson(play_.Summary(double(now_)));
    result_.Set("ended_by", by);
    result_.Set("end_ms", now_);
    play_.states.Enter(PlayState::Over);
  }

  void NoteJudged(const Note& note, NoteStep step) override {
    if (Over() || note.IsCPUCell()) return;
    switch (step) {
      case NoteStep::Tap:
        return Log(note, "tap", note.result);
      case NoteStep::Check:
        return Log(note, "check " + std::to_string(note.next_check - 1), note.head);
      case NoteStep::Head:
        if (note.result.IsNone()) Log(note, "head", note.head);
        return;
      case NoteStep::End:
        // A hold that runs out without a hit is one judgement, that of its head.
        if (!note.head.IsMiss()) Log(note, note.head.IsNone() ? "head" : "end", note.result);
        return;
    }
  }
  void Log(const Note& note, std::string step, const HitResult& result) {
    log_.Add(Json::Array{note.id, std::move(step), Name(result.innerHitResult), now_});
  }

  int64_t now_ = 0;
  Json result_, log_{Json::Array{}};
  SoloPlay play_;
};

}  // namespace

std::string SimulateScenario(std::string_view text, bool log) {
  const auto scenario = platform::ParseJson<Scenario>(text);
  if (scenario.frame_ms < 1) throw JsonError("frame_ms must be at least 1");
  BeatmapModel chart = StageJsonParser::ParseFromJson(scenario.beatmap);
  StageMetaModel stage;
  stage.PlayTypeValue = scenario.side;

  const SoloSetup setup{.side = stage.GetPlayType(), .hp = scenario.hp, .length = double(chart.TotalTime)};
  BareRoom room(std::move(chart), setup);
  std::array<bool, kLaneCount> down{};
  auto touch = scenario.touches.begin();
  for (int64_t frame = 0; !room.Over(); frame += scenario.frame_ms) {
    for (; touch != scenario.touches.end() && (*touch)[0] <= frame && !room.Over(); ++touch) {
      down[(*touch)[1]] = (*touch)[2];
      room.Lanes(down, (*touch)[0]);
    }
    if (!room.Over()) room.Frame(frame);
  }
  return room.Result(log).Text();
}

int Simulate(const std::string& file, bool log) {
  try {
    std::printf("%s\n", SimulateScenario(platform::ReadFile(file), log).c_str());
    return 0;
  } catch (const JsonError& error) {
    std::fprintf(stderr, "%s: %s\n", file.c_str(), error.what());
  } catch (const platform::FileError& error) { std::fprintf(stderr, "%s\n", error.what()); }
  return 1;
}

}  // namespace game
