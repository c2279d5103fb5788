#pragma once
// Texts by key, in the player's language. Each language has a directory under assets/texts/ with any number of JSON
// tables; what a language lacks stands there in English. Layouts say "@key", code I18N::Text(key). A key that stands
// elsewhere in the code is marked with TextKey(), so that the tests find it.
//
// Placeholders: "_$$_" for a single argument, "_$$0$$_", "_$$1$$_" for several, "_$name$_" for a field of a reply.

#include <string>
#include <vector>

namespace game {

constexpr const char* TextKey(const char* key) { return key; }

struct I18N {
  static std::string Text(const std::string& key);  // "" for a missing one
  static std::string TextWithArgs(const std::string& key, const std::vector<std::string>& args);
  static std::string Number(double number, int decimals = 0);  // "12,345.6", in some languages "12 345,6"
};

}  // namespace game
