#include "social/emoticons/emoticons.h"

#include <algorithm>

#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "net/app_manager.h"
#include "net/cacheable_download.h"
#include "net/exception_helper.h"
#include "net/udid_manager.h"
#include "realtime/link.h"
#include "shell/boot.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/user_profile_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr auto kList = "/korvandel/emoticon/list", kSync = "/korvandel/emoticon/sync",
               kShop = "/korvandel/shop/goods/emoticon";
constexpr int kPatience = 60;  // s, for a sync

struct Listed {
  std::vector<EmoticonInfoModel> items;
  void Json(JsonFields& f) { f("items", items); }
};

const RewardKind kOwned(
    RewardType::Emoticon,
    [](const RewardModel& reward) { return ItemLook{.name = I18N::Text("emoticon"), .cover = reward.Emoticon->Cover}; },
    [](const RewardModel& reward) {
      Emoticons::Instance().Gain(*reward.Emoticon);
      HintTagHelper::CurrentModel.newEids.Add(reward.Emoticon->EID);
    });
const BeginsWithPlayer<Emoticons> kListen;
const Scope kAnew = Purse::Doubt.On(0, [] { Emoticons::Instance().Fetch(); });

}  // namespace

Emoticons::Emoticons() {
  moves_ = AppManager::LocationChanged.On(30, [this] { Arrive(); });
  pauses_ = AppEvents::Pause.On(30, [this] { Sync(); });
  ends_ = AppEvents::Quit.On(5, [this] { Sync(); });
  Arrive();
  Fetch();
}

// --- the list ---

std::vector<EmoticonInfoModel> Emoticons::Usable() const {
  std::vector<EmoticonInfoModel> usable;
  std::ranges::copy_if(All, std::back_inserter(usable), [](const auto& one) { return one.State != State::Hidden; });
  return usable;
}

const EmoticonInfoModel* Emoticons::Find(const std::string& id) const {
  const auto found = std::ranges::find(All, id, &EmoticonInfoModel::EID);
  return found == All.end() ? nullptr : &*found;
}

int Emoticons::Pinned() const {
  return static_cast<int>(std::ranges::count(All, State::Pinned, &EmoticonInfoModel::State));
}

// Of two with one id, the first in order stays.
void Emoticons::Order(std::vector<EmoticonInfoModel> all) {
  for (EmoticonInfoModel& one : all)
    if (const auto used = used_.find(one.EID); used != used_.end()) one.UsedTs = used->second;
  used_.clear();
  std::ranges::stable_sort(all, {}, [](const EmoticonInfoModel& one) {
    return std::tuple(one.State == State::Hidden, one.State != State::Pinned, -one.UsedTs);
  });
  std::vector<EmoticonInfoModel> ordered;
  for (EmoticonInfoModel& one : all)
    if (std::ranges::find(ordered, one.EID, &EmoticonInfoModel::EID) == ordered.end())
      ordered.push_back(std::move(one));
  All = std::move(ordered);
  Changed();
}

void Emoticons::Used(const std::string& id) {
  if (!Find(id)) return;
  used_[id] = AppState::ServerTime();
  changed_ = true;
}

void Emoticons::File(const std::string& id, State state) {
  const EmoticonInfoModel* known = Find(id);
  if (!known) return;
  EmoticonInfoModel filed = *known;
  if (filed.State == State::Hidden && state == State::Default) return Gain(std::move(filed));
  std::vector<EmoticonInfoModel> all = All;
  auto& one = *std::ranges::find(all, id, &EmoticonInfoModel::EID);
  one.State = state;
  one.UsedTs = AppState::ServerTime();
  changed_ = true;
  Order(std::move(all));
}

// What the player uses most stays in front of it.
void Emoticons::Gain(EmoticonInfoModel gained) {
  std::vector<EmoticonInfoModel> all = All;
  std::erase_if(all, [&](const EmoticonInfoModel& one) { return one.EID == gained.EID; });
  gained.State = State::Default;
  gained.UsedTs = AppState::ServerTime();
  int before = 0;
  for (EmoticonInfoModel& one : all)
    if (one.State == State::Default && before++ < 2) gained.UsedTs = one.UsedTs++;
  all.insert(all.begin(), std::move(gained));
  changed_ = true;
  Order(std::move(all));
}

