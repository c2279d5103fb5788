// The first questions of every start: who am I, what time is it, is there anything to know?

#include "devserver/control.h"
#include "models/replies.h"
#include "platform/data/digest.h"

namespace game::devserver {
namespace {

struct Devices {
  static constexpr const char* kKept = "devices";
  std::map<std::string, std::string> accounts;  // by device id
  void Json(JsonFields& f) { f("accounts", accounts); }
};

// A device keeps the ids that it has, also those of an earlier run of this server.
const Route ids("GET", "/common/unique_device_id", [](const Request& request) {
  std::string device = request.Query("unique_device_id");
  if (device.empty()) device = platform::PlainRandomId();
  std::string& account = request.Common<Devices>().accounts[device];
  if (!request.account.empty()) account = request.account;
  if (account.empty()) account = platform::PlainRandomId();
  Reply reply = Ok(Json::Object{{"unique_device_id", device}, {"auid", account}, {"shms", false}});
  reply.headers["Set-Cookie"] = "session=" + platform::PlainRandomId() + "; Path=/; HttpOnly";
  return reply;
});

const Route time("GET", "/common/time/sync", [](const Request& request) {
  return Ok(Json::Object{{"timestamp", request.Now()}});
});

const Route consent("GET", "/common/init/config",
                    [](const Request&) { return Ok(platform::WriteJson(InitConfigModel())); });

// A message to all players: {"id", "title", "message", "button", "open_url"}.
const Route prompt("GET", "/common/prompt", [](const Request& request) {
  const Json& prompt = Setting(request, "prompt");
  return Ok(prompt.IsNull() ? Json::Object{} : prompt);
});

const Route feedback("POST", "/common/feedback", [](const Request& request) {
  return request.body["content"].String().empty() ? Refuse(50, "There is nothing in it.") : Ok();
});

const Route push("POST", "/common/push/token", [](const Request&) { return Ok(); });

const Route log("POST", "/service/log/event", [](const Request& request) {
  return request.body.IsObject() ? Ok() : Refuse(50, "The log is not readable.");
});

}  // namespace
}  // namespace game::devserver
