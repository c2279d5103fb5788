#include "content/downloads.h"

#include <strings.h>

#include <map>
#include <memory>

#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "net/network_helper.h"
#include "platform/digest.h"

namespace game {
namespace {

constexpr int64_t kLeastFreeMB = 20;

void TellOfWrongDigest(const std::string& url, const HttpResult& reply, int64_t free_before) {
  Json headers = Json::Object{};
  for (const auto& [name, value] : reply.headers)
    if (strcasecmp(name.c_str(), "Set-Cookie") != 0) headers.Set(name, value);
  Report::Event("data_error", "md5",
                Json::Object{{"value", url},
                             {"before_download", free_before},
                             {"after_download", FreeSpaceMB()},
                             {"header", headers},
                             {"response_code", std::to_string(reply.status)}});
}

// A file on its way. Ends with the last who waits for it.
class Download : public Owner {
 public:
  Download(RemoteLocationModel file, std::string path, int timeout)
      : end(Run(std::move(file), std::move(path), timeout)) {}

  float progress = 0;
  Task<> end;

 private:
  Task<> Run(RemoteLocationModel file, std::string path, int timeout) {
    if (co_await AssetUtils::IsAssetOkAsync(path, file.MD5)) co_return;
    const int64_t free = FreeSpaceMB();
    if (free < kLeastFreeMB) throw DiskSpaceNotEnoughException();

    // Under a name of its own until it is known to be whole.
    const std::string arriving = PrivateName(path);
    const Scope discard([=] { DeleteFile(arriving); });
    HttpRequest request = NetworkHelper::CreateEngineGetRequest(file.URLStr);
    request.file = arriving;
    request.timeout = timeout;
    const HttpResult reply = co_await Fetch(std::move(request), {}, [this](float share) { progress = share; });
    if (!co_await AssetUtils::IsAssetOkAsync(arriving, file.MD5)) {
      TellOfWrongDigest(file.URLStr, reply, free);
      throw MD5Exception(file.URLStr);
    }
    MoveFile(arriving, path);
  }
};

std::map<std::string, std::weak_ptr<Download>> running;  // by path and digest

std::shared_ptr<Download> Join(const RemoteLocationModel& file, const std::string& path, int timeout) {
  std::erase_if(running, [](const auto& entry) { return entry.second.expired(); });
  auto& known = running[path + '\n' + file.MD5];
  auto download = known.lock();
  if (download && !download->end.Ended()) return download;
  download.reset(new Download(file, path, timeout), [](Download* ended) { Bury(std::unique_ptr<Owner>(ended)); });
  known = download;
  return download;
}

}  // namespace

Task<> AssetUtils::DownloadAsync(RemoteLocationModel file, std::string path, std::stop_token stop, Progress progress,
                                 int timeout) {
  if (!file.Exists()) throw std::invalid_argument("url or md5 is null");
  const auto download = Join(file, path, timeout);
  co_await Until(
      [&] {
        if (progress) progress(download->progress);
        return download->end.Ended();
      },
      stop);
  co_await download->end;
}

Task<std::string> AssetUtils::LoadBundleAsPathAsync(RemoteLocationModel file, std::string directory,
                                                    std::stop_token stop, Progress progress, int timeout) {
  std::string path = GetAssetFilePath(file.URLStr, directory);
  co_await DownloadAsync(std::move(file), path, std::move(stop), std::move(progress), timeout);
  co_return path;
}

Task<Bundle> AssetUtils::LoadBundleAsync(RemoteLocationModel file, std::string directory, std::stop_token stop,
                                         Progress progress, int timeout) {
  co_return co_await LoadBundleFromPath(co_await LoadBundleAsPathAsync(std::move(file), std::move(directory),
                                                                       std::move(stop), std::move(progress), timeout));
}

Task<Bundle> AssetUtils::LoadBundleFromPath(std::string path) {
  auto bundle = co_await OnWorker([path] { return Bundle::Open(path); });
  if (!bundle) throw BundleNotFoundException(path);
  co_return std::move(*bundle);
}

std::string AssetUtils::GetAssetFilePath(const std::string& url, const std::string& directory) {
  return directory + "/" + Md5(url);
}

Task<bool> AssetUtils::IsAssetOkAsync(std::string path, std::string md5) {
  return OnWorker(
      [path = std::move(path), md5 = std::move(md5)] { return FileExists(path) && Md5OfFile(path) == md5; });
}

}  // namespace game
