#pragma once
// A festival's coins: some notes of each song bring one, and after a battle those who earned it get a round of nothing but
// coins. The setting "season_id 16" brings the round to matches of two. After a fight with a world boss there are rounds of
// blows at any time.

#include "devserver/rooms.h"

namespace game::devserver {

std::string CoinChart(), StrikeChart();  // of the rounds after a battle, and after that with a world boss
Json RaceCoin(const std::string& sid, const RemoteLocationModel& coin_round, const RemoteLocationModel& strikes);
Json RaceCoinOf(const Request& request, const std::string& sid);
void BringRounds(Room& room);  // for who is struck after the song: a world boss, a god
Json CoinRecords();            // what somebody did in the round: "fever_processes"
void AddCoinRound(const Room& room, const Seat& to, Json& result);      // who gets one
int64_t CoinRoundOf(const Request& request, int64_t own, int64_t his);  // of two, by their scores: "fever_hit"

}  // namespace game::devserver
