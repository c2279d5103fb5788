#include "foundation/utilities.h"

#include <arpa/inet.h>

#include <charconv>
#include <vector>

#include "foundation/i18n.h"
#include "foundation/preferences.h"
#include "platform/data/digest.h"
#include "platform/draw/screen.h"
#include "platform/system/device.h"

namespace game {
namespace {

const PlayerPrefNormalString install_id{"com.Tarquil.InstallIDManager.keyStr", ""};
const PlayerPrefNormalString last_version{"DH.BU.LVVK", ""}, current_version{"DH.BU.CVVK", ""};

std::vector<int> VersionNumbers(const std::string& version) {
  std::vector<int> numbers;
  const char *at = version.data(), *end = at + version.size();
  for (int number = 0; at < end; ++at) {
    const auto [next, error] = std::from_chars(at, end, number);
    if (error != std::errc()) break;
    numbers.push_back(number);
    at = next;
  }
  return numbers;
}

// What is escaped already stays as it is.
std::string EscapeForMail(const std::string& text) {
  const auto hex = [&](size_t i) { return i < text.size() && std::isxdigit(static_cast<unsigned char>(text[i])); };
  std::string escaped;
  for (size_t i = 0; i < text.size(); ++i) {
    const auto letter = static_cast<unsigned char>(text[i]);
    if (std::isalnum(letter) || std::string_view("-._~@,").find(text[i]) != std::string_view::npos ||
        (letter == '%' && hex(i + 1) && hex(i + 2))) {
      escaped += text[i];
    } else {
      char code[4];
      std::snprintf(code, sizeof(code), "%%%02X", letter);
      escaped += code;
    }
  }
  return escaped;
}

}  // namespace

int64_t BaseUtilities::GetTimeStamp() { return UnixTimeMs(); }

std::string BaseUtilities::GetTimeZone() {
  const int offset = UtcOffset();
  return std::to_string(offset / 60) + (offset % 60 == 30 ? ".5" : "");
}

std::string BaseUtilities::GetResolution() {
  const Vec2 size = ScreenSize();
  return std::to_string(static_cast<int>(size.x)) + "x" + std::to_string(static_cast<int>(size.y));
}

std::string BaseUtilities::GetNetworkType() {
  static const std::string name = SafeValue(Device().network_operator);
  return name;
}

std::string BaseUtilities::SafeValue(std::string text) {
  std::erase_if(text, [](char letter) {
    return std::string_view("!#$&'()*+,/:;=?@[]\t").find(letter) != std::string_view::npos;
  });
  return text;
}

std::string BaseUtilities::GetInstallId() {
  if (install_id.Get().empty()) install_id = RandomId() + "_" + std::to_string(GetTimeStamp());
  return install_id;
}

void BaseUtilities::TrySaveLastVersionValue() {
  const std::string recorded = current_version, running = Device().version;
  if (recorded != running) current_version = running;
  if (recorded != running || last_version.Get().empty()) last_version = recorded;
}

bool BaseUtilities::RunsBelow(const std::string& version) {
  return VersionNumbers(Device().version) < VersionNumbers(version);
}

std::string BaseUtilities::MailAddress(const std::string& to, const std::string& subject, const std::string& cc,
                                       const std::string& bcc, const std::string& body) {
  return "mailto:" + EscapeForMail(to) + "?subject=" + EscapeForMail(subject) + "&cc=" + EscapeForMail(cc) +
         "&bcc=" + EscapeForMail(bcc) + "&body=" + EscapeForMail(body);
}
void BaseUtilities::SendEmail(const std::string& to, const std::string& subject, const std::string& cc,
                              const std::string& bcc, const std::string& body) {
  OpenAddress(MailAddress(to, subject, cc, bcc, body));
}

void BaseUtilities::JumpToAppStore() { OpenAddress("market://details?id=" + Device().app_id); }

std::optional<std::string> TimeHelper::GetRemainingTimeString(int64_t ms) {
  if (ms < 1) return std::nullopt;
  const int64_t seconds = ms / 1000, minutes = seconds / 60, hours = minutes / 60, days = hours / 24;
  const auto text = [](const char* key, int64_t count) { return I18N::TextWithArgs(key, {std::to_string(count)}); };
  if (days >= 2) return text(TextKey("common_end_day"), days);
  if (minutes >= 90) return text(TextKey("common_end_hour"), hours);
  if (minutes >= 1) return text(TextKey("common_end_min"), minutes);
  return text(TextKey("common_end_sec"), seconds);
}

}  // namespace game
