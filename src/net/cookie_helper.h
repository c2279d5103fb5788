#pragma once
// The session's cookie: one text, sent back as it came. It goes to the game's server only, and into no log.

#include "platform/net/http.h"

namespace game {

struct CookieHelper {
  static std::string GetCookie();
  static void SaveCookie(const std::string& cookie);
  static void ClearCookies();

  static void UpdateSetCookieInRequest(HttpRequest& request);
  static void CheckRequestForSetCookie(const HttpResult& reply);
};

}  // namespace game
