#include "devserver/people.h"

#include "devserver/roles.h"

namespace game::devserver {

std::string PlayerId(const std::string& account) {
  return std::to_string(100000000 + std::hash<std::string>()(account) % 900000000);
}

Json UserOf(const Request& who) {
  const std::string id = PlayerId(who.account);
  const Json role = ChosenRole(who, "bf");
  return Json::Object{{"auid", who.account}, {"player_id", id}, {"screen_name", "Player " + id.substr(5)}, {"bf", role}};
}

Json BotUser(const Request& whom, const std::string& name) {
  return Json::Object{{"auid", "bot-" + name}, {"player_id", "bot-" + name}, {"screen_name", name}, {"bf", ChosenRole(whom, "bf")}};
}

}  // namespace game::devserver
