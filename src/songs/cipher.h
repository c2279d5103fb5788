#pragma once
// Charts, music and videos lie on the content host enciphered, each with a key made from its own file name. They are
// stored as downloaded and deciphered when read.

#include <string>
#include <string_view>

#include "platform/run/task.h"

namespace game {

std::string GetFileName(std::string_view url);  // the last segment of its path

// On a worker thread. Empty when the name is another one or the bytes are damaged.
platform::Task<std::string> DecryptorAsync(std::string file_name, std::string bytes);
std::string Encipher(std::string_view file_name, std::string_view bytes);  // for the game's own content

}  // namespace game
