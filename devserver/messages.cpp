// What players say to each other over their home sockets: emoticons, likes, invitations. Whom the server plays answers.

#include "devserver/messages.h"

#include "devserver/friends.h"
#include "devserver/guild.h"
#include "devserver/home_socket.h"
#include "devserver/listener.h"
#include "devserver/people.h"
#include "devserver/periods.h"
#include "devserver/rooms.h"

namespace game::devserver {
namespace {

constexpr double kThinks = 3, kComes = 2;   // s
constexpr int64_t kPeace = 15 * 60 * 1000;  // ms
enum Ignore { ThisReply = 1, FifteenMinutes };

struct Peace {
  static constexpr const char* kKept = "peace";
  std::map<std::string, int64_t> until;  // ms; by content, from everybody, and by content and player
  void Json(JsonFields& f) { f("until", until); }
};

Json Card(const Request& reader, const std::string& id) { return platform::WriteJson(CardOf(reader, id)); }

bool IsBot(const std::string& id) { return id.starts_with("bot-"); }

void After(const Request& who, double seconds, std::function<void(const Request&)> action) {
  who.server->Live().After(seconds, [=] { action(who); });
}

// --- emoticons ---

void Write(const Request& reader, const std::string& from, const Json& told) {
  if (!Wants(reader, Annoying::Emoticon, from)) return;
  Say(*reader.server, PlayerId(reader.account), PrivateMessageResponse,
      Json::Object{{"source", Card(reader, from)},
                   {"type", 1},
                   {"emoticon", told["emoticon"]},
                   {"reply_client_id", told["reply_client_id"]}});
}
const Messages emoticon("/ws/home", PrivateMessage, [](Socket& socket, const Json& message) {
  const Request& from = socket.opened;
  const Json& told = message["payload"];
  const std::string to = told["target_id"].String();
  if (IsBot(to)) After(from, kThinks, [=](const Request& me) { Write(me, to, told); });
  else if (const auto other = PlayerOf(*from.server, to)) Write(*other, PlayerId(from.account), told);
});

const Messages ignore("/ws/home", PrivateMessageIgnore, [](Socket& socket, const Json& message) {
  const Json& told = message["payload"];
  const std::string content = std::to_string(told["content_type"].Int());
  auto& until = socket.opened.Mine<Peace>().until;
  if (told["action_type"].Int() == FifteenMinutes) until[content] = socket.opened.Now() + kPeace;
  else until[content + told["target_id"].String()] = SpanOf(socket.opened).end;
});

// --- likes: everybody who was there hears of them ---

void TellLike(const Request& by, const std::string& from, const std::string& to, std::set<std::string> hearers) {
  hearers.insert(to);
  for (const std::string& id : hearers)
    if (const auto reader = PlayerOf(*by.server, id))
      Say(*by.server, id, GlobalLikeResponse,
          Json::Object{{"source", Card(*reader, from)}, {"target", Card(*reader, to)}});
}
const Messages like("/ws/home", GlobalLike, [](Socket& socket, const Json& message) {
  const Request& from = socket.opened;
  const std::string me = PlayerId(from.account), to = message.Path("payload.target_id").String();
  std::set<std::string> hearers;
  for (const Json& id : message.Path("payload.sub_ids").Items()) hearers.insert(id.String());
  TellLike(from, me, to, hearers);
  if (IsBot(to)) After(from, kThinks, [=](const Request& who) { TellLike(who, to, me, {}); });
});

// --- invitations ---

const Messages invitation("/ws/home", FriendSendGameInvite, [](Socket& socket, const Json& message) {
  const Request& from = socket.opened;
  Json told = message["payload"];
  const std::string me = PlayerId(from.account), to = told["player_id"].String();
  socket.Answer(message, FriendSendGameInvite);
  if (IsBot(to)) {
    const auto& rooms = from.Common<Rooms>().all;
    if (const auto room = rooms.find(told["token"].String()); room != rooms.end())
      CallBot(*room->second, kComes, to.substr(4));
  } else if (const auto other = PlayerOf(*from.server, to); other && Wants(*other, Annoying::GameInvite, me)) {
    if (!told["guild_id"].IsNull()) told.Set("guild", platform::WriteJson(GuildOf(from, me)));
    Say(*from.server, to, FriendReceiveGameInvite, told.Set("player", Card(*other, me)));
  }
});

}  // namespace

bool Wants(const Request& reader, Annoying what, const std::string& from) {
  auto& until = reader.Mine<Peace>().until;
  std::erase_if(until, [&](const auto& entry) { return entry.second <= reader.Now(); });
  const std::string content = std::to_string(static_cast<int>(what));
  return !until.contains(content) && !until.contains(content + from);
}

}  // namespace game::devserver
