#include "foundation/entry_icon_helper.h"

#include <map>

#include "platform/net/http.h"

namespace game {
namespace {

constexpr int kTimeout = 15;  // seconds
std::map<std::string, TexturePtr> icons;

}  // namespace

Task<> EntryIconHelper::LoadIcon(std::vector<std::string> urls, std::stop_token stop) {
  for (const std::string& url : urls) {
    if (url.empty() || GetIconByUrl(url)) continue;
    const HttpResult reply = co_await Fetch({.url = url, .timeout = kTimeout}, stop);
    const TexturePtr icon = co_await OnWorker([bytes = reply.body] { return Texture::Decode(bytes); });
    if (icon) icons[url] = icon;
  }
}

TexturePtr EntryIconHelper::GetIconByUrl(const std::string& url) {
  const auto found = icons.find(url);
  return found == icons.end() || found->second->Destroyed() ? nullptr : found->second;
}

}  // namespace game
