#include "devserver/people.h"

#include "devserver/roles.h"

namespace game::devserver {

std::string PlayerId(const std::string& account) {
  return std::to_string(100000000 + std::hash<std::string>()(account) % 900000000);
}

Json UserOf(const Request& who) {
  const std::string id = PlayerId(who.account);
  Json user = Worn(who);
  user.Set("auid", who.account).Set("player_id", id).Set("screen_name", "Player " + id.substr(5));
  return user;
}

Json BotUser(const Request& whom, const std::string& name) {
  const std::string id = "bot-" + name;
  return Json::Object{{"auid", id}, {"player_id", id}, {"screen_name", name}, {"bf", Worn(whom)["bf"]}};
}

}  // namespace game::devserver
