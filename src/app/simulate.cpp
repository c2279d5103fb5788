#include "app/simulate.h"

#include <algorithm>
#include <cstdio>

#include "battle/battle.h"
#include "platform/data/files.h"
#include "playroom/core/solo_play.h"

namespace game {
namespace {
using platform::Json;
using platform::JsonError;
using platform::JsonFields;

struct Scenario {
  platform::Json beatmap;
  int side = 0, frame_ms = 0;
  std::vector<std::vector<int64_t>> touches;  // time, lane, pressed

  void Json(JsonFields& f) {
    f.Vital("beatmap", beatmap);
    f.Vital("side", side);
    f.Vital("frame_ms", frame_ms);
    f.Vital("touches", touches);
  }

  void AfterJson() const {
    if (frame_ms < 1) throw JsonError("frame_ms must be at least 1");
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

struct SongScenario : Scenario {
  int hp = 0;
  void Json(JsonFields& f) {
    Scenario::Json(f);
    f.Vital("hp", hp);
  }
};

struct BattleScenario : Scenario {
  int difficulty = 0;
  HitRecord rival;
  std::vector<int64_t> show;  // frames after which both scores are wanted
  void Json(JsonFields& f) {
    Scenario::Json(f);
    f.Vital("difficulty", difficulty).Vital("rival", rival);
    f("show", show);
  }
  void AfterJson() const {
    Scenario::AfterJson();
    if (side != int(PlayType::Bf) && side != int(PlayType::Boss)) throw JsonError("side must be 1 or 2 in a battle");
    if (difficulty < int(BeatmapDifficulty::Easy) || difficulty > int(BeatmapDifficulty::Omega))
      throw JsonError("difficulty must be 1 to 8");
    if (!std::ranges::is_sorted(show)) throw JsonError("the times to show are not in order");
  }
};

const char* Name(InnerHitResult result) {
  switch (result) {
    case InnerHitResult::Perfect: return "perfect";
    case InnerHitResult::Great: return "great";
    case InnerHitResult::Good: return "good";
    default: return "miss";
  }
}

// A room without a screen. It notes the player's judgements.
struct BareRoom {
  int64_t now = 0;
  Json log{Json::Array{}};

  void NoteJudged(const Note& note, NoteStep step) {
    if (note.IsCPUCell()) return;
    switch (step) {
      case NoteStep::Tap: return Log(note, "tap", note.result);
      case NoteStep::Check: return Log(note, "check " + std::to_string(note.next_check - 1), note.head);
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
    log.Add(Json::Array{note.id, std::move(step), Name(result.innerHitResult), now});
  }
};

// The play ends for good when the song or the HP do.
class BareSong : BareRoom, SoloRoom {
 public:
  BareSong(const SongScenario& scenario, const BeatmapModel& chart) : play_(chart, Setup(scenario, chart), *this) {
    play_.states.Enter(PlayState::Playing);
  }

  bool Over() const { return !result_.IsNull(); }
  void Frame(int64_t time) { play_.Frame(double(now = time)); }
  void Lanes(const std::array<bool, kLaneCount>& down, int64_t time) { play_.Lanes(down, double(now = time)); }
  Json Result(bool with_log) {
    if (with_log) result_.Set("log", log);
    return result_;
  }

 private:
  static SoloSetup Setup(const SongScenario& scenario, const BeatmapModel& chart) {
    StageMetaModel stage;
    stage.PlayTypeValue = scenario.side;
    return {.side = stage.GetPlayType(), .hp = scenario.hp, .length = double(chart.TotalTime)};
  }

  void SongOver() override { End("song"); }
  void BloodChanged(int hp, int) override {
    if (hp <= 0) End("hp");
  }
  void End(const char* by) {
    if (Over()) return;
    result_ = platform::WriteJson(play_.Summary(double(now)));
    result_.Set("ended_by", by);
    result_.Set("end_ms", now);
    play_.states.Enter(PlayState::Over);
  }
  void NoteJudged(const Note& note, NoteStep step) override {
    if (!Over()) BareRoom::NoteJudged(note, step);
  }

  Json result_;
  SoloPlay play_;
};

class BareBattle : BareRoom, PlayView {
 public:
  BareBattle(const BattleScenario& scenario, const BeatmapModel& chart)
      : show_(scenario.show), match_(MatchOf(scenario)), battle_(match_, chart, chart.TotalTime, *this) {}

  bool Over() const { return battle_.Over(); }
  void Frame(int64_t time) {
    battle_.Frame(double(now = time));
    for (; next_ < show_.size() && (show_[next_] <= now || Over()); ++next_)
      shown_.Add(Json::Array{match_.fighters[0].tally.Points(), match_.fighters[1].tally.Points()});
  }
  void Lanes(const std::array<bool, kLaneCount>& down, int64_t time) { battle_.Lanes(down, double(now = time)); }
  Json Result(bool with_log) {
    Json result = Json::Object{{"player", Of(match_.fighters[0].tally)},
                               {"rival", Of(match_.fighters[1].tally)},
                               {"shown", shown_},
                               {"record", platform::WriteJson(RecordOf(battle_))}};
    if (with_log) result.Set("log", log);
    return result;
  }

 private:
  static Match MatchOf(const BattleScenario& scenario) {
    const PlayType side = PlayType(scenario.side);
    Match match;
    match.stage.Difficulty = scenario.difficulty;
    match.fighters = {{.id = "player", .side = side},
                      {.id = "rival", .side = Opposite(side), .record = std::make_shared<HitRecord>(scenario.rival)}};
    return match;
  }
  static Json Of(const Tally& tally) {
    Json side = Json::Object{{"score", tally.Points()}};
    for (const auto result :
         {InnerHitResult::Perfect, InnerHitResult::Great, InnerHitResult::Good, InnerHitResult::Miss})
      side.Set(Name(result), tally.Count(result));
    return side.Set("combo", tally.combo).Set("max_combo", tally.max_combo);
  }
  void NoteJudged(const Note& note, NoteStep step) override { BareRoom::NoteJudged(note, step); }

  const std::vector<int64_t> show_;
  size_t next_ = 0;
  Json shown_{Json::Array{}};
  Match match_;
  Battle battle_;
};

template <class Room, class Rules>
std::string Run(const Json& text, bool log) {
  const auto scenario = platform::FromJson<Rules>(text);
  Room room(scenario, StageJsonParser::ParseFromJson(scenario.beatmap));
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

}  // namespace

std::string SimulateScenario(std::string_view text, bool log) {
  const Json scenario = Json::Parse(text);
  const Json& rival = scenario["rival"];
  if (rival.IsNull()) return Run<BareSong, SongScenario>(scenario, log);
  if (rival["role"].IsNull() || rival["actions"].IsNull())
    throw JsonError("the rival's record needs a role and actions");
  return Run<BareBattle, BattleScenario>(scenario, log);
}

int Simulate(const std::string& file, bool log) {
  try {
    std::printf("%s\n", SimulateScenario(platform::ReadFile(file), log).c_str());
    return 0;
  } catch (const JsonError& error) {
    std::fprintf(stderr, "%s: %s\n", file.c_str(), error.what());
  } catch (const platform::FileError& error) {
    std::fprintf(stderr, "%s\n", error.what());
  }
  return 1;
}

}  // namespace game
