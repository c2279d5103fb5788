#include "versus/hub/trouble.h"

#include "content/downloads.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "net/response.h"
#include "platform/data/files.h"
#include "platform/net/http.h"
#include "platform/run/task.h"

namespace game {
namespace {

constexpr int64_t kLeastSpace = 201;  // MB

Trouble OfRefusal(const ServerException& refusal) {
  switch (static_cast<ResponseErrorCode>(refusal.ErrorCode.value_or(0))) {
    case ResponseErrorCode::OPERATING_TOO_FREQUENTLY: return Trouble::TooOften;
    case ResponseErrorCode::OLD_VERSION: return Trouble::OldVersion;
    case ResponseErrorCode::OCCUPIED_BY_OTHER_DEVICE: return Trouble::OtherDevice;
    default: return Trouble::Refused;
  }
}

struct Words {
  const char *on_tab, *in_search;
};
Words WordsFor(Trouble trouble) {
  static constexpr auto unknown = TextKey("vs_unknown_error"), no_internet = TextKey("vs_no_internet_error"),
                        network = TextKey("vs_network_error"), version = TextKey("vs_version_error"),
                        storage = TextKey("vs_no_storage_error"), no_match = TextKey("vs_match_fail_error"),
                        too_often = TextKey("operation_too_often"), elsewhere = TextKey("signed_in_other_device");
  switch (trouble) {
    case Trouble::NoNetwork: return {no_internet, no_internet};
    case Trouble::Cancelled:
    case Trouble::Http:
    case Trouble::NoData:
    case Trouble::Unreadable: return {network, network};
    case Trouble::Refused:
    case Trouble::TimedOut: return {unknown, network};
    case Trouble::OldVersion: return {version, version};
    case Trouble::DiskFull:
    case Trouble::Disk: return {storage, storage};
    case Trouble::TooOften: return {too_often, too_often};
    case Trouble::OtherDevice: return {elsewhere, elsewhere};
    case Trouble::NoCommonClock: return {unknown, no_match};
    default: return {unknown, unknown};
  }
}

std::optional<int> CodeOf(std::exception_ptr error) {
  try {
    std::rethrow_exception(error);
  } catch (const HttpError& http) {
    return http.result.status > 0 ? std::optional<int>(http.result.status) : std::nullopt;
  } catch (const ServerException& refusal) {
    return refusal.ErrorCode;
  } catch (...) {
    return std::nullopt;
  }
}

}  // namespace

Trouble TroubleOf(std::exception_ptr error) {
  try {
    std::rethrow_exception(error);
  } catch (const HttpError& http) {
    return http.result.error == HttpResult::Error::Connection ? Trouble::NoNetwork : Trouble::Http;
  } catch (const MD5Exception&) {
    return Trouble::Http;
  } catch (const ServerException& refusal) {
    return OfRefusal(refusal);
  } catch (const WSCommonErrorException&) {
    return Trouble::Refused;
  } catch (const NoResponseException&) {
    return Trouble::NoData;
  } catch (const JsonError&) {
    return Trouble::Unreadable;
  } catch (const FileError&) {
    return FreeSpaceMB() < kLeastSpace ? Trouble::DiskFull : Trouble::Disk;
  } catch (const TimeoutError&) {
    return Trouble::TimedOut;
  } catch (const TimeSyncException&) {
    return Trouble::NoCommonClock;
  } catch (const Cancelled&) {
    return Trouble::Cancelled;
  } catch (...) {
    return Trouble::Unknown;
  }
}

std::string WhyNoSeason(std::exception_ptr error) {
  const Trouble trouble = TroubleOf(error);
  const std::string ours = I18N::Text(WordsFor(trouble).on_tab);
  return trouble == Trouble::Refused ? DialogTool::WordsOf(error, ours) : ours;
}

std::string WhyNoMatch(std::exception_ptr error, bool with_code) {
  const Trouble trouble = TroubleOf(error);
  const std::string key = WordsFor(trouble).in_search;
  std::string ours = I18N::Text(key);
  const auto code = CodeOf(error);
  if (code && with_code && key == "vs_network_error")
    ours += "\n" + I18N::TextWithArgs("vs_error_code", {std::to_string(*code)});
  return trouble == Trouble::Refused ? DialogTool::WordsOf(error, ours) : ours;
}

}  // namespace game
