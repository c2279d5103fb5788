#include "battle/live_players.h"

#include "devserver/datagrams.h"
#include "devserver/listener.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

// One of two screens at which a battle of eight notes is played, four on each side.
struct Screen {
  Screen(devserver::Server& server, size_t self) {
    match.stage.Difficulty = 3;
    match.fighters = {{.id = "left", .side = PlayType::Boss}, {.id = "right"}};
    match.self = self;
    match.shown = 1 - self;
    match.fighters[match.shown].live = true;
    match.live = std::make_shared<PlayLink>(UdpServer{"127.0.0.1", server.Live().DatagramPort()}, "token",
                                            match.Self().id, true, PingConfig());
    Begin(Battle::Song);
  }
  void Begin(Battle::Kind kind) {
    BeatmapModel chart{.Bpm = 120, .TotalTime = 1300};
    for (int i = 0; i < 8; ++i)
      chart.Actions.push_back({.ts = 200 + 150 * i, .at = 1, .keyValue = i % 4, .hitType = 1 + i % 2});
    battle.emplace(match, chart, 1300, view, kind);
    battle->mechanics.push_back(LivePlayers(*battle));
  }
  void Frame(double now) {
    std::array<bool, kLaneCount> down{};
    for (const Note& note : battle->timeline.notes)
      if (!note.IsCPUCell() && std::abs(now - double(note.ts)) < 30) down[size_t(note.action->keyValue)] = true;
    battle->Lanes(down, now);
    battle->Frame(now);
  }
  int Points(size_t who) const { return match.fighters[who].tally.Points(); }

  Match match;
  PlayView view;
  std::optional<Battle> battle;
};

class LivePlay : public LocalGame {
 protected:
  void Play(const std::function<void(double now)>& frame) {
    const double begun = MachineTime();
    for (double now = 0; now < 3200; now = (MachineTime() - begun) * 1000) {
      frame(now);
      std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
  }
};

TEST_F(LivePlay, HasTheSameScoresAtBothScreens) {
  devserver::OpenRelay(server, "token");
  server.Live().SetLine({.lost = 0.2, .doubled = 0.1, .shortest = 20, .longest = 60});
  Screen left(server, 0), right(server, 1);
  Play([&](double now) {
    left.Frame(now);
    if (now < 600 || now > 1000) right.Frame(now);  // away for a while, and misses a note
  });
  EXPECT_EQ(left.Points(0), 3000);
  EXPECT_LT(right.Points(1), 3000);
  for (const size_t who : {0, 1}) EXPECT_EQ(left.Points(who), right.Points(who));

  const int points = right.Points(1);
  for (Screen* screen : {&left, &right}) screen->Begin(Battle::Bonus);
  Play([&](double now) {
    left.Frame(now);
    right.Frame(now);
  });
  for (Screen* screen : {&left, &right}) {
    for (const Fighter& fighter : screen->match.fighters)
      EXPECT_EQ(screen->battle->TallyOf(fighter).Count(InnerHitResult::Perfect), 4) << "each hit counts once";
    EXPECT_EQ(screen->Points(1), points);
  }
}

TEST_F(LivePlay, CountsWhatComesTooLateWithoutAnEffect) {
  struct Effects : Mechanic {
    explicit Effects(std::vector<int>& seen) : seen(seen) {}
    void Judged(Fighter&, const Hit& hit, const Note*) override { seen.push_back(hit.at); }
    std::vector<int>& seen;
  };
  Screen left(server, 0);
  std::vector<int> seen;
  left.battle->mechanics.push_back(std::make_unique<Effects>(seen));
  left.battle->patience = 500;
  left.battle->Frame(1000);
  seen.clear();  // the player's own misses
  for (const int at : {400, 600}) left.battle->Apply(left.match.fighters[1], {.at = at, .score = float(at)});
  EXPECT_EQ(seen, std::vector{600});
  EXPECT_EQ(left.Points(1), 600);
}

}  // namespace
}  // namespace game
