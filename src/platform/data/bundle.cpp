#include "platform/data/bundle.h"

#include <charconv>
#include <stdexcept>
#include <utility>

#include "platform/data/files.h"

namespace platform {
namespace {

// "bundle 1", then a line with size and name for each part, an empty line, and the parts one after the other.
constexpr std::string_view kFirstLine = "bundle 1\n";
constexpr int64_t kLargest = 512 << 20;

}  // namespace

std::optional<Bundle> Bundle::Open(const std::string& path) {
  if (!FileExists(path) || FileSize(path) > kLargest) return std::nullopt;
  return Read(ReadFile(path));
}

std::optional<Bundle> Bundle::Read(std::string bytes) {
  auto contents = std::make_shared<Contents>();
  contents->bytes = std::move(bytes);
  const std::string_view all = contents->bytes;
  const size_t head_end = all.find("\n\n");
  if (!all.starts_with(kFirstLine) || head_end == all.npos) return std::nullopt;

  std::string_view head = all.substr(0, head_end + 1), body = all.substr(head_end + 2);
  for (head.remove_prefix(kFirstLine.size()); !head.empty(); head.remove_prefix(head.find('\n') + 1)) {
    const std::string_view line = head.substr(0, head.find('\n'));
    size_t size = 0;
    const auto [end, error] = std::from_chars(line.data(), line.data() + line.size(), size);
    const size_t name_at = static_cast<size_t>(end - line.data()) + 1;
    if (error != std::errc() || name_at >= line.size() || *end != ' ' || size > body.size()) return std::nullopt;
    if (!contents->parts.emplace(line.substr(name_at), body.substr(0, size)).second) return std::nullopt;
    body.remove_prefix(size);
  }
  if (!body.empty()) return std::nullopt;
  Bundle bundle;
  bundle.contents_ = std::move(contents);
  return bundle;
}

std::vector<std::string> Bundle::Names() const {
  std::vector<std::string> names;
  for (const auto& [name, bytes] : contents_->parts) names.push_back(name);
  return names;
}

bool Bundle::Has(std::string_view name) const { return contents_->parts.find(name) != contents_->parts.end(); }

std::optional<std::string> Bundle::Take(std::string_view name) const {
  const auto found = contents_->parts.find(name);
  if (found == contents_->parts.end()) return std::nullopt;
  return std::string(found->second);
}

std::string PackBundle(const std::map<std::string, std::string>& parts) {
  std::string head(kFirstLine), body;
  for (const auto& [name, bytes] : parts) {
    if (name.empty() || name.find('\n') != name.npos)
      throw std::invalid_argument("not a name for a bundle's part: " + name);
    head += std::to_string(bytes.size()) + ' ' + name + '\n';
    body += bytes;
  }
  return head + '\n' + body;
}

std::string PackDirectory(const std::string& directory, std::map<std::string, std::string> parts) {
  for (const std::string& path : ListFiles(directory, true)) parts[path.substr(directory.size() + 1)] = ReadFile(path);
  return PackBundle(parts);
}

}  // namespace platform
