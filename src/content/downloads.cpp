#include "content/downloads.h"

#include <strings.h>

#include "content/shared_tasks.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "net/network_helper.h"
#include "platform/data/digest.h"

namespace game {
namespace {

constexpr int64_t kLeastFreeMB = 20;

void TellOfWrongDigest(const std::string& url, const std::string& path, const HttpResult& reply, int64_t free_before) {
  Json headers = Json::Object{};
  for (const auto& [name, value] : reply.headers)
    if (strcasecmp(name.c_str(), "Set-Cookie") != 0) headers.Set(name, value);
  Report::Event("data_error", "md5",
                Json::Object{{"value", url},
                             {"exception", FileExists(path) ? Json() : Json("FileError")},  // it couldn't be read
                             {"before_download", free_before},
                             {"after_download", FreeSpaceMB()},
                             {"header", headers},
                             {"response_code", std::to_string(reply.status)}},
                path.starts_with(std::string(AssetPathCenter::DefaultDownloadAssetsDirectory) + "/")
                    ? "SimpleAssetBundleManager"
                    : "AssetUtils");
}

Task<> Bring(SharedTasks<>::Job& job, RemoteLocationModel file, std::string path, int timeout) {
  if (co_await AssetUtils::IsAssetOkAsync(path, file.MD5)) co_return;
  const int64_t free = FreeSpaceMB();
  if (free < kLeastFreeMB) throw DiskSpaceNotEnoughException();

  // Under a name of its own until it is known to be whole.
  const std::string arriving = PrivateName(path);
  const Scope discard([=] { DeleteFile(arriving); });
  HttpRequest request = NetworkHelper::CreateEngineGetRequest(file.URLStr);
  request.file = arriving;
  request.timeout = timeout;
  HttpResult reply;
  try {
    reply = co_await Fetch(std::move(request), {}, [&job](float share) { job.progress = share; });
  } catch (const HttpError& failed) {
    if (failed.result.error == HttpResult::Error::Data) throw DiskSpaceNotEnoughException();  // it could not be written
    throw;
  }
  if (!co_await AssetUtils::IsAssetOkAsync(arriving, file.MD5)) {
    TellOfWrongDigest(file.URLStr, arriving, reply, free);
    throw MD5Exception(file.URLStr);
  }
  MoveFile(arriving, path);
}

SharedTasks<> downloads;

}  // namespace

Task<> AssetUtils::DownloadAsync(RemoteLocationModel file, std::string path, std::stop_token stop, Progress progress,
                                 int timeout) {
  if (!file.Exists()) throw std::invalid_argument("url or md5 is null");
  const auto download =
      downloads.Join(path + '\n' + file.MD5, [&](auto& job) { return Bring(job, file, path, timeout); });
  co_await Until(
      [&] {
        if (progress) progress(download->progress);
        return download->task.Ended();
      },
      stop);
  co_await download->task;
}

Task<std::string> AssetUtils::LoadBundleAsPathAsync(RemoteLocationModel file, std::string directory,
                                                    std::stop_token stop, Progress progress, int timeout) {
  std::string path = GetAssetFilePath(file, directory);
  co_await DownloadAsync(std::move(file), path, std::move(stop), std::move(progress), timeout);
  co_return path;
}

Task<Bundle> AssetUtils::LoadBundleAsync(RemoteLocationModel file, std::string directory, std::stop_token stop,
                                         Progress progress, int timeout) {
  try {
    co_return co_await LoadBundleFromPath(co_await LoadBundleAsPathAsync(file, directory, stop, progress, timeout));
  } catch (const BundleNotFoundException&) {}  // others may have cleaned the directory meanwhile: once more
  co_return co_await LoadBundleFromPath(co_await LoadBundleAsPathAsync(file, directory, stop, progress, timeout));
}

Task<Bundle> AssetUtils::LoadBundleFromPath(std::string path) {
  auto bundle = co_await OnWorker([path] { return Bundle::Open(path); });
  if (!bundle) throw BundleNotFoundException(path);
  co_return std::move(*bundle);
}

std::string AssetUtils::GetAssetFilePath(const RemoteLocationModel& file, const std::string& directory) {
  return directory + "/" + Md5(file.MD5);  // which is any text, until a file has matched it
}

Task<bool> AssetUtils::IsAssetOkAsync(std::string path, std::string md5) {
  return OnWorker([path = std::move(path), md5 = std::move(md5)] {
    try {
      return Md5OfFile(path) == md5;
    } catch (const FileError&) {  // mostly because there is none
      return false;
    }
  });
}

}  // namespace game
