// Where test builds send what they have said. The password is the setting "log_password"; without one none gets in.

#include "devserver/control.h"
#include "devserver/server.h"

namespace game::devserver {
namespace {

std::string FieldOf(const std::string& form, const std::string& name) {
  const size_t field = form.find("name=\"" + name + "\""), text = form.find("\r\n\r\n", field);
  return field == std::string::npos || text == std::string::npos
             ? ""
             : form.substr(text + 4, form.find("\r\n--", text + 4) - text - 4);
}

const Route upload("POST", "/console_log/upload", [](const Request& request) {
  const std::string wanted = Setting(request, "log_password").String();
  if (wanted.empty() || FieldOf(request.content, "password") != wanted) return Reply{.status = 403, .refused = true};
  return FieldOf(request.content, "file").empty() ? Reply{.status = 400, .refused = true} : Ok();
});

}  // namespace
}  // namespace game::devserver
