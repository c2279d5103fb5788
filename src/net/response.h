#pragma once
// What every reply of the game's server is wrapped in.

#include <optional>
#include <string>

#include "foundation/exceptions.h"
#include "platform/data/json.h"

namespace game {

enum class ResponseErrorCode {
  STAGE_NOT_UNLOCKED = 1,
  USER_NOT_EXIST = 3,
  ITEM_NOT_EXIST = 6,
  TIME_ERROR = 8,
  LOGIN_INVALID = 15,
  DIAMOND_NOT_ENOUGH = 19,
  REQUIRE_LOGIN = 22,
  REWARD_STATUS_INVALID = 29,
  OPERATING_TOO_FREQUENTLY = 37,
  OLD_VERSION = 38,
  OCCUPIED_BY_OTHER_DEVICE = 40,
  AUID_INVALID = 41,
  ROOM_HAS_DISMISS = 42,
  ROOM_HAS_FULL = 43,
  ROOM_IN_BATTLE = 44,
  ACCEL_NOT_ENOUGH_BOOSTER = 49,
  INVALID_DATA = 50,
  ACCEL_HAS_ACTIVATED = 51,
  IN_COOLDOWN = 61,
  SEASON_INVALID = 999,
};

struct ResponseHead {
  int Status = 0;  // 1: success
  std::string ErrorMsg;
  std::optional<int> ErrorCode;
  std::optional<int64_t> RetryAfterTimeStamp;  // ms
  platform::Json Refusal;                      // the whole reply, when it has a code

  bool Refused() const;         // by any code, 0 too; but a success may add that our clock is wrong
  void ThrowIfRefused() const;  // a ServerException, or a DiamondException
};

template <class T>
struct Response : ResponseHead {
  std::optional<T> Data;

  T OrThrow() {  // a NoResponseException for a reply without data
    ThrowIfRefused();
    if (!Data) throw NoResponseException();
    return std::move(*Data);
  }
};

// Throws JsonError for what is no JSON, NoResponseException for an empty reply.
platform::Json ParseResponse(const std::string& text, ResponseHead& head);

template <class T>
Response<T> DeserializeResponseData(const std::string& text) {
  Response<T> response;
  const platform::Json whole = ParseResponse(text, response);
  if (const platform::Json& data = whole["data"]; !data.IsNull()) ReadJson(data, response.Data.emplace());
  return response;
}

}  // namespace game
