#pragma once
// The languages that the game speaks, and the tables of the one that is spoken now.

#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "foundation/singleton.h"
#include "platform/data/json.h"

namespace game {

struct LocalizationStringReference {
  std::string Splitted;
  int ArgIndex = -1;  // -1: a piece of the text itself
  bool operator==(const LocalizationStringReference&) const = default;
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
