// Faults on demand, the log of requests and the world's state, for whoever tests a running game from outside.

#include "devserver/control.h"

#include "devserver/belongings.h"
#include "devserver/listener.h"
#include "devserver/prizes.h"
#include "devserver/season.h"

namespace game::devserver {
namespace {

const Route faults("POST", "/control/faults", [](const Request& request) {
  request.server->Fail(request.body["path"].String(), platform::FromJson<Fault>(request.body));
  return Ok();
});

const Route recover("POST", "/control/recover", [](const Request& request) {
  request.server->Recover();
  return Ok();
});

const Route line("POST", "/control/line", [](const Request& request) {
  request.server->Live().SetLine(platform::FromJson<Line>(request.body));
  return Ok();
});

const Route cut("POST", "/control/cut", [](const Request& request) {
  request.server->Live().CutSockets();
  return Ok();
});

const Route later("POST", "/control/later", [](const Request& request) {
  request.server->Later(request.body["ms"].Int() + request.body["hours"].Int() * kHour);
  return Ok(Json::Object{{"timestamp", request.Now()}});
});

const Route set("POST", "/control/set", [](const Request& request) {
  for (const auto& [name, value] : request.body.Members()) request.Common<Settings>().values.Set(name, value);
  return Ok(request.Common<Settings>().values);
});

// {"verdict": "won"}, "drawn" or "lost": a ranked match ends so.
const Route match("POST", "/control/match", [](const Request& request) {
  const std::string verdict = request.body["verdict"].String(), id = "control-" + std::to_string(request.Now());
  Settle(request, id, verdict == "won" ? Verdict::Won : verdict == "lost" ? Verdict::Lost : Verdict::Drawn);
  return Ok(Json::Object{{"match_id", id}});
});

// {"prize": "diamond 500"}: the player owns it.
const Route give("POST", "/control/give", [](const Request& request) {
  return Ok(Json::Object{{"rewards", Give(request, {Prize(request, request.body["prize"].String())})}});
});

const Route served("GET", "/control/served", [](const Request& request) {
  const std::string path = request.Query("path");
  Json::Array list;
  for (const Exchange& exchange : request.server->Served(path.empty() ? "*" : path))
    list.push_back(Json::Object{{"method", exchange.request.method},
                                {"path", exchange.request.path},
                                {"auid", exchange.request.account},
                                {"body", exchange.request.body},
                                {"http_status", exchange.status},
                                {"accepted", exchange.accepted}});
  return Ok(std::move(list));
});

}  // namespace
}  // namespace game::devserver
