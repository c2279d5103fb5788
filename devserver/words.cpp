#include "devserver/words.h"

#include <algorithm>
#include <set>

#include "foundation/i18n.h"
#include "foundation/languages.h"
#include "platform/data/files.h"

namespace game::devserver {
namespace {

using Words = std::map<std::string, std::string>;  // by their English

// Members that are texts of the game. Names of players are never touched.
const std::set<std::string> kTexts{"title",
                                   "box_title",
                                   "desc",
                                   "description",
                                   "description_detail",
                                   "desc_without_args",
                                   "caption",
                                   "unlock_text",
                                   "content",
                                   "region_name",
                                   "message",
                                   "msg",
                                   "text",
                                   "button_text",
                                   "world_rank_desc",
                                   "entry_title",
                                   "artist",
                                   "boss_name",
                                   "token_not_enough_message",
                                   "description_guild"};

Words Read(Lang language) {
  return platform::ParseJson<Words>(platform::ReadFile(platform::PackageDirectory() + "/assets/texts/" +
                                                       std::string(ToDescription(language)) + "/server.json"));
}

const Words& WordsOf(Lang language) {
  static const std::map<Lang, Words> all = [] {
    std::map<Lang, Words> words;
    for (const Lang other : {Lang::JA, Lang::KO, Lang::ZH_Hans, Lang::ZH_Hant, Lang::RU, Lang::ES, Lang::PT})
      words[other] = Read(other);
    return words;
  }();
  return all.at(language);
}

// What holds a number may be known with "_$$_" in its place.
std::string Translated(const std::string& text, const Words& words) {
  constexpr const char *kPlace = "_$$_", *kDigits = "0123456789";
  if (const auto found = words.find(text); found != words.end()) return found->second;
  const size_t begin = text.find_first_of(kDigits);
  if (begin == std::string::npos) return text;
  const size_t length = std::min(text.find_first_not_of(kDigits, begin), text.size()) - begin;
  const auto pattern = words.find(std::string(text).replace(begin, length, kPlace));
  if (pattern == words.end()) return text;
  const size_t place = pattern->second.find(kPlace);
  return std::string(pattern->second).replace(place, std::string_view(kPlace).size(), text, begin, length);
}

Json Translated(const Json& value, const Words& words, bool is_text = false) {
  if (is_text && value.IsString()) return Translated(value.String(), words);
  if (value.IsArray()) {
    Json::Array items;
    for (const Json& item : value.Items()) items.push_back(Translated(item, words));
    return items;
  }
  if (!value.IsObject()) return value;
  Json::Object members;
  for (const auto& [name, member] : value.Members())
    members.emplace_back(name, Translated(member, words, kTexts.contains(name)));
  return members;
}

// Web sockets don't say which languages the player reads, all other requests do.
Lang LanguageOf(const Request& request) {
  struct Reader {
    std::string languages;
  };
  std::string& known = request.Mine<Reader>().languages;
  if (const std::string told = request.Query("langes"); !told.empty()) known = told;
  return ChooseLanguage(known);
}

}  // namespace

Reply InLanguageOf(const Request& request, Reply reply) {
  const Lang language = LanguageOf(request);
  if (language == Lang::EN || reply.body.empty() || reply.headers["Content-Type"] != "application/json") return reply;
  reply.body = Translated(Json::Parse(reply.body), WordsOf(language)).Text();
  return reply.headers.contains("ETag") ? Lasting(reply) : reply;
}

Json MessageInLanguageOf(const Request& request, const Json& message) {
  const Lang language = LanguageOf(request);
  return language == Lang::EN ? message : Translated(message, WordsOf(language));
}

std::string InLanguageOf(const Request& request, const std::string& text) {
  const Lang language = LanguageOf(request);
  return language == Lang::EN ? text : Translated(text, WordsOf(language));
}

}  // namespace game::devserver
