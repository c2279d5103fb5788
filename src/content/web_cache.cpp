#include "content/web_cache.h"

#include <algorithm>
#include <charconv>
#include <ctime>

#include "foundation/app_state.h"
#include "platform/data/files.h"
#include "platform/data/letters.h"
#include "platform/net/http.h"

namespace game {
namespace {

constexpr int kTimeout = 30;  // s, as the next ones
constexpr double kSaving = 5, kMemoryCare = 300, kDiskCare = 590;
constexpr int64_t kWeek = 7 * 24 * 3600, kGrace = 8 * 3600;  // a file outlives its picture's time

SharedTasks<TexturePtr> loads;

std::string Directory() { return PersistentDirectory() + "/caches"; }
std::string IndexPath() { return Directory() + "/caches.json"; }
std::string PathOf(const std::string& key) { return Directory() + "/" + key; }

// Names the files, also those of earlier versions. Two addresses may share one: see Know().
constexpr int32_t Hash(std::string_view text) {
  uint32_t sums[] = {5381, 5381};
  for (size_t i = 0; i < text.size(); ++i) sums[i % 2] = sums[i % 2] * 33 ^ static_cast<unsigned char>(text[i]);
  return static_cast<int32_t>(sums[0] + sums[1] * 1566083941);
}
static_assert(Hash("abc") == 1099313834);
std::string KeyOf(const std::string& url) { return std::to_string(Hash(url + "_m_GET")); }

// These two are for a worker thread. What cannot be read is loaded again.
TexturePtr ReadPicture(const std::string& path) {
  try {
    return FileSize(path) > 0 ? Texture::Decode(ReadFile(path)) : nullptr;  // a device has no size, and may have no end
  } catch (const FileError&) {
    return nullptr;
  }
}

void ReplaceFile(const std::string& path, const std::string& bytes) {
  DeleteFile(path);  // must not stay under the tag of the new one
  const std::string arriving = PrivateName(path);
  const Scope discard([&] { DeleteFile(arriving); });
  AppendFile(arriving, bytes);
  MoveFile(arriving, path);
}

int64_t Now() { return UnixTimeMs() / 1000; }

bool Playing() { return AppState::Game == GameLocation::PlayRoom; }
Task<> AfterThePlay() {
  if (Playing()) co_await Until([] { return !Playing(); });
}

Task<HttpResult> FetchInTurn(HttpRequest request) {
  const TaskLimiter::Turn turn(WebCacher::Transfers);
  co_await turn.begun;
  co_await AfterThePlay();
  co_return co_await Fetch(std::move(request));
}

std::string CacheControl(const HttpResult& reply) { return LowerCase(reply.Header("Cache-Control")); }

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
  for (auto entry = unused.begin(); entry != lasting; ++entry) {
    surplus -= size(**entry);
    drop(**entry);
  }
  if (surplus <= 0) return;
  for (auto entry = lasting, end = lasting + (unused.end() - lasting) / 2; entry != end; ++entry) drop(**entry);
}

}  // namespace

WebCacher::WebCacher() {
  Index index;
  try {
    if (FileExists(IndexPath())) index = ParseJson<Index>(ReadFile(IndexPath()));
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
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
  for (AppEvent* event : {&AppEvents::Pause, &AppEvents::Quit})
    last_saves_.push_back(event->On(50, [this] { Save(); }));
}

Task<TexturePtr> WebCacher::Load(std::string url) {
  if (url.starts_with('/')) co_return co_await OnWorker([url] { return ReadPicture(url); });  // of the game itself
  const Picture& picture = Instance().Know(url);
  if (picture.texture && picture.cacheinfo.expires > Now()) co_return picture.texture;
  const auto load = loads.Join(url, [&](Job& job) { return Bring(job, url); });
  co_return co_await load->task;
}

Task<TexturePtr> WebCacher::Bring(Job&, std::string url) {
  co_await AfterThePlay();
  const Picture& known = Instance().Know(url);
  TexturePtr texture = known.texture;
  if (!texture && known.size > 0) texture = co_await OnWorker([path = PathOf(known.key)] { return ReadPicture(path); });
  if (!texture || Instance().Know(url).cacheinfo.expires <= Now()) texture = co_await Ask(url, std::move(texture));
  co_return Instance().Know(url).texture = texture;
}

// The server says that the picture still is the right one, or sends another.
Task<TexturePtr> WebCacher::Ask(std::string url, TexturePtr texture) {
  HttpRequest request{.url = url, .timeout = kTimeout};
  CacheInfo info = texture ? Instance().Know(url).cacheinfo : CacheInfo();
  if (!info.etag.empty()) request.headers.emplace_back("If-None-Match", info.etag);
  else if (!info.lastmodified.empty()) request.headers.emplace_back("If-Modified-Since", info.lastmodified);

  HttpResult reply = co_await FetchInTurn(std::move(request));
  int64_t size = Instance().Know(url).size;
  if (reply.status != 304) {
    info = {};
    size = MayBeStored(reply) ? std::ssize(reply.body) : 0;
    texture = co_await OnWorker([path = PathOf(KeyOf(url)), bytes = std::move(reply.body), kept = size > 0] {
      TexturePtr decoded = Texture::Decode(bytes);
      if (decoded && kept) Guarded([&] { ReplaceFile(path, bytes); });  // it is shown although the disk is full
      return decoded;
    });
  }
  info.expires = ExpiryOf(reply);
  if (const std::string tag = reply.Header("ETag"); !tag.empty()) info.etag = tag;
  if (const std::string date = reply.Header("Last-Modified"); !date.empty()) info.lastmodified = date;
  Picture& picture = Instance().Know(url);
  picture.cacheinfo = info;
  picture.size = texture ? size : 0;
  co_return texture;
}

WebCacher::Picture& WebCacher::Know(const std::string& url) {
  const std::string key = KeyOf(url);
  Picture& picture = pictures_[key];
  if (!picture.url.empty() && picture.url != url) picture = {};  // the later one stays
  picture.key = key;
  picture.url = url;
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
