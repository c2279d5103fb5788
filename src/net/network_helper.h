#pragma once
// Requests to the game's server.
//
//   const auto reply = co_await NetworkHelper::SimpleGetRequestAsync<UserWealthModel>("/korvandel/user/wealth");
//   if (reply.Data) Show(reply.Data->Diamond);
//
// A transfer that fails throws HttpError, a stopped one Cancelled, an unusable reply JsonError or NoResponseException.
// What the server refuses is no error here: see Response::OrThrow. Replies are parsed on a worker thread. Every reply
// may also say that the log-in, the season or the clock is no longer right.

#include "net/response.h"
#include "net/url_helper.h"
#include "platform/net/http.h"

namespace game {

struct NetworkHelper {
  // Requests that are ready to be sent, with the common parameters and the session's cookie.
  static HttpRequest GetRequest(const std::string& path, const Params& query = {});
  static HttpRequest POSTRequest(const std::string& path, const Params& query, const Json& body);
  static HttpRequest CreateEngineGetRequest(const std::string& url);             // any address, as it is
  static Task<HttpResult> Send(HttpRequest request, std::stop_token stop = {});  // keeps the cookie of the reply

  template <class T>
  static Task<Response<T>> SendForResponse(HttpRequest request, std::stop_token stop = {}) {
    HttpResult reply = co_await Send(std::move(request), std::move(stop));
    Response<T> response =
        co_await OnWorker([text = std::move(reply.body)] { return DeserializeResponseData<T>(text); });
    ProcessResponseForServerError(response);
    co_return response;
  }
  template <class T>
  static Task<Response<T>> SimpleGetRequestAsync(std::string path, Params query = {}, std::stop_token stop = {}) {
    return SendForResponse<T>(GetRequest(path, query), std::move(stop));
  }
  template <class T>
  static Task<Response<T>> SimplePostRequestAsync(std::string path, Params query, Json body,
                                                  std::stop_token stop = {}) {
    return SendForResponse<T>(POSTRequest(path, query, body), std::move(stop));
  }
  // The data itself. A refusal throws ServerException, a reply without data NoResponseException.
  template <class T>
  static Task<T> TrySimpleGetRequestAsync(std::string path, Params query = {}, std::stop_token stop = {}) {
    co_return (co_await SimpleGetRequestAsync<T>(path, query, stop)).OrThrow();
  }
  template <class T>
  static Task<T> TrySimplePostRequestAsync(std::string path, Params query, Json body, std::stop_token stop = {}) {
    co_return (co_await SimplePostRequestAsync<T>(path, query, body, stop)).OrThrow();
  }
  // For requests that are answered by a result code only. Returns when it is a success, throws ServerException else.
  static Task<> SimplePostGetResultRequestAsync(std::string path, Params query, Json body, std::stop_token stop = {});

  // The whole reply is the record; none when it doesn't read as one.
  template <class T>
  static Task<std::optional<T>> SimpleGetRequestToJsonAsync(HttpRequest request, std::stop_token stop = {}) {
    HttpResult reply = co_await Send(std::move(request), std::move(stop));
    co_return co_await OnWorker([text = std::move(reply.body)]() -> std::optional<T> {
      try {
        return ParseJson<T>(text);
      } catch (const JsonError&) {
        return std::nullopt;
      }
    });
  }
  template <class T>
  static Task<std::optional<T>> SimpleGetRequestToJsonAsync(std::string path, Params query, std::stop_token stop = {}) {
    return SimpleGetRequestToJsonAsync<T>(GetRequest(path, query), std::move(stop));
  }

  // The data of a successful reply, else none; these never throw.
  template <class T>
  static std::optional<T> DataInResponse(const std::string& text) {
    return React(Unwrapped<T>(text));
  }
  template <class T>
  static Task<std::optional<T>> DataInResponseAsync(std::string text) {
    co_return React(co_await OnWorker([text = std::move(text)] { return Unwrapped<T>(text); }));
  }

  static void ProcessResponseForServerError(const ResponseHead& response);
  static std::string GetNewClientID();  // for a request that must count once, however often it is sent

 private:
  template <class T>
  static Response<T> Unwrapped(const std::string& text) {
    try {
      return DeserializeResponseData<T>(text);
    } catch (const std::exception&) {
      return {};
    }
  }
  template <class T>
  static std::optional<T> React(Response<T> response) {
    ProcessResponseForServerError(response);
    return response.Status == 1 ? std::move(response.Data) : std::nullopt;
  }
};

}  // namespace game
