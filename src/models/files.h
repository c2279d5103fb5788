#pragma once
// Files on the content server, and pictures.

#include <string>
#include <vector>

#include "platform/data/json.h"

namespace game {

// One downloadable file. It is accepted only when its bytes, as they are served, have this digest.
struct RemoteLocationModel {
  std::string URLStr;
  std::string MD5;  // lower-case hexadecimal

  bool Exists() const { return !URLStr.empty() && !MD5.empty(); }
  bool operator==(const RemoteLocationModel&) const = default;
  void Json(platform::JsonFields& f);
};

struct PlatformRemoteLocationModel {
  RemoteLocationModel android, iphone;
  void Json(platform::JsonFields& f);
};

// A picture. An address may also be the path of a local file.
struct CoverModel {
  std::string Uri;
  std::vector<std::string> Urls;

  std::string URL() const { return Urls.empty() ? "" : Urls.front(); }  // "" for none
  void Json(platform::JsonFields& f);
};

}  // namespace game

template <>
struct std::hash<game::RemoteLocationModel> {
  size_t operator()(const game::RemoteLocationModel& file) const {
    return std::hash<std::string>()(file.URLStr) * 31 + std::hash<std::string>()(file.MD5);
  }
};
