#pragma once
// Small icons by their address, kept for the whole run.

#include <string>
#include <vector>

#include "platform/draw/draw.h"
#include "platform/run/task.h"

namespace game {

struct EntryIconHelper {
  // One after another; those that are there already are not loaded again. A failed transfer throws HttpError, and the
  // icons before it stay.
  static Task<> LoadIcon(std::vector<std::string> urls, std::stop_token stop = {});
  static TexturePtr GetIconByUrl(const std::string& url);  // or none
};

}  // namespace game
