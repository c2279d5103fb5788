#include "devserver/once.h"

#include <algorithm>

namespace game::devserver {
namespace {

constexpr size_t kRemembered = 8;  // a draw of ten makes 20 KB, and all of them are written anew with each order

struct Served {
  std::string path, id, reply;
  void Json(JsonFields& f) { f("path", path)("id", id)("reply", reply); }
};
struct Orders {
  static constexpr const char* kKept = "orders";
  std::vector<Served> served;  // the latest
  void Json(JsonFields& f) { f("served", served); }
};

}  // namespace

std::function<Reply(const Request&)> Once(std::function<Reply(const Request&)> serve) {
  return [serve = std::move(serve)](const Request& request) -> Reply {
    const std::string id = request.body["client_id"].String();
    if (id.empty()) return Refuse(50, "The order has no id.");
    std::vector<Served>& served = request.Mine<Orders>().served;
    for (const Served& order : served)
      if (order.id == id && order.path == request.path) return {.body = order.reply};
    Reply reply = serve(request);
    served.push_back({request.path, id, reply.body});  // a refusal is undone, this with it
    if (served.size() > kRemembered) served.erase(served.begin());
    return reply;
  };
}

Order::Order(const std::string& path, std::function<Reply(const Request&)> serve)
    : Route("POST", path, Once(std::move(serve))) {}

}  // namespace game::devserver
