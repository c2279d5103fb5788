#pragma once
// Pictures by their address: from memory, from disk, or from the server, which is asked again when a picture is too
// old.
//
//   const TexturePtr cover = co_await WebCacher::Load(url);
//
// All who want the same picture share one load, which ends with the last of them. None begins during a play.

#include <map>

#include "content/shared_tasks.h"
#include "foundation/singleton.h"
#include "platform/data/json.h"
#include "platform/draw/draw.h"

namespace game {

class WebCacher : public Singleton<WebCacher> {
 public:
  WebCacher();
  static Task<TexturePtr> Load(std::string url);  // none when it is no picture; a failed transfer throws HttpError

  static inline TaskLimiter Transfers{10};

  // In bytes. Above them goes what has expired, and if that isn't enough, half of the rest. What is shown stays.
  int64_t MaxMemoryCacheSize = 16 << 20, MaxDiskCacheSize = 50 << 20;
  void CollectMemory();
  void CollectDisk();

 private:
  using Job = SharedTasks<TexturePtr>::Job;

  struct CacheInfo {
    int64_t expires = 0;  // this and utime in s
    std::string etag, lastmodified;
    void Json(JsonFields& f) { f("expires", expires)("etag", etag)("lastmodified", lastmodified); }
  };
  struct File {
    std::string key, url;         // the key is its name
    int64_t utime = 0, size = 0;  // last use; 0 bytes: it isn't kept on disk
    CacheInfo cacheinfo;
    void Json(JsonFields& f) { f("key", key)("url", url)("utime", utime)("size", size)("cacheinfo", cacheinfo); }
  };
  struct Index {
    std::vector<File> files;
    void Json(JsonFields& f) { f("files", files); }
  };
  struct Picture : File {
    TexturePtr texture;  // while it is in memory
  };

  static Task<TexturePtr> Bring(Job& job, std::string url);
  static Task<TexturePtr> Ask(std::string url, TexturePtr texture);
  Picture& Know(const std::string& url);  // and counts the use
  void Save();

  std::map<std::string, Picture> pictures_;
  bool changed_ = false;
  std::vector<Scope> last_saves_;
};

}  // namespace game
