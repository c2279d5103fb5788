#pragma once
// The files that the game downloads lie at /content/NAME. Each is made once, when it is needed.

#include <functional>
#include <string>

#include "devserver/server.h"
#include "models/files.h"

namespace game::devserver {

using Maker = std::function<std::string()>;  // gives the bytes

RemoteLocationModel Published(const Request& request, const std::string& name, const Maker& make);
RemoteLocationModel Enciphered(const Request& request, const std::string& name, const Maker& make);
CoverModel Picture(const Request& request, const std::string& name, const Maker& make);

CoverModel Painted(const Request& request, const std::string& name);  // by the build, from assets/bundles/; may be none
RemoteLocationModel Film(const Request& request, const std::string& name);  // the same
std::vector<std::string> BundleNames(
    const std::string& kind);           // what lies in assets/bundles/KIND: the ids of such things
std::string TitleOf(std::string name);  // "rain_fox" is the Rain Fox

// A folder of assets/bundles/ as one content bundle; an empty bundle when there is none. A background of the stage may be a
// film, which joins the bundle if there is one of that name.
RemoteLocationModel BundleOf(const Request& request, const std::string& folder, const std::string& background = "");

}  // namespace game::devserver
