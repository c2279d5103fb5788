#include "net/cacheable_download.h"

#include <algorithm>
#include <mutex>

#include "platform/data/files.h"

namespace game {
namespace {

struct Entry {
  std::string tag, body;  // paths

  explicit Entry(const std::string& key) {
    if (!SafeName(key)) throw std::invalid_argument("no name for a cached reply: \"" + key + "\"");
    const std::string path = TemporaryDirectory() + "/WebCache/" + key;
    tag = path + "_ne";
    body = path + "_nd";
  }
  std::string Tag() const {  // a damaged one would spoil the request
    const std::string kept = FileExists(tag) && FileExists(body) ? ReadFile(tag) : "";
    const auto is_sound = [](unsigned char letter) { return letter >= ' ' && letter < 127; };
    return std::ranges::all_of(kept, is_sound) ? kept : "";
  }

  // A tag never stands beside the body of another one.
  void Keep(const std::string& new_tag, const std::string& bytes) const {
    static std::mutex one_at_a_time;
    const std::lock_guard hold(one_at_a_time);
    MakeDirectory(body.substr(0, body.rfind('/')));
    DeleteFile(tag);
    WriteFile(body, bytes);
    WriteFile(tag, new_tag);
  }
  void Forget() const {
    DeleteFile(tag);
    DeleteFile(body);
  }
};

}  // namespace

Task<std::string> CacheableDownload::GetBody(HttpRequest request, std::string cache_key, std::stop_token stop) {
  const Entry entry(cache_key);
  if (const std::string tag = entry.Tag(); !tag.empty()) request.headers.emplace_back("If-None-Match", tag);
  HttpResult reply = co_await NetworkHelper::Send(std::move(request), std::move(stop));
  co_return co_await OnWorker([=, reply = std::move(reply)]() mutable {
    if (reply.status == 304) return ReadFile(entry.body);
    if (reply.status == 200) Guarded([&] { entry.Keep(reply.Header("Etag"), reply.body); });  // good without it, too
    return std::move(reply.body);
  });
}

Task<> CacheableDownload::TryCleanCache(std::string cache_key) {
  return OnWorker([entry = Entry(cache_key)] { Guarded([&] { entry.Forget(); }); });
}

}  // namespace game
