#pragma once
// Asks the local game server over a real socket.

#include <map>
#include <string>

#include "platform/json.h"

namespace game::devserver {

struct Answer {
  int status = 0;  // 0: the connection ended too early
  std::string body;
  std::map<std::string, std::string> headers;  // names in lower case
  platform::Json Data() const { return platform::Json::Parse(body)["data"]; }
};

// A POST when there is a body.
Answer Ask(const std::string& url, const std::string& body = "", const std::string& header = "");

}  // namespace game::devserver
