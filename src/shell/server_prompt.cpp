#include "shell/server_prompt.h"

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "net/network_helper.h"
#include "shell/links.h"

namespace game {
namespace {

constexpr int kTimeout = 5;         // s
constexpr double kFirstLook = 500;  // ms for the player to see where he is

struct ServerPrompt {
  std::string id, title, message, button, link;
  bool repeat = false;
  void Json(JsonFields& f) {
    f("id", id)("title", title)("message", message)("button", button)("open_url", link)("repeat", repeat);
  }
};

const PlayerPrefNormalString seen{"ServerPrompt.Seen", ""};    // the id of the last one
const PlayerPrefNormalString kept{"ServerPrompt.Kept", "{}"};  // what repeats also shows while the server is away

bool told = false;  // in this run

// Without an answer, what was kept.
Task<ServerPrompt> Fetch() {
  HttpRequest request = NetworkHelper::GetRequest("/common/prompt");
  request.timeout = kTimeout;
  try {
    const auto reply = co_await NetworkHelper::SendForResponse<ServerPrompt>(std::move(request));
    const ServerPrompt prompt = reply.Data.value_or(ServerPrompt());
    kept = prompt.repeat ? WriteJson(prompt).Text() : "{}";
    co_return prompt;
  } catch (const std::exception&) {
    co_return ParseJson<ServerPrompt>(kept.Get());
  }
}

}  // namespace

Task<> ShowServerPrompt(Component& screen) {
  co_await Delay(kFirstLook);
  if (told) co_return;
  const ServerPrompt prompt = co_await Fetch();
  told = true;
  if (prompt.message.empty() || (!prompt.repeat && prompt.id == seen.Get()) || !screen.object.Active()) co_return;
  seen = prompt.id;
  DialogTool::CreateAlertDialog({.title = prompt.title,
                                 .message = prompt.message,
                                 .doneText = prompt.button.empty() ? I18N::Text("ok") : prompt.button,
                                 .doneAction = [link = prompt.link] { FollowLink(link); }})
      ->Show();
}

}  // namespace game
