// Small questions of the app itself: what time is it, is there anything to know?

#include "devserver/control.h"
#include "models/replies.h"

namespace game::devserver {
namespace {

const Route time("GET", "/common/time/sync",
                 [](const Request& request) { return Ok(Json::Object{{"timestamp", request.Now()}}); });

const Route consent("GET", "/common/init/config",
                    [](const Request&) { return Ok(platform::WriteJson(InitConfigModel())); });

// A message to all players, shown once, or at each start with "repeat":
// {"id", "title", "message", "button", "open_url", "repeat"}.
const Route prompt("GET", "/common/prompt", [](const Request& request) {
  const Json& prompt = Setting(request, "prompt");
  return Ok(prompt.IsNull() ? Json::Object{} : prompt);
});

// What players wrote, for whoever looks into the server's file.
struct Letters {
  static constexpr const char* kKept = "feedback";
  std::vector<Json> last;
  void Json(JsonFields& f) { f("last", last); }
};
constexpr size_t kLetters = 100, kLongest = 4000;  // bytes

const Route feedback("POST", "/common/feedback", [](const Request& request) {
  const std::string content = request.body["content"].String();
  if (content.empty() || content.size() > kLongest) return Refuse(50, "A letter has between 1 and 4000 bytes.");
  std::vector<Json>& letters = request.Common<Letters>().last;
  letters.push_back(Json::Object{{"auid", request.account}, {"ts", request.Now()}, {"content", content}});
  if (letters.size() > kLetters) letters.erase(letters.begin());
  return Ok();
});

const Route push("POST", "/common/push/token", [](const Request&) { return Ok(); });

const Route log("POST", "/service/log/event", [](const Request& request) {
  return request.body.IsObject() ? Ok() : Refuse(50, "The log is not readable.");
});

}  // namespace
}  // namespace game::devserver
