#pragma once
// Small facts and services that every folder asks for.

#include <cmath>
#include <cstdint>
#include <optional>
#include <string>

namespace game {

struct BaseUtilities {
  static constexpr const char* Channel = "Google Play";
  static constexpr const char* CommonParamAppName = "korvandel";
  static constexpr const char* DeviceType = "android";  // what the server serves this client as

  static int64_t GetTimeStamp();  // ms since 1970, by the device's clock
  static int64_t GetTimeStampInSecond() { return GetTimeStamp() / 1000; }
  static std::string GetTimeZone();                // hours east, as in winter: "8", "5.5", "-3"
  static std::string GetResolution();              // "1080x1920"
  static std::string GetNetworkType();             // the mobile network's operator, the same through the whole run
  static std::string SafeValue(std::string text);  // without the characters that mean something in an address
  static std::string GetInstallId();               // made at the first call

  // The version that ran before this one, "" at first.
  static void TrySaveLastVersionValue();              // once at each start
  static bool RunsBelow(const std::string& version);  // this one is older

  static void SendEmail(const std::string& to, const std::string& subject, const std::string& cc,
                        const std::string& bcc, const std::string& body);
  static std::string MailAddress(const std::string& to, const std::string& subject, const std::string& cc,
                                 const std::string& bcc, const std::string& body);
  static void JumpToAppStore();
};

struct TimeHelper {
  static std::optional<std::string> GetRemainingTimeString(int64_t ms);  // none when nothing remains
};

}  // namespace game
