#pragma once
// A content bundle: layouts, pictures, sounds, animator tables and records in one file. Whoever opens one holds it in
// memory; copies share it. Nothing in it is ever written to disk or names a file outside.

#include <map>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

class Bundle {
 public:
  static std::optional<Bundle> Open(const std::string& path);  // none when the file is missing or no bundle
  static std::optional<Bundle> Read(std::string bytes);

  std::vector<std::string> Names() const;  // sorted
  bool Has(std::string_view name) const;
  std::optional<std::string> Take(std::string_view name) const;  // stays when the bundle is closed; none when absent

 private:
  struct Contents {
    std::string bytes;
    std::map<std::string, std::string_view, std::less<>> parts;
  };
  std::shared_ptr<const Contents> contents_;
};

std::string PackBundle(const std::map<std::string, std::string>& parts);
// The parts of a directory are named by their path within it; others can join them.
std::string PackDirectory(const std::string& directory, std::map<std::string, std::string> parts = {});

}  // namespace platform
