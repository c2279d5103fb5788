#pragma once
// Large replies that seldom change: the last one stays on disk with its tag, and the server only says that it still
// holds.

#include "net/network_helper.h"

namespace game {

struct CacheableDownload {
  // The body, sent anew or kept. The key names the entry and must be fit for a file's name.
  static Task<std::string> GetBody(HttpRequest request, std::string cache_key, std::stop_token stop = {});
  static Task<> TryCleanCache(std::string cache_key);

  // The data of the reply. One without data is not kept.
  template <class T>
  static Task<std::optional<T>> GetData(HttpRequest request, std::string cache_key, std::stop_token stop = {}) {
    std::string body = co_await GetBody(std::move(request), cache_key, std::move(stop));
    std::optional<T> data = co_await NetworkHelper::DataInResponseAsync<T>(std::move(body));
    if (!data) co_await TryCleanCache(cache_key);
    co_return data;
  }
};

}  // namespace game
