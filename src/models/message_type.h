#pragma once
// The kinds of messages on all web sockets. The numbers go over the wire.

namespace game {

enum class WSMessageType {
  CommonError = -1,  // the refusal of a request
  CloseAPPWithAlert = 99,
  SyncTime = 910, PingUpload = 920, GetClientStatus = 930, ServerPostAppHint = 939,
  RequestAppHint, AppHint,
  FriendApply = 943, FriendApplyPass = 945,
  FriendSendGameInvite = 950, FriendReceiveGameInvite, FriendSendGameInviteReply,
  PrivateMessage = 954, PrivateMessageResponse, PrivateMessageIgnore, GlobalLike = 958, GlobalLikeResponse,
  PlayerSendDuelRequest = 960, PlayerReceiveDuelRequest, PlayerSendDuelApply, PlayerReceiveDuelApply,
  PlayerReceiveDuelCancel = 965,
  PlayerGameLocationChange = 1000,
  PlayerJoin = 1010, PlayerJoinFail,
  RoomHostMatch = 1032, RoomMatchCancel = 1034, PlayerStatusChange = 1036,
  RoomHostStart = 1040, ResourceLoadUpdate, GameWillStart, GameStartFail_PlayerNotReady, GameStartFail_PlayerExit,
  PlayerResourceLoadFail = 1046,
  PlayerExit = 1050, PlayerExit_Timeout = 1060, RoomDismiss = 1070,
  PlayerNetBad = 1080, PlayerNetRecover,
  RoomRankChange = 1100, RoomDecorating = 1102, RoomDecorated, RoomDecorSaved,
  RoomRestart = 1110, CommonNotify,
  GameResultReport = 1130, GameResult, RequestGameResult,
  PlayerEnterPrepare = 1140, PlayerEnterLoading = 1150, PlayerEnterPlayRoom = 1160, PlayerEnterPlayRoomResult = 1170,
  PlayerEnterNextPrepare = 1180, PlayerRejoin = 1190,
  TransferToSimulation = 1210, GameEndInLoading = 1220, GameInvalidEnd,
  SendEmoticon = 3020, SendLike = 3022,
};

}  // namespace game