// --- with the server ---

Task<> Emoticons::Fetch() {
  if (loading_.Ended()) loading_ = Load();
  return loading_;
}

Task<> Emoticons::Load() {
  co_await Sync();
  std::exception_ptr failure;
  try {
    const auto listed = co_await Purse::Steady(
        [] { return CacheableDownload::GetData<Listed>(NetworkHelper::GetRequest(kList), "qvwc_emoticon"); });
    if (!listed) throw NoResponseException();
    if (!known_) {
      const std::vector<EmoticonInfoModel> gained = std::exchange(All, {});  // meanwhile
      known_ = true;
      Order(listed->items);
      for (const EmoticonInfoModel& one : gained)
        if (!Find(one.EID)) Gain(one);
    } else if (!changed_) {
      Order(listed->items);
    }
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  if (!failure) co_return;
  Tracker::Send("fetch_emoticon_list", "failed", {{"exception", ExceptionHelper::ToTruncatedLogString(failure)}});
  ExceptionHelper::Handle(failure);
}

Task<> Emoticons::Sync() {
  if (!known_ || !std::exchange(changed_, false)) co_return;  // it sends the whole list
  Order(All);
  const Json body = Json::Object{{"client_id", NetworkHelper::GetNewClientID()}, {"items", platform::WriteJson(All)}};
  HttpRequest request = NetworkHelper::POSTRequest(kSync, {}, body);
  request.timeout = kPatience;
  try {
    (co_await NetworkHelper::SendForResponse<Json>(std::move(request))).ThrowIfRefused();
  } catch (const std::exception&) {
    changed_ = true;  // the next occasion sends it
  }
}

Task<EmoticonShopModel> FetchEmoticonShop() {
  auto shop =
      co_await CacheableDownload::GetData<EmoticonShopModel>(NetworkHelper::GetRequest(kShop), "qvwc_emoticon_shop");
  if (!shop) throw NoResponseException();
  co_return std::move(*shop);
}

// --- with other players ---

// Each move may lead into another room, and a song is no time for anything else.
void Emoticons::Arrive() {
  if (!Sings()) Sync();
  const Ref<Link> room = GameRoom::Now.link;
  if (heard_ == room) return;
  heard_ = room;
  hears_ = room ? room->Received.Subscribe([this](const Message& message) { Hear(message); }) : Scope();
}

void Emoticons::Hear(const Message& message) {
  const bool own =
      message.auid == UDIDManager::AUID() || message.player_id == UserProfileManager::Instance().GetCurrentPlayerID();
  if (message.type != WSMessageType::SendEmoticon || own) return;
  if (muted && AppState::Game == GameLocation::PlayRoom) return;
  const auto emoticon =
      platform::FromJson<std::optional<EmoticonInfoModel>>(message.payload["event_detail"]["emoticon"]);
  if (emoticon) NotificationCenter::ShowEmojiMulti(*emoticon, message.player_id);
}

void Emoticons::Send(const EmoticonInfoModel& emoticon) {
  const GameRoom& room = GameRoom::Now;
  Tracker::Send("emoticon", "send", {{"refer", room.refer}, {"eid", emoticon.EID}, {"room_id", room.token}});
  Used(emoticon.EID);
  if (!room.link) return;
  room.link->Send(WSMessageType::SendEmoticon, Json::Object{{"emoticon", platform::WriteJson(emoticon)},
                                                            {"battle_id", room.battle},
                                                            {"play_mode", platform::WriteJson(AppState::App.Get())},
                                                            {"location", platform::WriteJson(AppState::Game.Get())}});
}

// There is one for each match, so a line that is away must not lose it.
Task<> Emoticons::Like(std::string player, std::vector<std::string> also) {
  if (player.empty()) co_return;
  Json payload = Json::Object{{"target_id", player}, {"token", GameRoom::Now.token}};
  if (!also.empty()) payload.Set("sub_ids", platform::WriteJson(also));
  const Ref<Link> home = &Home();
  co_await Until([home] { return !home || home->State == LinkState::Available; });
  if (home) home->Send(WSMessageType::GlobalLike, std::move(payload));
}

}  // namespace game
