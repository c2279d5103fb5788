#include "content/web_cache.h"

#include <algorithm>
#include <charconv>
#include <ctime>

#include "content/directories.h"
#include "foundation/hooks.h"
#include "platform/digest.h"

namespace game {
namespace {

constexpr int kUnchanged = 304;  // the status for a picture that is still the same
constexpr int kTimeout = 30;     // s, as the next ones
constexpr double kSaving = 5, kMemoryCare = 300, kDiskCare = 590;
constexpr int64_t kWeek = 7 * 24 * 3600, kGrace = 8 * 3600;  // a file outlives its picture's time

SharedTasks<TexturePtr> loads;

std::string Directory() { return PersistentDirectory() + "/caches"; }
std::string IndexPath() { return Directory() + "/caches.json"; }
std::string PathOf(const std::string& key) { return Directory() + "/" + key; }
int64_t Now() { return UnixTimeMs() / 1000; }

bool Playing() { return AppState::Game == GameLocation::PlayRoom; }
Task<> AfterThePlay() {
  if (Playing()) co_await Until([] { return !Playing(); });
}

std::string CacheControl(const HttpResult& reply) {
  std::string control = reply.Header("Cache-Control");
  std::ranges::transform(control, control.begin(), [](unsigned char c) { return std::tolower(c); });
  return control;
}

bool MayBeStored(const HttpResult& reply) {
  const std::string control = CacheControl(reply);
  return std::ranges::none_of(std::initializer_list<const char*>{"no-store", "no-cache", "max-age=0"},
                              [&](const char* word) { return control.find(word) != control.npos; });
}

int64_t ExpiryOf(const HttpResult& reply) {
  const std::string control = CacheControl(reply), word = "max-age=";
  const size_t at = control.find(word);
  int age = 0;
  if (at != control.npos && control.find(word, at + 1) == control.npos &&
      std::from_chars(&control[at + word.size()], control.data() + control.size(), age).ec == std::errc())
    return Now() + age;
  const std::string date = reply.Header("Expires");
  if (date.empty()) return Now() + kWeek;
  std::tm parts{};
  return (strptime(date.c_str(), "%a, %d %b %Y %H:%M:%S", &parts) ? timegm(&parts) : 0) + kWeek;
}

// Calls `drop` for the entries that go.
template <class Entry, class Size, class Drop>
void Shrink(std::vector<Entry*> unused, int64_t surplus, int64_t expired_before, Size size, Drop drop) {
  const auto lasting = std::ranges::partition(unused, [=](const Entry* entry) {
                         return entry->cacheinfo.expires < expired_before;
                       }).begin();
  std::ranges::sort(lasting, unused.end(), {}, [](const Entry* entry) { return entry->utime; });
  for (auto entry = unused.begin(); entry != lasting; ++entry) surplus -= size(**entry), drop(**entry);
  if (surplus <= 0) return;
  for (auto entry = lasting, end = lasting + (unused.end() - lasting) / 2; entry != end; ++entry) drop(**entry);
}

}  // namespace

WebCacher::WebCacher() {
  Index index;
  try {
    if (FileExists(IndexPath())) index = ParseJson<Index>(ReadFile(IndexPath()));
  } catch (const std::exception&) { ReportError(std::current_exception()); }
  for (const File& file : index.files) pictures_[file.key] = {file, nullptr};
  for (const std::string& path : ListFiles(Directory()))  // what came after the index was written last
    if (path != IndexPath() && !pictures_.contains(path.substr(path.rfind('/') + 1))) DeleteFile(path);
  CollectDisk();

  const auto care = [this](double seconds, void (WebCacher::*action)()) {
    Every(this, seconds, [=, this] {
      if (!Playing()) (this->*action)();
    });
  };
  care(kSaving, &WebCacher::Save);
  care(kMemoryCare, &WebCacher::CollectMemory);
  care(kDiskCare, &WebCacher::CollectDisk);
}

Task<TexturePtr> WebCacher::Load(std::string url) {
  const Picture& picture = Instance().Know(url);
  if (picture.texture && picture.cacheinfo.expires > Now()) co_return picture.texture;
  const auto load = loads.Join(url, [&](Job& job) { return Bring(job, url); });
  co_return co_await load->task;
}

Task<TexturePtr> WebCacher::Bring(Job&, std::string url) {
  co_await AfterThePlay();
  const std::string path = PathOf(Md5(url));
  HttpResult reply{.status = kUnchanged};
  if (Instance().Know(url).cacheinfo.expires <= Now()) reply = co_await Refresh(url);
  if (reply.status == kUnchanged && !FileExists(path)) reply = co_await Refresh(url);  // it went, perhaps just now
  if (const TexturePtr same = Instance().Know(url).texture; same && reply.status == kUnchanged) co_return same;

  const TexturePtr texture = co_await OnWorker([path, body = std::move(reply.body)] {
    if (!body.empty()) return Texture::Decode(body);
    return FileExists(path) ? Texture::Decode(ReadFile(path)) : nullptr;
  });
  Picture& picture = Instance().Know(url);
  picture.texture = texture;
  if (!texture || picture.size == 0) DeleteFile(path);
  if (!texture) picture = {};
  co_return texture;
}

// The file of the picture is right afterwards. On a full disk the reply holds the picture instead.
Task<HttpResult> WebCacher::Refresh(std::string url) {
  const TaskLimiter::Turn turn(Transfers);
  co_await turn.begun;
  co_await AfterThePlay();
  const std::string path = PathOf(Md5(url));
  const bool has_room = FreeSpaceMB() >= kLeastFreeMB;
  HttpRequest request{.url = url, .timeout = kTimeout, .file = has_room ? path : ""};
  if (FileExists(path)) {
    const CacheInfo& known = Instance().Know(url).cacheinfo;
    if (!known.etag.empty()) request.headers.emplace_back("If-None-Match", known.etag);
    else if (!known.lastmodified.empty()) request.headers.emplace_back("If-Modified-Since", known.lastmodified);
  }
  HttpResult reply = co_await Fetch(std::move(request));
  const bool is_new = reply.status != kUnchanged;
  Picture& picture = Instance().Know(url);
  picture.cacheinfo.expires = ExpiryOf(reply);
  if (const std::string tag = reply.Header("ETag"); is_new || !tag.empty()) picture.cacheinfo.etag = tag;
  if (const std::string date = reply.Header("Last-Modified"); is_new || !date.empty())
    picture.cacheinfo.lastmodified = date;
  if (is_new) picture.size = has_room && MayBeStored(reply) ? FileSize(path) : 0;
  co_return reply;
}

WebCacher::Picture& WebCacher::Know(const std::string& url) {
  const std::string key = Md5(url);
  Picture& picture = pictures_[key];
  picture.key = key;
  picture.utime = Now();
  changed_ = true;
  return picture;
}

void WebCacher::Save() {
  if (!std::exchange(changed_, false)) return;
  std::erase_if(pictures_, [](const auto& entry) { return entry.second.size == 0 && !entry.second.texture; });
  Index index;
  for (const auto& [key, picture] : pictures_)
    if (picture.size > 0) index.files.push_back(picture);
  StartOnWorker([index = std::move(index), path = IndexPath()] { WriteFile(path, ToJson(index)); });
}

void WebCacher::CollectMemory() {
  const auto size = [](const Picture& picture) { return int64_t(picture.texture->Pixels().size()); };
  int64_t total = 0;
  std::vector<Picture*> unused;
  for (auto& [key, picture] : pictures_) {
    if (!picture.texture) continue;
    total += size(picture);
    if (picture.texture.use_count() == 1) unused.push_back(&picture);
  }
  if (total > MaxMemoryCacheSize)
    Shrink(std::move(unused), total - MaxMemoryCacheSize, Now(), size,
           [](Picture& picture) { picture.texture.reset(); });
}

void WebCacher::CollectDisk() {
  int64_t total = 0;
  std::vector<Picture*> files;
  for (auto& [key, picture] : pictures_) {
    total += picture.size;
    if (picture.size > 0) files.push_back(&picture);
  }
  if (total <= MaxDiskCacheSize) return;
  Shrink(
      std::move(files), total - MaxDiskCacheSize, Now() - kGrace, [](const Picture& picture) { return picture.size; },
      [this](Picture& picture) {
        DeleteFile(PathOf(picture.key));
        picture.size = 0;
        changed_ = true;
      });
}

}  // namespace game
