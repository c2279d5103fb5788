#include "net/cookie_helper.h"

#include "foundation/preferences.h"
#include "net/url_helper.h"

namespace game {
namespace {

const PlayerPrefNormalString cookie{"Pref.EngineWebRequest.Cookie", ""};

bool OfOwnServer(const std::string& url) { return url.starts_with(URLHelper::Host() + "/"); }

}  // namespace

std::string CookieHelper::GetCookie() { return cookie; }
void CookieHelper::SaveCookie(const std::string& text) { cookie = text; }
void CookieHelper::ClearCookies() { cookie = ""; }

void CookieHelper::UpdateSetCookieInRequest(HttpRequest& request) {
  if (const std::string text = cookie; !text.empty() && OfOwnServer(request.url))
    request.headers.emplace_back("Cookie", text);
}

void CookieHelper::CheckRequestForSetCookie(const HttpResult& reply) {
  if (const std::string text = reply.Header("Set-Cookie"); !text.empty() && OfOwnServer(reply.url)) cookie = text;
}

}  // namespace game
