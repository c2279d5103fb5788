#include "foundation/i18n.h"
#include "foundation/app_state.h"

#include <gtest/gtest.h>

#include <regex>
#include <set>

#include "foundation/languages.h"
#include "foundation/utilities.h"
#include "platform/data/files.h"
#include "platform/system/device.h"

namespace game {
namespace {

[[maybe_unused]] const bool kTestsReadEnglish = (Device().languages = "en", true);

TEST(I18N, SpeaksTheFirstKnownLanguage) {
  const std::pair<const char*, Lang> cases[] = {{"fr-FR,zh-TW,en-US", Lang::ZH_Hant},
                                                {"de,pt-BR", Lang::PT},
                                                {"zh", Lang::ZH_Hans},
                                                {"zh-Hans-CN", Lang::ZH_Hans},
                                                {"EN-GB,ja", Lang::EN},
                                                {"", Lang::EN},
                                                {"fr,,de", Lang::EN}};
  for (const auto& [preferred, language] : cases) EXPECT_EQ(ChooseLanguage(preferred), language) << preferred;
}

TEST(I18N, FillsPlaceholders) {
  const auto fill = LocalizationManager::ReplacePlaceHolder;
  EXPECT_EQ(fill("a_$$_b_$$_", {"X"}), "aXbX");
  EXPECT_EQ(fill("a_$$_b", {"X", "Y"}), "a_$$_b");
  EXPECT_EQ(fill("_$$1$$_ before _$$0$$_", {"p", "q"}), "q before p");
  using Piece = LocalizationStringReference;
  EXPECT_EQ(LocalizationManager::Split("a_$$_b", {"X"}), (std::vector<Piece>{{"a"}, {"X", 0}, {"b"}}));

  AppState::ServerTime = [] { return int64_t{1'000'000}; };
  const auto reply = Json::Parse(R"({"retry_after":1090000,"name":"Nova","count":3})");
  EXPECT_EQ(LocalizationManager::ReplacePlaceHolderByJObject("_$name$_ _$count$_ _$none$_(_$retry_after$_)", reply),
            "Nova 3 (1 min)");
  EXPECT_EQ(LocalizationManager::ReplacePlaceHolderByJObject("_$retry_after$_", Json::Parse(R"({"retry_after":"x"})")),
            "");
  AppState::ServerTime = UnixTimeMs;
}

TEST(I18N, TellsTheRemainingTime) {
  EXPECT_FALSE(TimeHelper::GetRemainingTimeString(0));
  const std::pair<int64_t, const char*> cases[] = {{999, "0 s"},       {60'000, "1 min"},     {5'399'999, "89 min"},
                                                   {5'400'000, "1 h"}, {172'799'999, "47 h"}, {172'800'000, "2 days"}};
  for (const auto& [ms, text] : cases) EXPECT_EQ(TimeHelper::GetRemainingTimeString(ms), text);
}

// Keys in code are written I18N::Text("key") or TextKey("key"), in layouts "@key".
TEST(I18N, HasAnEnglishTextForEveryKeyInUse) {
  const std::string root = PackageDirectory();
  std::set<std::string> missing;
  int found = 0;
  const auto scan = [&](const std::string& directory, const std::regex& key) {
    for (const std::string& file : ListFiles(root + directory, true)) {
      const std::string text = ReadFile(file);
      for (std::sregex_iterator match(text.begin(), text.end(), key), end; match != end; ++match, ++found)
        if (I18N::Text((*match)[1]).empty()) missing.insert(file.substr(root.size() + 1) + ": " + (*match)[1].str());
    }
  };
  scan("/src", std::regex(R"re((?:I18N::Text|I18N::TextWithArgs|TextKey|TextOfKey)\(\s*"([^"]+)")re"));
  scan("/assets/layouts", std::regex(R"re("@([^"]+)")re"));
  EXPECT_GT(found, 20);
  EXPECT_EQ(missing, std::set<std::string>());
}

}  // namespace
}  // namespace game
