#pragma once
// The addresses of requests. Each carries who asks: the device, the account, the clock, the variants of experiments.

#include <string>
#include <utility>
#include <vector>

namespace game {

// The parameters of a query, in their order:  {{"sid", sid}, {"page", "2"}}
struct Params : std::vector<std::pair<std::string, std::string>> {
  using vector::vector;
  void Set(const std::string& name, std::string value);  // replaces in place, or adds
  void Set(const Params& others);
};

struct URLHelper {
  static std::string Host();  // "https://..." without a path
  static Params CommonParams();
  static std::string AssembleGetURLStr(const std::string& path, const Params& params = {});
  static std::string AssembleWebSocketURLStr(const std::string& url, const Params& params = {});

  static Params ParseQueryString(const std::string& query);  // values stay escaped
  static std::string PramsDictToString(const Params& params);
};

}  // namespace game
