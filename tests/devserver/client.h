#pragma once
// Asks the local game server over a real socket, with the game's own client and without its frame loop.

#include <thread>

#include "platform/data/json.h"
#include "platform/net/http.h"

namespace game::devserver {

inline platform::HttpResult Ask(std::string url, std::string body = "", platform::HttpHeaders headers = {}) {
  const char* method = body.empty() ? "GET" : "POST";
  const platform::HttpTransfer transfer(
      {.url = std::move(url), .method = method, .headers = std::move(headers), .body = std::move(body)});
  while (!transfer.Done()) {
    platform::RunPosted();
    std::this_thread::yield();
  }
  return transfer.Result();
}

inline platform::Json AskData(std::string url, std::string body = "") {
  return platform::Json::Parse(Ask(std::move(url), std::move(body)).body)["data"];
}

}  // namespace game::devserver
