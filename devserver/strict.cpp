#include "devserver/strict.h"

#include <algorithm>
#include <set>

#include "devserver/control.h"

namespace game::devserver {
namespace {

// Their 0, false, "" or [] is an answer.
const std::set<std::string> kSaid{"status",        "transferred",     "type",          "result",
                                  "position",      "faction",         "rank",          "shop",
                                  "exchange",      "relics",          "divinity",      "lotteries",
                                  "world_faction", "lottery_zone_v2", "current_heart", "lottery_cost"};

// May be absent whatever they hold, if the second stands beside them.
constexpr std::pair<const char*, const char*> kSpare[] = {{"cover", "keepsake"},
                                                          {"udp_server", "ping_config"},
                                                          {"ping_config", "is_centralized"},
                                                          {"title", "season_theme"},
                                                          {"progress_report_interval", "ws_url"},
                                                          {"sync_timeout", "ws_url"},
                                                          {"udp_timeout", "ws_url"},
                                                          {"npc_behavior", "npcs"},
                                                          {"rank_info", "relation"},
                                                          {"active_ts", "game_state"},
                                                          {"update_ts", "star"},
                                                          {"dummy", "match_id"},
                                                          {"delay", "match_id"}};

bool MayLack(const Json& record, const std::string& name, const Json& member) {
  const bool spare = std::ranges::any_of(
      kSpare, [&](const auto& entry) { return name == entry.first && !record[entry.second].IsNull(); });
  const bool empty = member.IsString()   ? member.String().empty()
                     : member.IsArray()  ? member.Items().empty()
                     : member.IsObject() ? member.Members().empty()
                     : member.IsNumber() ? member.Double() == 0
                                         : !member.Bool();
  return spare || (empty && !kSaid.contains(name));
}

Json Lean(const Json& value) {
  if (value.IsArray()) {
    Json::Array items;
    for (const Json& item : value.Items()) items.push_back(Lean(item));
    return items;
  }
  if (!value.IsObject()) return value;
  Json::Object members;
  for (const auto& [name, member] : value.Members())
    if (!MayLack(value, name, member)) members.emplace_back(name, Lean(member));
  return members;
}

}  // namespace

bool IsStrict(Server& server) { return server.Common().Of<Settings>().values["strict"].Bool(strict); }

Json Lean(Server& server, const std::string& kind, const Json& reply) {
  struct Sent {
    std::map<std::string, int> times;
  };
  return IsStrict(server) && server.Common().Of<Sent>().times[kind]++ % 2 == 0 ? Lean(reply) : reply;
}

}  // namespace game::devserver
