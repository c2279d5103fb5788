#include "foundation/i18n.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <map>

#include "foundation/app_state.h"
#include "foundation/hooks.h"
#include "foundation/languages.h"
#include "foundation/utilities.h"
#include "platform/data/files.h"
#include "platform/data/letters.h"
#include "platform/system/device.h"
#include "platform/tree/layout.h"

namespace game {
namespace {

const Install kLayoutsLookUpHere([] { SetTextLookup(&I18N::Text); });

// The first match counts, so that "zh-TW" is found before "zh".
constexpr std::pair<std::string_view, Lang> kPrefixes[] = {
    {"ja", Lang::JA},         {"jp", Lang::JA},           {"en", Lang::EN},           {"ko", Lang::KO},
    {"ru", Lang::RU},         {"es", Lang::ES},           {"zh_hans", Lang::ZH_Hans}, {"zh-hans", Lang::ZH_Hans},
    {"zh-cn", Lang::ZH_Hans}, {"zh_hant", Lang::ZH_Hant}, {"zh-hant", Lang::ZH_Hant}, {"zh-tw", Lang::ZH_Hant},
    {"zh-hk", Lang::ZH_Hant}, {"zh-mo", Lang::ZH_Hant},   {"zh", Lang::ZH_Hans},      {"pt", Lang::PT}};

bool IsPartOfName(char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; }

}  // namespace

std::string_view ToDescription(Lang language) {
  constexpr std::array<std::string_view, 8> kNames = {"en", "ja", "ko", "zh-Hans", "zh-Hant", "ru", "es", "pt"};
  return kNames.at(static_cast<size_t>(language));
}

Lang ChooseLanguage(std::string_view preferred) {
  const std::string list = platform::LowerCase(std::string(preferred));
  for (std::string_view rest = list; !rest.empty();) {
    const std::string_view entry = rest.substr(0, rest.find(','));
    rest.remove_prefix(std::min(rest.size(), entry.size() + 1));
    for (const auto& [prefix, language] : kPrefixes)
      if (entry.starts_with(prefix)) return language;
  }
  return Lang::EN;
}

std::string I18N::Text(const std::string& key) { return LocalizationManager::Instance().GetLocalizedValue(key); }
std::string I18N::TextWithArgs(const std::string& key, const std::vector<std::string>& args) {
  return LocalizationManager::ReplacePlaceHolder(Text(key), args);
}

std::string I18N::Number(double number, int decimals) {
  constexpr const char* kFixedBlank = "\u00A0";
  const Lang language = LocalizationManager::Instance().CurrentLang;
  const bool comma = language == Lang::RU || language == Lang::ES || language == Lang::PT;
  char text[32];
  std::snprintf(text, sizeof text, "%.*f", decimals, std::abs(number));
  std::string written = text;
  const size_t whole = std::min(written.find('.'), written.size());
  if (comma && whole < written.size()) written[whole] = ',';
  for (size_t i = whole; i > 3;) written.insert(i -= 3, comma ? kFixedBlank : ",");
  return (number < 0 ? "-" : "") + written;
}

LocalizationManager::LocalizationManager() : CurrentLang(ChooseLanguage(Device().languages)) {
  LoadLocalizedText(ToDescription(Lang::EN));
  if (CurrentLang != Lang::EN) LoadLocalizedText(ToDescription(CurrentLang));
}

void LocalizationManager::LoadLocalizedText(std::string_view directory) {
  for (const std::string& file : ListFiles(PackageDirectory() + "/assets/texts/" + std::string(directory))) {
    Guarded([&] {
      for (auto& [key, text] : ParseJson<std::map<std::string, std::string>>(ReadFile(file)))
        localizedText[key] = std::move(text);
    });
  }
}

std::string LocalizationManager::GetLocalizedValue(const std::string& key) const {
  const auto found = localizedText.find(key);
  return found == localizedText.end() ? "" : found->second;
}

std::vector<LocalizationStringReference> LocalizationManager::Split(std::string text,
                                                                    const std::vector<std::string>& args) {
  std::vector<LocalizationStringReference> pieces = {{std::move(text)}};
  for (size_t i = 0; i < args.size(); ++i) {
    const std::string mark = args.size() == 1 ? "_$$_" : "_$$" + std::to_string(i) + "$$_";
    for (size_t piece = 0; piece < pieces.size(); ++piece) {
      if (pieces[piece].ArgIndex >= 0) continue;
      const size_t at = pieces[piece].Splitted.find(mark);
      if (at == std::string::npos) continue;
      const std::string rest = pieces[piece].Splitted.substr(at + mark.size());
      pieces[piece].Splitted.resize(at);
      pieces.insert(pieces.begin() + static_cast<int64_t>(piece) + 1, {{args[i], static_cast<int>(i)}, {rest}});
    }
  }
  return pieces;
}

std::string LocalizationManager::ReplacePlaceHolder(std::string text, const std::vector<std::string>& args) {
  std::string filled;
  for (const auto& piece : Split(std::move(text), args)) filled += piece.Splitted;
  return filled;
}

std::string LocalizationManager::ReplacePlaceHolderByJObject(std::string text, const Json& reply) {
  const auto value_of = [&](const std::string& name) -> std::string {
    const Json& value = reply[name];
    if (value.IsNull()) return "";
    if (name != "retry_after") return value.IsString() ? value.String() : value.Text();
    if (!value.IsNumber()) return "";
    return TimeHelper::GetRemainingTimeString(value.Int() - AppState::ServerTime()).value_or("");
  };
  std::string filled;
  size_t from = 0;
  for (size_t at = 0; (at = text.find("_$", at)) != text.npos;) {
    const size_t end = text.find("$_", at + 2);
    if (end == text.npos) break;
    const std::string name = text.substr(at + 2, end - at - 2);
    if (name.empty() || !std::ranges::all_of(name, IsPartOfName)) {
      ++at;
      continue;
    }
    filled += text.substr(from, at - from) + value_of(name);
    from = at = end + 2;
  }
  return filled + text.substr(from);
}

}  // namespace game
