#include "devserver/listener.h"

#include "platform/data/digest.h"

namespace game::devserver {
namespace {

constexpr size_t kLongestBody = 64 << 20;  // unpacked

std::map<std::string, std::string> Fields(std::string_view query) {
  std::map<std::string, std::string> fields;
  while (!query.empty()) {
    const std::string_view field = query.substr(0, query.find('&'));
    query.remove_prefix(std::min(query.size(), field.size() + 1));
    const size_t name = std::min(field.find('='), field.size());
    if (!field.empty())
      fields[platform::UnescapeQuery(field.substr(0, name))] =
          platform::UnescapeQuery(field.substr(std::min(name + 1, field.size())));
  }
  return fields;
}

std::string Find(const std::map<std::string, std::string>& values, const std::string& name) {
  const auto found = values.find(name);
  return found == values.end() ? "" : found->second;
}

}  // namespace

std::string Request::Query(const std::string& name) const { return Find(query, name); }
std::string Request::Header(const std::string& name) const { return Find(headers, name); }

Request ReadRequest(std::string method, std::string_view target, std::map<std::string, std::string> headers,
                    std::string content) {
  Request request{.method = std::move(method), .headers = std::move(headers), .content = std::move(content)};
  const size_t mark = std::min(target.find('?'), target.size());
  request.path = platform::UnescapeQuery(target.substr(0, mark));
  request.query = Fields(target.substr(std::min(mark + 1, target.size())));
  request.account = request.Query("auid");
  if (request.Header("content-encoding") == "gzip")
    request.content = platform::Gunzip(request.content, kLongestBody).value_or("");
  const bool form = request.Header("content-type").starts_with("application/x-www-form-urlencoded");
  if (form && !request.content.starts_with('{')) {  // curl says so of all that it posts
    for (const auto& [name, value] : Fields(request.content)) request.body.Set(name, value);
  } else if (!request.content.empty()) {
    try {
      request.body = Json::Parse(request.content);
    } catch (const platform::JsonError&) {
      // No fields: the route refuses what it misses.
    }
  }
  return request;
}

}  // namespace game::devserver
