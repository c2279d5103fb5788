#pragma once
// The scene of every battle. What a mode or a season shows in it is a mechanic, in a file of its own:
//
//   struct LifeBar : Mechanic { explicit LifeBar(BattleRoom& room); void Judged(...) override; ... };
//   const MechanicKind kLifeBar{"life bar", [](const Match& match) { return match.mode == PlayMode::TeamVS; },
//                               [](BattleRoom& room) { return std::make_unique<LifeBar>(room); }};

#include "battle/battle.h"
#include "battle/versus_board.h"
#include "playroom/play_field.h"
#include "songs/audio_player.h"
#include "stage/actor.h"
#include "stage/backdrop.h"

namespace game {

class BattleRoom : public View {
 public:
  BattleRoom();
  // One more on the same lanes, whose music begins at this time by the match's clock.
  Task<> Play(Battle& round, AudioClip tune, int64_t start);
  Task<> End();  // reports, lets the mechanics end, then leads on

  const std::shared_ptr<Match> match = Match::Current;
  PlayField* const field = object.Add<PlayField>(*match->assets);
  std::optional<Backdrop> backdrop;  // none: the room has a stage of its own
  const double length;               // ms, of the song
  Battle battle;

 private:
  Task<> Start() override;
  void Frame() override;
  void Late() override;
  void Paused(bool paused) override;
  void Destroyed() override { music->Stop(); }

  void Begin(Battle& round);
  void Stop();
  bool InSong() const { return playing.Get() == &battle; }
  Task<> Arrive();
  void ShowCount(double since);
  void JoinMusic();
  void WatchNetwork();
  Task<> Hold();

  std::optional<AudioPlayer> music{std::in_place, match->assets->music, float(length)};
  std::optional<int64_t> music_at;  // when it begins, by the match's clock; none: not known yet
  Object judgement = ui("resultNodes"), mask = ui("maskSprite"), waiting = ui("waiting");
  VersusBoard* board = Open<VersusBoard>(ui("board"));
  Task<> arrivals, holding;
  bool held = false;
  int64_t left_at = 0;  // when the player looked away
  Ref<Battle> playing;  // the song or a bonus round; none between them
  int beat = -1;
  bool begun = false, reachable = true;
};

void PlaceFigures(BattleRoom& room);                  // before all mechanics, which find them in Fighter::actor
void ChangeFigure(Match& match, TemplatePtr figure);  // a song may bring another one for the computer
constexpr int kAboveSingers = 20;                     // the order of what is written beside them
constexpr size_t kHelper = 3;                         // the place of a god behind a team
Spot SpotInTeam(size_t place);                        // of three: the first one stands in front
Spot SpotOf(const Match& match, const Fighter& fighter);
std::unique_ptr<Mechanic> MakeSinging();  // everybody's hits move his own

struct MechanicKind : Registered<MechanicKind> {
  std::function<bool(const Match&)> applies;
  std::function<std::unique_ptr<Mechanic>(BattleRoom&)> make;
};

}  // namespace game
