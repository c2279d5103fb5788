#pragma once
// The emoticons that the player owns: pinned ones first, then the ordinary ones, then the hidden ones, each group by
// when they were used last. What he files is sent when he leaves the place where he did it.
//
//   Emoticons::Instance().Send(emoticon);                                   // to the room that he is in
//   NotificationCenter::ShowEmojiMulti.Subscribe(this, [this](const EmoticonInfoModel& emoticon, const std::string& player) {...});
//
// The signal tells of every emoticon of the room, the player's own and the others'.

#include "foundation/notifications.h"
#include "foundation/singleton.h"
#include "models/emoticon.h"
#include "models/shop.h"

namespace game {

class Link;
struct Message;

class Emoticons : public Singleton<Emoticons> {
 public:
  using State = EmoticonInfoModel::EmoticonState;
  static constexpr int kMostPinned = 5;

  std::vector<EmoticonInfoModel> All;  // in their order
  Signal<> Changed;
  std::vector<EmoticonInfoModel> Usable() const;  // without the hidden ones
  const EmoticonInfoModel* Find(const std::string& id) const;
  int Pinned() const;

  Task<> Fetch();  // joins a running one; what was filed is sent first. Never fails: then the old ones stay
  Task<> Sync();   // sends what was filed, if anything was
  void File(const std::string& id, State state);
  void Gain(EmoticonInfoModel emoticon);  // a new one comes third among the ordinary ones
  void Used(const std::string& id);       // it goes to the front of its group, but not under the player's finger

  void Send(const EmoticonInfoModel& emoticon);
  Task<> Like(std::string player, std::vector<std::string> also = {});  // the second: whoever is told, too
  Value<bool> muted = false;                                            // the others', over a song

  Emoticons();

 private:
  Task<> Load();
  void Order(std::vector<EmoticonInfoModel> all);
  void Arrive();
  void Hear(const Message& message);

  Task<> loading_;
  bool known_ = false;                   // the server's list has come
  bool changed_ = false;                 // the server doesn't know yet
  std::map<std::string, int64_t> used_;  // since the last order: when, ms
  Scope moves_, pauses_, ends_, hears_;
  Ref<Link> heard_;
};

// The emoticon shop: single ones, and bundles. It throws.
Task<EmoticonShopModel> FetchEmoticonShop();

}  // namespace game
