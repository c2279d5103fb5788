#pragma once
// How a real-time server refuses a request.

#include <optional>
#include <string>

#include "platform/data/json.h"

namespace game {

enum class WSErrorCode {
  Unknown = 0,
  RoomDissolved = 1,
  NotInThisRoom = 2,
  GameNotExist = 3,
  InBattle = 4,
  PlayerNotReady = 11,
  PlayerExited = 12,
  InviteNotSupport = 17,
  MatchSuspensionPenalty = 18,
};
enum class WSErrorAction { None, DisconnectAndReturnTab, ReturnToPrepare };

struct ExtraInfo {
  int64_t MaturityTime = 0;  // ms, by the server's clock
  void Json(platform::JsonFields& f) { f("ts", MaturityTime); }
};

struct WSCommonErrorModel {
  WSErrorCode ErrCode = WSErrorCode::Unknown;
  int RequestType = 0;  // the message that was refused
  WSErrorAction Action = WSErrorAction::None;
  bool CanRetry = false;
  std::optional<ExtraInfo> Extra;
  std::string Reason, Msg;
  void Json(platform::JsonFields& f) {
    f("err_code", ErrCode)("request_type", RequestType)("action", Action)("can_retry", CanRetry);
    f("extra", Extra)("reason", Reason)("msg", Msg);
  }
};

struct WSArenaErrorModel {
  int Code = 0;
  std::string Text;
  void Json(platform::JsonFields& f) { f("code", Code)("text", Text); }
};

}  // namespace game
