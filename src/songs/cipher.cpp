/*
 * Takes the file name out of an address and uses it as the key to seal or unseal the file's bytes.
 */
#include "songs/cipher.h"

#include <utility>

#include "platform/data/digest.h"

namespace game {

std::string GetFileName(std::string_view url) {
  // Cut first, since a slash in the query would otherwise be taken for the last one of the path.
  url = url.substr(0, url.find_first_of("?#"));
  if (const size_t scheme = url.find("://"); scheme != url.npos) {
    const size_t path = url.find('/', scheme + 3);
    // A bare host gives an empty name.
    url = path == url.npos ? "" : url.substr(path);
  }
  return std::string(url.substr(url.rfind('/') + 1));
}

platform::Task<std::string> DecryptorAsync(std::string file_name, std::string bytes) {
  return platform::OnWorker([file_name = std::move(file_name), bytes = std::move(bytes)] {
    return platform::Unseal(bytes, file_name).value_or("");
  });
}

std::string Encipher(std::string_view file_name, std::string_view bytes) { return platform::Seal(bytes, file_name); }

}  // namespace game
