#pragma once
// What goes wrong, as types that a handler can tell apart. They carry data only.
// A failed transfer is an HttpError, a wait that was too long a TimeoutError, a cancelled one Cancelled.

#include <optional>
#include <stdexcept>
#include <string>

#include "models/ws_error.h"
#include "platform/data/json.h"

namespace game {

// The server answered with an error code.
struct ServerException : std::runtime_error {
  ServerException(std::optional<int> code, std::string message, std::optional<int64_t> retry_after = {})
      : runtime_error("the server refused the request"),
        ErrorCode(code),
        ErrorMsg(std::move(message)),
        RetryAfterTimeStamp(retry_after) {}
  explicit ServerException(const platform::Json& envelope)  // the whole reply
      : ServerException(Number<int>(envelope["err_code"]), envelope["message"].String(),
                        Number<int64_t>(envelope["retry_after"])) {
    Response = envelope;
  }

  std::optional<int> ErrorCode;
  std::string ErrorMsg;                        // for the player, may hold placeholders that the response fills
  std::optional<int64_t> RetryAfterTimeStamp;  // ms
  platform::Json Response;

 private:
  template <class T>
  static std::optional<T> Number(const platform::Json& value) {
    return value.IsNull() ? std::nullopt : std::optional<T>(static_cast<T>(value.Int()));
  }
};

// Too few diamonds.
struct DiamondException : ServerException {
  static constexpr int kCode = 19;
  using ServerException::ServerException;
  explicit DiamondException(std::string message) : ServerException(kCode, std::move(message)) {}
};

struct NoResponseException : std::runtime_error {
  explicit NoResponseException(const std::string& message = "no usable reply") : runtime_error(message) {}
};
struct PlayerPrefsSaveException : std::runtime_error {
  using runtime_error::runtime_error;
};
struct UnexpectedException : std::runtime_error {  // a state that should not occur
  using runtime_error::runtime_error;
};
struct DiskSpaceNotEnoughException : std::runtime_error {
  DiskSpaceNotEnoughException() : runtime_error("not enough free storage") {}
};

// A real-time server refused a request.
struct WSCommonErrorException : std::runtime_error {
  explicit WSCommonErrorException(std::optional<WSCommonErrorModel> error)
      : runtime_error("the room refused the request"), Error(std::move(error)) {}
  std::optional<WSCommonErrorModel> Error;
};

// The match has ended on the server; the token names it.
struct STokenException : std::runtime_error {
  explicit STokenException(std::string token) : runtime_error("the match has ended"), SToken(std::move(token)) {}
  std::string SToken;
};

// The clocks of this device and of a game room could not be aligned.
struct TimeSyncException : std::runtime_error {
  explicit TimeSyncException(std::string event = "") : runtime_error("no common clock"), EventName(std::move(event)) {}
  std::string EventName;
};

}  // namespace game
