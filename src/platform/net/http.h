#pragma once
// HTTP transfers: any number side by side on one worker thread, over connections that are used again, but for a POST: it
// is sent once. Certificates are verified. "file://" addresses work too. Main thread only.
//
//   const HttpResult reply = co_await Fetch({.url = "https://..."});

#include <functional>
#include <memory>
#include <stdexcept>
#include <stop_token>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "platform/run/task.h"

namespace platform {

using HttpHeaders = std::vector<std::pair<std::string, std::string>>;

struct HttpRequest {
  std::string url;
  std::string method = "GET";  // or "POST"
  HttpHeaders headers = {};    // a redirect to another origin goes without "Cookie" and "Authorization"
  std::string body = {};
  int timeout = 0;        // for the whole transfer, in seconds; one that stands still for ten (POST: 15) fails anyway
  std::string file = {};  // takes the body; appears when it is whole, and only for a status of success
  int64_t most = 0;       // bytes of the reply; 0: 64 MB, or 2 GB into a file
};

struct HttpResult {
  enum class Error { None, Connection, Protocol, Data };  // Protocol: the server answered with a status of 400 or more
  int status = 0;                                         // 0 without an answer
  std::string url = {};                                   // that answered, after redirects
  HttpHeaders headers = {};
  std::string body = {};
  Error error = Error::None;
  std::string error_text = {};

  std::string Header(std::string_view name) const;  // in any letter case; "" when absent
};

// A running transfer, looked at once a frame. Ends with its holder.
class HttpTransfer {
 public:
  HttpTransfer() = default;
  explicit HttpTransfer(HttpRequest request);
  HttpTransfer(HttpTransfer&&) = default;
  HttpTransfer& operator=(HttpTransfer&& other) noexcept;
  ~HttpTransfer() { Abort(); }

  bool Done() const;
  float Progress() const;  // 0 to 1
  const HttpResult& Result() const;
  HttpResult Take();  // the result, without a copy
  void Abort();       // done at once, with the error text "Request aborted"; leaves no file

 private:
  std::shared_ptr<struct HttpJob> job_;
};

struct HttpError : std::runtime_error {
  explicit HttpError(HttpResult failed) : std::runtime_error(failed.error_text), result(std::move(failed)) {}
  HttpResult result;
};

// Awaits the end. Every failure and every status of 400 or more throws HttpError. Progress is told once a frame.
Task<HttpResult> Fetch(HttpRequest request, std::stop_token stop = {}, std::function<void(float)> progress = nullptr);

}  // namespace platform
