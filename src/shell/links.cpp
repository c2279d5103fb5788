#include "shell/links.h"

#include <algorithm>

#include "platform/data/letters.h"
#include "platform/system/device.h"
#include "shell/settings/settings.h"

namespace game {
namespace {

struct Place {
  const char* host;
  BusEventCode code;
  std::vector<const char*> query;  // what the page gets, present in any case
};
const Place kPlaces[] = {
    {"main", BusEventCode::JumpToMain, {}},
    {"shop", BusEventCode::JumpToShop, {"banner_id", "id", "type"}},
    {"battle", BusEventCode::JumpToBattle, {"open_dialog", "dialog_index", "boss_rid", "boss_name"}},
    {"adventure", BusEventCode::JumpToChallenge, {"chapter_reward"}},
    {"role", BusEventCode::JumpToRole, {}},
};

int DigitOf(char letter) {
  const char digit = LowerCase({letter})[0];
  if (digit >= '0' && digit <= '9') return digit - '0';
  return digit >= 'a' && digit <= 'f' ? digit - 'a' + 10 : -1;
}

std::string Decoded(std::string_view text) {
  std::string decoded;
  for (size_t i = 0; i < text.size(); ++i) {
    const bool escaped =
        text[i] == '%' && i + 2 < text.size() && DigitOf(text[i + 1]) >= 0 && DigitOf(text[i + 2]) >= 0;
    if (escaped) {
      decoded += static_cast<char>(DigitOf(text[i + 1]) * 16 + DigitOf(text[i + 2]));
      i += 2;
    } else {
      decoded += text[i] == '+' ? ' ' : text[i];
    }
  }
  return decoded;
}

}  // namespace

LinkQuery QueryOf(const std::string& link) {
  LinkQuery query;
  const size_t begin = link.find('?');
  std::string_view rest = begin == std::string::npos ? std::string_view() : std::string_view(link).substr(begin + 1);
  rest = rest.substr(0, rest.find('#'));
  while (!rest.empty()) {
    const std::string_view pair = rest.substr(0, rest.find('&'));
    rest.remove_prefix(std::min(rest.size(), pair.size() + 1));
    const size_t equals = pair.find('=');
    const std::string key = LowerCase(Decoded(pair.substr(0, equals)));
    if (!key.empty()) query[key] = equals == std::string_view::npos ? "" : Decoded(pair.substr(equals + 1));
  }
  return query;
}

FollowedLink FollowLink(const std::string& link, std::map<std::string, std::string> extra) {
  using enum FollowedLink::Result;
  const size_t colon = link.find("://");
  if (!link.starts_with("local") || colon == std::string::npos) return {};
  const std::string rest = link.substr(colon + 3), host = rest.substr(0, rest.find_first_of("/?#"));
  LinkQuery query = QueryOf(link);
  const bool need_close = LowerCase(query["need_close"]) == "true";

  if (host == "open_url") {
    const std::string& page = query["url"];
    if (!page.starts_with("https://") && !page.starts_with("http://")) return {};
    platform::OpenAddress(page);
    return {Success, {}, need_close};
  }
  if (host == "feedback") {
    LowerCase(query["email"]) == "true" ? MailFeedback() : ShowFeedback(std::atoi(extra["order"].c_str()));
    return {Success, {}, need_close};
  }
  const auto place = std::ranges::find(kPlaces, host, &Place::host);
  if (place == std::end(kPlaces)) return {};

  BusEvent event{.Code = place->code, .ExtraParams = std::move(extra)};
  for (const char* key : place->query) event.QueryParams[key] = query[key];
  const std::string& dialog = query["open_dialog"];
  const bool limited = host == "battle" && (dialog == "bossfight" || dialog == "teamvs");
  if (limited && !Links::BattleIsOpen(dialog)) return {CurrentStateInvalid, event, need_close};
  Eventbus::Instance().SendEvent(event);
  return {Success, event, need_close};
}

}  // namespace game
