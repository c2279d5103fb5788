#include "models/files.h"

namespace game {

void RemoteLocationModel::Json(platform::JsonFields& f) { f("url", URLStr)("md5", MD5); }
void PlatformRemoteLocationModel::Json(platform::JsonFields& f) { f("android", android)("iphone", iphone); }
void CoverModel::Json(platform::JsonFields& f) { f("uri", Uri)("urls", Urls); }

}  // namespace game
