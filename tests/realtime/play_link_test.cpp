#include "realtime/play_link.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <random>

#include "realtime/datagram.h"

namespace game {
namespace {

Hit HitAt(int at, int score = 0) {
  return {.lane = GameDetailKeyType(at % 4),
          .ts = at,
          .at = at,
          .result = InnerHitResult::Great,
          .score = float(score),
          .combo = score};
}

std::vector<std::string> Due(HitStream& stream, double now) {
  std::vector<std::string> due;
  while (auto datagram = stream.Next(now)) due.push_back(std::move(*datagram));
  return due;
}

// The bytes as another program writes and reads them.
TEST(Datagrams, HaveTheFormOfProtocolBuffers) {
  const Datagram coins{
      .number = 300, .token = "t", .type = Datagram::Coins, .coins = NumberedCoins{1, {.type = 1, .count = 5}}};
  const std::string minus_one = "\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\xFF\x01";
  EXPECT_EQ(WriteDatagram(coins),
            "\x08\xAC\x02\x12\x01t\x20\x04\x62\x1C\x08\x01\x10\x01\x18" + minus_one + "\x20" + minus_one + "\x28\x05");
  EXPECT_EQ(WriteDatagram({.type = Datagram::KeepAlive}), "");
  const auto read =
      ReadDatagram("\x20\x01\x42\x0E\x08\x07\x12\x06\x08\x01\x10\x02\x30\x04\x22\x02\x08\x02\xFA\x7F\x01x");
  ASSERT_TRUE(read);  // with a field that nobody knows
  ASSERT_EQ(read->batches.size(), 1u);
  EXPECT_EQ(read->batches[0].id, 7);
  EXPECT_EQ(read->batches[0].hits[0].lane, GameDetailKeyType::Third);
  EXPECT_EQ(read->batches[0].marks[0].kind, PlayMark::PhaseOver);
  for (const char* malformed : {"\x08", "\x12\x05t", "\x0F"}) EXPECT_FALSE(ReadDatagram(malformed));
}

TEST(HitStreams, SendBatchesThatRepeatTheOneBefore) {
  HitStream stream("t", "a", true);
  Due(stream, 0);
  stream.Add(Hit{.kind = Hit::Touch, .lane = GameDetailKeyType::Second, .at = 5});
  stream.Add(HitAt(5));  // takes the place of its touch
  const auto first = Due(stream, 20);
  ASSERT_EQ(first.size(), 2u);
  const Datagram sent = *ReadDatagram(first[0]);
  ASSERT_EQ(sent.batches.size(), 1u);
  EXPECT_EQ(sent.batches[0].hits.size(), 1u);
  EXPECT_EQ(ReadDatagram(first[1])->number, sent.number + 1);

  stream.Add(HitAt(40));
  const auto second = Due(stream, 40);
  EXPECT_EQ(ReadDatagram(second[0])->batches.size(), 2u);
  for (int i = 0; i < 40; ++i) stream.Add(HitAt(60 + i));  // too many for both to fit
  EXPECT_EQ(ReadDatagram(Due(stream, 60)[0])->batches.front().id, 3);
}

TEST(HitStreams, TakeOnlyWhatMakesSense) {
  HitStream stream("t", "a", true);
  Datagram hits{
      .token = "t", .player = "b", .type = Datagram::Hits, .batches = {{.id = 1, .hits = {HitAt(1), HitAt(2)}}}};
  hits.batches[0].hits[0].lane = GameDetailKeyType(9);
  stream.Accept(WriteDatagram(hits), 0);
  EXPECT_EQ(stream.Take().hits.size(), 1u);
  hits.batches[0].id = 2;
  hits.token = "foreign";
  stream.Accept(WriteDatagram(hits), 0);
  stream.Accept("\x08", 0);
  EXPECT_TRUE(stream.Take().hits.empty());
  hits.token = "t";
  hits.player = "a";  // of two players the other one speaks, under whatever name
  stream.Accept(WriteDatagram(hits), 0);
  EXPECT_EQ(stream.Take().hits.size(), 1u);

  for (const auto& [told, kept] : {std::pair(0, 300), std::pair(800, 800)}) {
    HitStream paced("t", "a", true);
    paced.Accept(WriteDatagram({.pace = PlayPace{.expire_threshold = told}}), 0);
    EXPECT_EQ(paced.Patience(), kept);
  }
}

// A line that loses a fifth, doubles a tenth and delays by 20 to 120 ms.
TEST(HitStreams, BringHitsOverABadLine) {
  HitStream from("t", "a", true), to("t", "b", true);
  std::mt19937 dice(7);
  const auto chance = [&] { return std::uniform_real_distribution<double>()(dice); };
  std::multimap<double, std::string> line;
  std::map<int, double> arrived;  // after how long, by time
  int doubled = 0, wrong = 0, newest = 0;
  for (int now = 0; now < 301'000; now += 5) {
    if (now % 300 == 0 && now < 300'000) from.Add(HitAt(now, now / 300));
    for (std::string& datagram : Due(from, now)) {
      if (chance() < 0.2) continue;
      for (int copies = chance() < 0.1 ? 2 : 1; copies > 0; --copies) line.emplace(now + 20 + 100 * chance(), datagram);
    }
    for (; !line.empty() && line.begin()->first <= now; line.erase(line.begin())) to.Accept(line.begin()->second, now);
    for (const auto& [player, hit] : to.Take().hits) {
      doubled += !arrived.emplace(hit.at, now - hit.at).second;
      wrong += hit.combo < newest;  // never falls back
      newest = hit.combo;
    }
  }
  const auto late = std::ranges::count_if(arrived, [](const auto& hit) { return hit.second > 250; });
  EXPECT_EQ(doubled, 0);
  EXPECT_EQ(wrong, 0);
  EXPECT_EQ(arrived.size(), 1000u);
  EXPECT_LE(late, 10);
}

TEST(HitStreams, TellWhoseLineIsSlow) {
  const PingConfig pings{.interval = 1000, .high_latency_threshold = 100, .other_high_latency_threshold = 500};
  HitStream stream("t", "a", true, pings);
  const std::string alive = WriteDatagram({.token = "t"});
  EXPECT_FALSE(stream.Slow("b", 0));
  stream.Accept(alive, 0);
  EXPECT_TRUE(stream.Answered());
  stream.Accept(
      WriteDatagram({.number = 1, .token = "t", .player = "b", .type = Datagram::Net, .link = LinkReport{0, 30}}), 0);
  EXPECT_FALSE(stream.Slow("b", 1400));
  EXPECT_TRUE(stream.Slow("b", 1600));
  for (int now = 0; now < 4000; now += 10) Due(stream, now);  // of a server without echoes nothing is known
  EXPECT_FALSE(stream.Slow("a", 4000));
  std::string ping;  // once, and late
  for (int now = 4000; now < 8000; now += 10) {
    for (const std::string& datagram : Due(stream, now))
      if (ReadDatagram(datagram)->type == Datagram::Ping && ping.empty()) ping = datagram;
    if (now == 6000) stream.Accept(ping, now);
  }
  EXPECT_TRUE(stream.Slow("a", 8000));
}

}  // namespace
}  // namespace game
