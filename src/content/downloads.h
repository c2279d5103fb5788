#pragma once
// Files and bundles of the content host. A file is kept under its published digest, wherever it came from, and trusted
// only while that is its own; whoever asks for a file that is just being loaded shares that download.
//
//   const Bundle bundle = co_await AssetUtils::LoadBundleAsync(role.Animation, AssetPathCenter::DecorDirectory);
//   const TemplatePtr figure = Template::Take(bundle, "bf_play");   // stays when the bundle is gone
//
// Every failure throws: HttpError, MD5Exception, DiskSpaceNotEnoughException, BundleNotFoundException, or Cancelled.

#include <functional>
#include <stdexcept>
#include <stop_token>
#include <string>

#include "content/directories.h"
#include "models/files.h"
#include "platform/data/bundle.h"
#include "platform/run/task.h"

namespace game {

using Progress = std::function<void(float)>;  // 0 to 1, once a frame while a download runs

struct MD5Exception : std::runtime_error {  // what came is not what was published
  explicit MD5Exception(std::string url) : runtime_error("data md5 is not valid"), URL(std::move(url)) {}
  std::string URL;
};
struct BundleNotFoundException : std::runtime_error {
  explicit BundleNotFoundException(const std::string& path) : runtime_error("no bundle: " + path) {}
};

struct AssetUtils {
  static constexpr int kBundleTimeout = 60;  // s

  // Makes sure that the file is there and whole. An unfit one of that name is replaced when the new one has arrived.
  static Task<> DownloadAsync(RemoteLocationModel file, std::string path, std::stop_token stop = {},
                              Progress progress = {}, int timeout = 0);
  // The same in a directory; gives the path.
  static Task<std::string> LoadBundleAsPathAsync(RemoteLocationModel file, std::string directory,
                                                 std::stop_token stop = {}, Progress progress = {},
                                                 int timeout = kBundleTimeout);
  static Task<Bundle> LoadBundleAsync(RemoteLocationModel file, std::string directory, std::stop_token stop = {},
                                      Progress progress = {}, int timeout = kBundleTimeout);
  static Task<Bundle> LoadBundleFromPath(std::string path);

  static std::string GetAssetFilePath(const RemoteLocationModel& file, const std::string& directory);
  static Task<bool> IsAssetOkAsync(std::string path, std::string md5);
};

}  // namespace game
