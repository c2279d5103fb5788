#include "shell/result_reports.h"

#include <algorithm>
#include <map>
#include <set>

#include "models/report.h"
#include "net/network_helper.h"
#include "net/udid_manager.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "shell/boot.h"
#include "shell/purse.h"
#include "shell/season.h"
#include "shell/user_info_manager.h"

namespace game {
namespace {

constexpr int kSends = 4;
constexpr const char* kSuffix = ".json";
std::set<std::string> on_the_way;               // paths
std::map<std::string, std::string> not_stored;  // by path: there was no room for them

void Store(const std::string& path, const std::string& kept) {
  not_stored[path] = kept;
  Guarded([&] {
    WriteFile(path, kept);
    not_stored.erase(path);
  });
}

const BootStep kSendWaiting(BootPhase::Player, [] {
  ResultReports::SendWaiting();
  return Task<>();
});

std::string Directory() { return PersistentDirectory() + "/results"; }

bool JudgesThePlay(const ResponseHead& reply) {
  using enum ResponseErrorCode;
  static constexpr ResponseErrorCode kOfOtherThings[] = {
      USER_NOT_EXIST,           TIME_ERROR,  LOGIN_INVALID, REQUIRE_LOGIN, OPERATING_TOO_FREQUENTLY,
      OCCUPIED_BY_OTHER_DEVICE, OLD_VERSION, AUID_INVALID,  IN_COOLDOWN,   SEASON_INVALID};
  if (reply.Status == 1) return true;
  return reply.ErrorCode && !std::ranges::count(kOfOtherThings, static_cast<ResponseErrorCode>(*reply.ErrorCode));
}

HttpRequest RequestFor(const Json& report) {
  const std::string mark = ReportMark(report["score"].Int(), UDIDManager::UDID(), UDIDManager::AUID(),
                                      report["client_id"].String(), report["sid"].String());
  return NetworkHelper::POSTRequest("/korvandel/result/report", {{"rjm", mark}}, report);
}

Task<std::optional<std::string>> Deliver(std::string path, std::string account, Json report,
                                         std::function<bool()> again) {
  on_the_way.insert(path);
  const Scope arrived([=] { on_the_way.erase(path); });
  for (int sends = 0; sends < kSends && UDIDManager::AUID() == account; ++sends) {
    if (sends > 0 && !again()) break;
    try {
      const HttpResult reply = co_await NetworkHelper::Send(RequestFor(report));
      if (reply.status != 200) continue;
      ResponseHead head;
      ParseResponse(reply.body, head);
      if (!JudgesThePlay(head)) {
        NetworkHelper::ProcessResponseForServerError(head);
        continue;
      }
      UserInfoManager::GamePlayCount = UserInfoManager::GamePlayCount + 1;
      not_stored.erase(path);
      Guarded([&] { DeleteFile(path); });
      if (head.Status == 1) {
        Seasons::Change([](VSSeasonModel& season) {  // it may have opened the ranked matches
          if (season.OpenCondition) ++season.OpenCondition->CurrentRound;
        });
        if (const auto result = NetworkHelper::DataInResponse<ReportResultModel>(reply.body)) {
          const Scope counting = Purse::Running();  // whatever is being fetched may not know this play
          ResultReports::Counted(*result);
        }
      }
      co_return reply.body;
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
  }
  co_return std::nullopt;
}

}  // namespace

Task<std::optional<std::string>> ResultReports::Send(Json report, std::function<bool()> again) {
  const std::string account = UDIDManager::AUID();
  const std::string play = "-" + Md5(report["client_id"].Text() + report["sid"].Text()) + kSuffix;
  std::string path = Directory() + "/" + std::to_string(UnixTimeMs()) + play;
  for (const std::string& waiting : ListFiles(Directory()))  // the player tries again
    if (waiting.ends_with(play)) path = waiting;
  const std::string kept = Json(Json::Object{{"account", account}, {"report", report}}).Text();
  Store(path, kept);  // before anything can end this run
  const auto reply = co_await Deliver(path, account, std::move(report), std::move(again));
  if (reply) SendWaiting();
  co_return reply;
}

Task<> ResultReports::SendWaiting() {
  bool counted = false;
  for (const auto& [path, kept] : std::map(not_stored)) Store(path, kept);
  for (const std::string& path : ListFiles(Directory())) {
    if (!path.ends_with(kSuffix) || on_the_way.contains(path)) continue;
    Json kept;
    try {
      kept = Json::Parse(ReadFile(path));
    } catch (const JsonError&) {
      ReportError(std::current_exception());
      DeleteFile(path);
    }
    const std::string account = kept["account"].String();
    if (account != UDIDManager::AUID()) continue;
    if (co_await Deliver(path, account, kept["report"], [] { return true; })) counted = true;
  }
  if (!counted) co_return;
  UserInfoManager::Instance().LoadFetchAsync();
  Purse::Doubt();  // nobody has read what they brought
}

}  // namespace game
