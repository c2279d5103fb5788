#include "social/friends/friends.h"

#include <algorithm>

#include "foundation/app_state.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/result.h"
#include "foundation/toast.h"
#include "online/room.h"
#include "platform/run/within.h"
#include "realtime/link.h"
#include "shell/widgets/players.h"

namespace game {
namespace {

constexpr auto kSearch = "/korvandel/friend/search", kPending = "/korvandel/friend/pending",
               kApply = "/korvandel/friend/apply", kRemove = "/korvandel/friend/remove",
               kProcess = "/korvandel/friend/process";

struct Listed {
  std::vector<Acquaintance> items;
  void Json(JsonFields& f) { f("items", items); }
};
Task<std::vector<Acquaintance>> Ask(const char* path, Params query) {
  co_return (co_await NetworkHelper::TrySimpleGetRequestAsync<Listed>(path, std::move(query))).items;
}

FriendRefer ReferOf(AppLocation place) { return static_cast<FriendRefer>(FactsOf(place).met); }

Json ApplyBody(const std::string& player, FriendRefer refer, bool immediate) {
  const GameRoom& room = GameRoom::Now;
  const PlaceOfPlayer here{AppState::App, AppState::Game, room.token, room.battle};
  return Json::Object{{"player_id", player},
                      {"refer", static_cast<int>(refer)},
                      {"extra", platform::WriteJson(here)},
                      {"immediate", immediate}};
}

Json AnswerBody(const std::vector<std::string>& players, FriendReply reply) {
  return Json::Object{{"player_ids", platform::WriteJson(players)}, {"reply", static_cast<int>(reply)}};
}

// Members of a guild sing what its room asks for.
Json InvitationInto(const Room& room, ReferType how) {
  Json told = Json::Object{{"app_location", platform::WriteJson(AppState::App.Get())},
                           {"game_location", platform::WriteJson(AppState::Game.Get())},
                           {"token", room.id},
                           {"refer_type", static_cast<int>(how)}};
  Json asks = room.info.asks;
  if (how != ReferType::Guild || asks["guild_id"].IsNull()) return told;
  told.Set("guild_id", asks["guild_id"]);
  asks.Remove("guild_id");
  const char* name = ModeType::Find(room.info.mode)->asks;
  return name ? told.Set(name, asks.Set("season_id", AppState::SeasonID())) : told;
}

const char* WhyNot(const std::exception_ptr& error) {
  constexpr int kOwnListFull = 47, kTheirListFull = 48;
  try {
    std::rethrow_exception(error);
  } catch (const ServerException& refused) {
    if (refused.ErrorCode == kOwnListFull) return TextKey("friend_request_fulllist_me");
    if (refused.ErrorCode == kTheirListFull) return TextKey("friend_request_fulllist_player");
  } catch (const std::exception&) {
    ExceptionHelper::Handle(error);
    return TextKey("no_network");  // it may have been done
  }
  return TextKey("commit_fail");
}

auto Place(const PlayerInfoModel& player) {
  switch (player.GameState) {
    case GameState::Idle: return std::pair(0, -player.InteractTs);
    case GameState::Playing: return std::pair(1, -player.InteractTs);
    case GameState::Offline: return std::pair(2, -player.ActiveTs.value_or(0));
  }
  return std::pair(3, int64_t());
}

std::string SeenLine(int64_t ago) {  // ms
  const int64_t minutes = ago / 60'000, hours = minutes / 60, days = hours / 24;
  if (days >= 2) return I18N::TextWithArgs("friend_seen_days", {std::to_string(days)});
  if (minutes > 89) return I18N::TextWithArgs("friend_seen_hours", {std::to_string(hours)});
  return I18N::TextWithArgs("friend_seen_minutes", {std::to_string(std::max<int64_t>(1, minutes))});
}

}  // namespace

// --- the list ---

void FriendList::Follow(const FriendList& last) {
  if (Type != Full) {
    recent = last.recent;
    friends = last.friends;
  }
  if (Type == Dynamic && !states.empty()) {
    const auto are = [&](GameState state, const std::string& id) {
      const auto& ids = states[std::to_string(static_cast<int>(state))];
      return std::ranges::find(ids, id) != ids.end();
    };
    for (PlayerInfoModel& player : friends) {
      const std::string id = player.PlayerID();
      player.GameState = GameState::Offline;
      for (const GameState state : {GameState::Idle, GameState::Playing})
        if (are(state, id)) player.GameState = state;
    }
  }
  std::ranges::stable_sort(friends, {}, Place);
  std::ranges::stable_sort(recent, {}, [](const Acquaintance& met) { return -met.player.InteractTs; });
}

std::string StateLine(const PlayerInfoModel& player) {
  const int64_t ago = AppState::ServerTime() - player.ActiveTs.value_or(INT64_MAX);
  switch (player.GameState) {
    case GameState::Idle: return I18N::Text("game_state_idle");
    case GameState::Playing: return I18N::Text("game_state_playing");
    case GameState::Offline: return ago > 0 ? SeenLine(ago) : I18N::Text("game_state_offline");
  }
  return "";
}

std::string ReferText(FriendRefer refer) {
  static constexpr const char* kTexts[] = {
      TextKey("friend_refer_unknown"),      TextKey("friend_refer_default_fight"),
      TextKey("friend_refer_private_room"), "",
      TextKey("friend_refer_id"),           TextKey("friend_refer_name"),
      TextKey("friend_refer_boss_fight"),   TextKey("friend_refer_world_boss"),
      TextKey("friend_refer_3v3"),          TextKey("friend_refer_guild_god_slaying")};
  const auto number = static_cast<size_t>(refer);
  return number < std::size(kTexts) ? I18N::Text(kTexts[number]) : "";
}

Friends::Friends() {
  Became.Subscribe(this, [this](const PlayerInfoModel& player) {
    new_friends_.insert(player.PlayerID());
    asked.erase(player.PlayerID());
    list.Hurry();
  });
  list.Now.Subscribe(this, [this](const FriendList& now) {
    if (now.Type != FriendList::Full) return;
    new_friends_.clear();
    ForgetRefused(now.recent);
  });
}

bool Friends::Knows(const PlayerInfoModel& player) const {
  const auto& friends = list.Now->friends;
  const std::string id = player.PlayerID();
  return player.Relation == Relation::Friend || new_friends_.contains(id) ||
         std::ranges::find(friends, id, &PlayerInfoModel::PlayerID) != friends.end();
}

Scope Friends::Watch() {
  FriendList anew = list.Now;
  anew.VTag.clear();
  anew.Type = 0;  // these aren't news
  list.Now = std::move(anew);
  list.Hurry();
  return list.Watch();
}

void Friends::ForgetRefused(const std::vector<Acquaintance>& told) {
  for (const auto& [player, refer, place, state] : told)
    if (state == Acquaintance::AcceptState::NotApplied && player.Relation != Relation::Friend)
      asked.erase(player.PlayerID());
}

Task<std::vector<Acquaintance>> Friends::Search(std::string text) {
  auto found = co_await Ask(kSearch, {{"query", text}});
  ForgetRefused(found);
  co_return found;
}
Task<std::vector<Acquaintance>> Friends::Requests() { return Ask(kPending, {}); }

// --- what the player asks and answers ---

// Sent once more if the reply is lost: it counts once. The player doesn't wait twice as long for a line that is gone.
Task<> Friends::Post(const char* path, Json body) {
  body.Set("client_id", NetworkHelper::GetNewClientID());
  auto reply = co_await Caught(Within(Room::kAnswers, NetworkHelper::SimplePostRequestAsync<Json>(path, {}, body)));
  if (!reply) reply = co_await Caught(NetworkHelper::SimplePostRequestAsync<Json>(path, {}, body));
  const auto answer = reply.OrThrow();
  answer.ThrowIfRefused();
  if (answer.Status != 1) throw NoResponseException();  // a success may bring no data
}

Task<bool> Friends::Tell(const char* path, Json body, bool says_done) {
  const char* fault = nullptr;
  {
    const Scope mask = Prompt::LoadingMask();
    try {
      co_await Post(path, std::move(body));
    } catch (const std::exception&) {
      fault = WhyNot(std::current_exception());
    }
  }
  if (fault || says_done)
    ToastMessageManager::Instance().ShowMessage(I18N::Text(fault ? fault : TextKey("commit_success")));
  co_return !fault;
}

Task<bool> Friends::Apply(PlayerInfoModel player, FriendRefer refer) {
  const bool done = co_await Tell(kApply, ApplyBody(player.PlayerID(), refer, false), false);
  if (done) asked[player.PlayerID()] = player;
  co_return done;
}

Task<bool> Friends::Remove(std::string player) {
  const bool done = co_await Tell(kRemove, Json::Object{{"player_id", player}}, true);
  if (done) new_friends_.erase(player);
  list.Hurry();  // also when only the replies were lost
  co_return done;
}

Task<bool> Friends::Answer(std::vector<std::string> players, FriendReply reply, bool says_done) {
  const bool done = co_await Tell(kProcess, AnswerBody(players, reply), says_done);
  if (!done) co_return false;
  list.Hurry();
  Home().Send(WSMessageType::RequestAppHint);
  co_return true;
}

void Friends::ApplyFromHere(const PlayerInfoModel& player) {
  asked[player.PlayerID()] = player;
  Post(kApply, ApplyBody(player.PlayerID(), ReferOf(AppState::App), true));
}
void Friends::Refuse(std::string player) { Post(kProcess, AnswerBody({player}, FriendReply::Reject)); }

Task<> Friends::Invite(PlayerInfoModel player, ReferType how) {
  const Room* room = Rooms::Instance().Current();
  if (!room) co_return;
  Json invitation = InvitationInto(*room, how);
  std::string why;
  const Scope mask = Prompt::LoadingMask();
  try {
    co_await Within(Room::kAnswers,
                    Home().Ask(WSMessageType::FriendSendGameInvite, invitation.Set("player_id", player.PlayerID())));
    invited.insert(player.PlayerID());
  } catch (const WSCommonErrorException& refused) {
    const WSCommonErrorModel error = refused.Error.value_or(WSCommonErrorModel());
    const bool unable = error.Msg.empty() && error.ErrCode == WSErrorCode::InviteNotSupport;
    why = unable ? I18N::TextWithArgs("invent_error_not_support", {NameOf(player.User)}) : error.Msg;
  } catch (const std::exception&) {  // who isn't reached doesn't come
  }
  if (!why.empty()) Prompt::Alert(why);
}

}  // namespace game
