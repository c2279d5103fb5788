#pragma once
// News between screens that do not know each other. A subscription ends with its owner:
//
//   NotificationCenter::NeedMoreDiamonds.Subscribe(this, [this] { JumpToShopDiamondArea(); });
//   NotificationCenter::NeedMoreDiamonds();

#include <map>
#include <optional>

#include "foundation/singleton.h"
#include "platform/run/value.h"

namespace game {

struct EmoticonInfoModel;

struct NotificationCenter {
  static inline Signal<> StopBGMIfNeeded, PlayBGMIfNeeded;  // around an advertisement with sound
  static inline Signal<> FilterOrSearchStatusChanged;       // of the song list
  static inline Signal<int> RoleAdded;                      // the role's type
  static inline Signal<> NeedMoreDiamonds;
  static inline Signal<EmoticonInfoModel, std::string> ShowEmojiMulti;  // the sender's player id
};

enum class BusEventCode {
  JumpToDiamondStore = 1,
  JumpToMain = 101,
  JumpToShop,
  JumpToBattle,
  JumpToChallenge,
  JumpToRole,
};

struct JumpToRoleEventArgs {
  enum class Dialog { None, RoleChallenge, GamePad };
  std::string BFRid;
  std::optional<Dialog> OpenDialogType;
  std::string BundleTID;  // of a gamepad skin; may be empty
};

// A jump within the main room, from a dialog, a reward or a link.
struct BusEvent {
  BusEventCode Code;
  std::optional<JumpToRoleEventArgs> Role;
  std::optional<int64_t> RefreshTime;                           // of the battle page, ms
  std::map<std::string, std::string> QueryParams, ExtraParams;  // of the link, and of whoever followed it
};

// Subscribers of an old run hear nothing of the new one.
class Eventbus : public Singleton<Eventbus> {
 public:
  Signal<BusEvent> EventSubject;
  void SendEvent(const BusEvent& event) const { EventSubject(event); }
};

}  // namespace game
