#pragma once
// Texts by key, in the player's language. Each language has a directory under assets/texts/ with any number of JSON
// tables; what a language lacks stands there in English. Layouts say "@key", code I18N::Text(key). A key that stands
// elsewhere in the code is marked with TextKey(), so that the tests find it.
//
// Placeholders: "_$$_" for a single argument, "_$$0$$_", "_$$1$$_" for several, "_$name$_" for a field of a reply.

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "foundation/singleton.h"
#include "platform/data/json.h"

namespace game {

constexpr const char* TextKey(const char* key) { return key; }

struct LocalizationStringReference {
  std::string Splitted;
  int ArgIndex = -1;  // -1: a piece of the text itself
  bool operator==(const LocalizationStringReference&) const = default;
};

struct I18N {
  static std::string Text(const std::string& key);  // "" for a missing one
  static std::string TextWithArgs(const std::string& key, const std::vector<std::string>& args);
  static std::vector<LocalizationStringReference> GetLocalizationStringReferenceWithArgs(
      const std::string& key, const std::vector<std::string>& args);
};

enum class Lang { EN, JA, KO, ZH_Hans, ZH_Hant, RU, ES, PT };
std::string_view ToDescription(Lang language);    // the name of its directory
Lang ChooseLanguage(std::string_view preferred);  // "fr-FR,zh-TW,en": the first one that the game speaks

class LocalizationManager : public Singleton<LocalizationManager> {
 public:
  LocalizationManager();
  const Lang CurrentLang;
  std::string GetLocalizedValue(const std::string& key) const;
  void LoadLocalizedText(std::string_view directory);

  static std::vector<LocalizationStringReference> Split(std::string text, const std::vector<std::string>& args);
  static std::string ReplacePlaceHolder(std::string text, const std::vector<std::string>& args);
  static std::string ReplacePlaceHolderByJObject(std::string text, const Json& reply);

 private:
  std::unordered_map<std::string, std::string> localizedText;
};

}  // namespace game
