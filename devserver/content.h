#pragma once
// The files that the game downloads lie at /content/NAME. Each is made when the first reply names it, once per process.

#include <functional>
#include <string>

#include "devserver/server.h"
#include "models/files.h"

namespace game::devserver {

using Maker = std::function<std::string()>;  // gives the bytes

RemoteLocationModel Published(const Request& request, const std::string& name, const Maker& make);
RemoteLocationModel Enciphered(const Request& request, const std::string& name, const Maker& make);
CoverModel Picture(const Request& request, const std::string& name, const Maker& make);

// A folder of assets/bundles/ as one content bundle; an empty bundle when there is none.
RemoteLocationModel BundleOf(const Request& request, const std::string& folder);

}  // namespace game::devserver
