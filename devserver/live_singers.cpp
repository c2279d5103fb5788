#include "devserver/live_singers.h"

#include <algorithm>

#include "battle/match.h"
#include "devserver/datagrams.h"
#include "devserver/ladder.h"
#include "devserver/listener.h"
#include "devserver/performance.h"
#include "devserver/season.h"
#include "platform/run/time.h"

namespace game::devserver {
namespace {

constexpr double kStep = 0.02;        // s
constexpr double kLastRepeats = 500;  // ms after the last hit

struct Singing {
  std::string player;
  int64_t start = 0;  // of the room, which may begin anew
  double music = 0;
  std::vector<Hit> hits;
  HitStream stream;
  size_t next = 0;
};

void GoOn(const std::weak_ptr<Room>& weak, const std::shared_ptr<Singing>& singing) {
  const auto room = weak.lock();
  if (!room || room->start != singing->start) return;
  const auto now = static_cast<double>(platform::UnixTimeMs());
  auto& [player, start, music, hits, stream, next] = *singing;
  while (next < hits.size() && hits[next].at + music <= now) stream.Add(hits[next++]);
  while (const auto datagram = stream.Next(now)) Relay(room->server, *datagram);
  if (hits.empty() || now > music + hits.back().at + kLastRepeats) return;
  room->server.Live().After(kStep, [=] { GoOn(weak, singing); });
}

}  // namespace

Json SingLive(Room& room, const Seat& bot, int64_t music) {
  static std::mt19937 dice{std::random_device{}()};
  const auto stage = platform::FromJson<StageMetaModel>(bot.stage);
  const PlayType side = stage.GetPlayType();
  const Timeline chart = ChartOf(stage.Sid, Other(side));
  const double skill = std::max(SkillAt(Height(Bottom(TierOf({.Rank = room.rank})))), room.kind.skill);
  const Performance performance = Sing(stage.Sid, side, skill, dice);
  const auto record = std::make_shared<HitRecord>(platform::FromJson<HitRecord>(platform::WriteJson(performance)));
  const auto singing = std::make_shared<Singing>(Singing{.player = bot.Id(),
                                                         .start = room.start,
                                                         .music = static_cast<double>(music),
                                                         .hits = Perform(chart, {.side = side, .record = record}),
                                                         .stream = HitStream(room.utoken, bot.Id(), !room.kind.role)});
  Tally tally;
  for (Hit& hit : singing->hits) {
    tally.Judge(hit, DifficultyOf(stage.Sid) * 1000, chart.Steps(side, false));
    tally.Take(hit);
  }
  GoOn(room.weak_from_this(), singing);
  return Json::Object{{"score", tally.Points()},
                      {"perfect", tally.Count(InnerHitResult::Perfect)},
                      {"great", tally.Count(InnerHitResult::Great)},
                      {"good", tally.Count(InnerHitResult::Good)},
                      {"miss", tally.Count(InnerHitResult::Miss)}};
}

}  // namespace game::devserver
