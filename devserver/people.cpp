#include "devserver/people.h"

#include "devserver/gamepads.h"
#include "devserver/names.h"
#include "devserver/roles.h"

namespace game::devserver {

namespace {

struct Players {
  static constexpr const char* kKept = "players";
  std::map<std::string, std::string> accounts;  // by player id
  void Json(JsonFields& f) { f("accounts", accounts); }
};

}  // namespace

std::string PlayerId(const std::string& account) {
  return std::to_string(100000000 + std::hash<std::string>()(account) % 900000000);
}

std::vector<std::string> PlayerIds(Server& server) {
  std::vector<std::string> ids;
  for (const auto& [id, account] : server.Common().Of<Players>().accounts) ids.push_back(id);
  return ids;
}

std::optional<Request> PlayerOf(Server& server, const std::string& player_id) {
  const auto& accounts = server.Common().Of<Players>().accounts;
  const auto account = accounts.find(player_id);
  if (account == accounts.end()) return std::nullopt;
  return Request{.account = account->second, .server = &server};
}

Json UserOf(const Request& who) {
  const std::string id = PlayerId(who.account);
  who.Common<Players>().accounts[id] = who.account;
  Json user = Worn(who);
  user.Set("auid", who.account).Set("player_id", id).Set("screen_name", NameOf(who));
  user.Set("name_box", NameBoxOf(who));
  AddSkin(who, user);
  return user;
}

// Each has a character of his own, and keeps it.
Json BotUser(const Request& whom, const std::string& name) {
  std::vector<RoleModel> singers;
  for (const std::string& rid : RoleIds())
    if (const auto role = RoleReward(whom, rid).Role; role && role->GetRoleType() == RoleType::Bf) singers.push_back(*role);
  const std::string id = "bot-" + name;
  Json user = Json::Object{{"auid", id}, {"player_id", id}, {"screen_name", name}};
  if (!singers.empty()) user.Set("bf", platform::WriteJson(singers[std::hash<std::string>()(name) % singers.size()]));
  return user;
}

}  // namespace game::devserver
