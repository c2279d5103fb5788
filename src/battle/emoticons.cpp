// Emoticons in battles show above the head of whose they are. Recorded players say again what they said.

#include "battle/battle_room.h"
#include "foundation/notifications.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

class Emoticons : public Mechanic {
 public:
  explicit Emoticons(BattleRoom& room) : battle_(room.battle), next_(room.match->fighters.size()) {
    NotificationCenter::ShowEmojiMulti.Subscribe(this, [this](auto& emoticon, auto& by) { Show(emoticon, by); });
  }

  void Frame(double now) override {
    now_ = now;
    for (size_t i = 0; i < next_.size(); ++i) {
      const Fighter& fighter = battle_.match.fighters[i];
      if (!fighter.record || next_[i] >= fighter.record->emoticon_send_actions.size()) continue;
      const HitRecord::Said& said = fighter.record->emoticon_send_actions[next_[i]];
      if (double(said.ts) >= now) continue;
      ++next_[i];
      const auto emoticon = fighter.record->emoticon_info.find(said.eid);
      if (emoticon != fighter.record->emoticon_info.end() && !battle_.alone && !battle_.muted)
        NotificationCenter::ShowEmojiMulti(emoticon->second, fighter.id);
    }
  }

 private:
  void Show(const EmoticonInfoModel& emoticon, const std::string& by) {
    Fighter* fighter = battle_.match.Find(by);
    if (!fighter) return TellOfStranger(by);
    const bool own = fighter == &battle_.match.Self();
    if (own && now_ > 0) battle_.said.emplace_back(int64_t(now_), emoticon);
    if (fighter->actor) fighter->actor->body->Say(emoticon);
  }

  void TellOfStranger(const std::string& id) const {
    Json known = Json::Array{};
    for (const Fighter& fighter : battle_.match.fighters) known.Add(fighter.id);
    Tracker::Send("emoticon", "receive_unknown_origin", {{"container_keys", known}, {"required_id", id}});
  }

  Battle& battle_;
  std::vector<size_t> next_;  // of what each fighter said
  double now_ = 0;
};
const MechanicKind kEmoticons{"emoticons", [](const Match&) { return true; },
                              [](BattleRoom& room) { return std::make_unique<Emoticons>(room); }};

}  // namespace
}  // namespace game
