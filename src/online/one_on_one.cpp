// Rooms for two: a private one, which others join by its code, a duel, and a ranked match.

#include "battle/match.h"
#include "models/season.h"
#include "net/network_helper.h"
#include "online/room.h"
#include "online/room_decor.h"
#include "platform/run/within.h"

namespace game {
namespace {

using Until = LinkRules::Until;

const ModeRow kPrivate{.app = AppLocation::VSPrivateRoom,
                       .play = PlayMode::PrivateRoom,
                       .path = "room/",
                       .refer = "private_room",
                       .seats = 2,
                       .to_start = [] { return 2; },
                       .link = {.echoes = true},
                       .starts = WSMessageType::RoomHostStart,
                       .by_room_id = true,
                       .one_on_one = true,
                       .strict = true};
const ModeRow kDuel{.app = AppLocation::VSPrivateRoom,
                    .play = PlayMode::PrivateRoom,
                    .path = "room/",
                    .refer = "private_room",
                    .seats = 2,
                    .link = {.first = Until::Start, .echoes = true},
                    .by_room_id = true,
                    .one_on_one = true,
                    .strict = true};
const ModeRow kSummoned{.app = AppLocation::VSBattle,  // a god, in others' ranked match; his own rank stays
                        .play = PlayMode::PrivateRoom,
                        .path = "room/",
                        .refer = "battle",
                        .seats = 2,
                        .by_room_id = true,
                        .one_on_one = true,
                        .strict = true};
const ModeRow kRanked{.app = AppLocation::VSBattle,
                      .play = PlayMode::MatchOnline,
                      .path = "room/",
                      .refer = "battle",
                      .seats = 2,
                      .by_room_id = true,
                      .one_on_one = true,
                      .strict = true,
                      .loading = nullptr};

// The server counts duels as it does ranked matches; whether it hears of this one is no reason to stop.
Task<> TellOfDuel() {
  constexpr int kLive = 2, kEnters = 2, kLimit = 20'000;  // ms
  Json body = Json::Object{{"client_id", NetworkHelper::GetNewClientID()},
                           {"type", kLive},
                           {"action_type", kEnters},
                           {"room_id", GameRoom::Now.token}};
  try {
    co_await Within(kLimit,
                    NetworkHelper::SimplePostRequestAsync<Json>("/korvandel/battle/match/action", {}, std::move(body)));
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

class OneOnOne : public Mode {
  const ModeRow& Row(const GameStartInfo& info) const override {
    if (info.by == GameStartInfo::Way::Match) return kRanked;
    if (info.by == GameStartInfo::Way::Summoned) return kSummoned;
    return info.by == GameStartInfo::Way::Duel ? kDuel : kPrivate;
  }
  void Cast(Match& match, const std::vector<RoomPlayer>&) override {
    match.bare = HasBackground(*Rooms::Instance().Current());
  }
  Task<> Load(std::shared_ptr<Match>, std::stop_token) override {
    return Rooms::Instance().Current()->info.by == GameStartInfo::Way::Duel ? TellOfDuel() : Task<>();
  }
};
const ModeType kOneOnOne{
    AppLocation::VSPrivateRoom, MakeMode<OneOnOne>, nullptr,
    [] {
      const bool open = AppState::Season && AppState::Season->PrivateRoom;
      return open ? std::optional(GameStartInfo{.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Room})
                  : std::nullopt;
    }},
    kRankedMatch{AppLocation::VSBattle, MakeMode<OneOnOne>};

}  // namespace
}  // namespace game
