#include "net/network_helper.h"

#include "foundation/app_state.h"
#include "foundation/i18n.h"
#include "net/cookie_helper.h"
#include "net/time_correction.h"
#include "net/udid_manager.h"
#include "platform/data/digest.h"

namespace game {
namespace {

struct SimpleResultPostResponseModel {
  std::optional<int> result;  // 0: success
  void Json(JsonFields& f) { f("result", result); }
};
constexpr int kNoSuccess = -9999;

}  // namespace

Json ParseResponse(const std::string& text, ResponseHead& head) {
  const Json whole = text.empty() ? Json() : Json::Parse(text);
  if (whole.IsNull()) throw NoResponseException();
  if (!whole.IsObject()) throw JsonError("the reply is not an object");
  JsonFields f(whole);
  f.Vital("status", head.Status);
  f("message", head.ErrorMsg);
  f.Vital("err_code", head.ErrorCode);
  f("retry_after", head.RetryAfterTimeStamp);
  if (head.ErrorCode) head.Refusal = whole;
  return whole;
}

bool ResponseHead::Refused() const {
  return ErrorCode && !(Status == 1 && *ErrorCode == static_cast<int>(ResponseErrorCode::TIME_ERROR));
}

void ResponseHead::ThrowIfRefused() const {
  if (!Refused()) return;
  if (ErrorCode == DiamondException::kCode) throw DiamondException(Refusal);
  throw ServerException(Refusal);
}

HttpRequest NetworkHelper::CreateEngineGetRequest(const std::string& url) {
  HttpRequest request{.url = url};
  CookieHelper::UpdateSetCookieInRequest(request);
  return request;
}

HttpRequest NetworkHelper::GetRequest(const std::string& path, const Params& query) {
  HttpRequest request = CreateEngineGetRequest(URLHelper::AssembleGetURLStr(path, query));
  request.timeout = 10;
  return request;
}

HttpRequest NetworkHelper::POSTRequest(const std::string& path, const Params& query, const Json& body) {
  HttpRequest request = GetRequest(path, query);
  request.method = "POST";
  request.headers.emplace_back("Content-Type", "application/json");
  if (!body.Members().empty()) request.body = body.Text();
  request.timeout = 15;
  return request;
}

Task<HttpResult> NetworkHelper::Send(HttpRequest request, std::stop_token stop) {
  const std::string asks = UDIDManager::AUID();
  HttpResult reply = co_await Fetch(std::move(request), std::move(stop));
  if (asks == UDIDManager::AUID()) CookieHelper::CheckRequestForSetCookie(reply);  // else that session has ended
  co_return reply;
}

Task<> NetworkHelper::SimplePostGetResultRequestAsync(std::string path, Params query, Json body, std::stop_token stop) {
  const auto response = co_await SimplePostRequestAsync<SimpleResultPostResponseModel>(path, query, body, stop);
  response.ThrowIfRefused();
  if (response.Status != 1 || !response.Data || response.Data->result != 0)
    throw ServerException(kNoSuccess, I18N::Text(TextKey("loading_fail_retry_later")));
}

void NetworkHelper::ProcessResponseForServerError(const ResponseHead& response) {
  switch (static_cast<ResponseErrorCode>(response.ErrorCode.value_or(-1))) {
    case ResponseErrorCode::TIME_ERROR:
      if (response.Status == 1) TimeCorrectionManager::Fetch();
      break;
    case ResponseErrorCode::LOGIN_INVALID:
    case ResponseErrorCode::AUID_INVALID: AppEvents::LoginRefused(); break;
    case ResponseErrorCode::SEASON_INVALID: AppEvents::SeasonOutdated(); break;
    default: break;
  }
}

std::string NetworkHelper::GetNewClientID() { return PlainRandomId(); }

}  // namespace game
