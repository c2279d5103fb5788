#include "social/friends/friends_dialog.h"

#include "foundation/app_state.h"
#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "foundation/toast.h"
#include "net/app_config_manager.h"
#include "platform/system/device.h"
#include "platform/ui/controls.h"
#include "shell/user_profile_manager.h"
#include "social/friends/asking.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kRowHeight = 152, kSide = 40, kTop = 160;
constexpr ConfigKey<int> kMostPending{"friend_pending_count_max_num", 20};

void Track(const char* label) { Tracker::Send("v2_battle_mode_friend_manage", label); }

class FriendRequests : public View {  // that wait for the player's answer
 public:
  Task<> Load() {
    const auto found =
        co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([] { return Friends::Instance().Requests(); });
    if (found) Show(*found);
  }
  int Count() const { return static_cast<int>(requests_.size()); }

 private:
  void Created() override {
    list.Rows<PlayerRow>(
        kRowHeight, [this] { return requests_.size(); }, [this](PlayerRow& row, int i) { Fill(row, requests_[i]); });
    acceptAll.SetTask([this] { return AnswerAll(FriendReply::Accept, "accept_all_friend_request"); });
    refuseAll.SetTask([this] { return AnswerAll(FriendReply::Reject, "decline_all_friend_request"); });
    Friends::Instance().Became.Subscribe(this, [this](const PlayerInfoModel& player) { Drop({player.PlayerID()}); });
    nobody.SetActive(false);  // before they have come
    all.SetActive(false);
  }
  void Show(std::vector<Acquaintance> requests) {
    requests_ = std::move(requests);
    list.Reload(1 - list.Position());
    nobody.SetActive(requests_.empty());
    all.SetActive(!requests_.empty());
  }
  void Fill(PlayerRow& row, const Acquaintance& request) {
    const std::string id = request.player.PlayerID();
    const auto answer = [=, this](FriendReply reply, const char* event) {
      return [=, this] { return Answer({id}, reply, event); };
    };
    row.Show(request.player, ReferText(request.refer),
             {{I18N::Text("friend_accept"), answer(FriendReply::Accept, "accept_friend_request")},
              {"", answer(FriendReply::Reject, "decline_friend_request"), "DrawnCross"}});
  }
  Task<> Answer(std::vector<std::string> players, FriendReply reply, const char* event) {
    Track(event);
    if (co_await Friends::Instance().Answer(players, reply)) Drop(players);
  }
  void Drop(const std::vector<std::string>& players) {
    std::erase_if(requests_, [&](const Acquaintance& request) {
      return std::ranges::find(players, request.player.PlayerID()) != players.end();
    });
    Show(std::move(requests_));
  }
  Task<> AnswerAll(FriendReply reply, const char* event) {
    std::vector<std::string> players;
    for (const Acquaintance& request : requests_) players.push_back(request.player.PlayerID());
    return Answer(std::move(players), reply, event);
  }

  List list = ui("list");
  Object nobody = ui("nobody"), all = ui("all");
  Button acceptAll = ui("acceptAll"), refuseAll = ui("refuseAll");
  std::vector<Acquaintance> requests_;
};

class FriendSearch : public View {
  void Created() override {
    list.Rows<PlayerRow>(
        kRowHeight, [this] { return found_.size(); },
        [this](PlayerRow& row, int i) {
          const auto asked = [self = Ref(this)] {
            if (self) self->list.Refresh();
          };
          row.Show(found_[i].player, StateLine(found_[i].player),
                   {AskAction(found_[i], "add_friend_click_add_searched_friend", asked)});
        });
    const std::string own = UserProfileManager::Instance().GetCurrentPlayerID().value_or("");
    id = own;
    copy.OnClick([own] {
      Track("add_friend_click_copy_id");
      SetClipboard(own);
      ToastManager::Show(I18N::Text("vs_copied"));
    });
    words.OnChange([this](const std::string& typed) { clear.SetActive(!typed.empty()); });
    clear.OnClick([this] {
      words.SetValue("");
      words.Focus();
      Show({});
      nobody.SetActive(false);
    });
    search.SetTask([this] { return Search(); });
    Friends::Instance().list.Now.Subscribe(this, [this](const FriendList&) { list.Refresh(); });
    clear.SetActive(false);
    nobody.SetActive(false);
  }
  void Show(std::vector<Acquaintance> found) {
    found_ = std::move(found);
    list.Reload();
    nobody.SetActive(found_.empty());
  }
  Task<> Search() {
    const std::string typed = words.Get();
    if (typed.empty()) co_return;
    Track("add_friend_searched_id");
    const auto found = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(
        [typed] { return Friends::Instance().Search(typed); });
    if (found) Show(*found);
  }

  TextInput words = ui("words");
  Button search = ui("search"), clear = ui("clear"), copy = ui("copy");
  Text id = ui("id");
  List list = ui("list");
  Object nobody = ui("nobody");
  std::vector<Acquaintance> found_;
};

void TrackFirstList(const std::string& refer) {
  std::map<std::string, int> states;
  for (const PlayerInfoModel& player : Friends::Instance().list.Now->friends)
    ++states[std::to_string(static_cast<int>(player.GameState))];
  Tracker::Send("friend", "first_show_list", {{"refer", refer}, {"friend_stats", platform::WriteJson(states)}});
}

class FriendsDialog : public BaseDialog {
 public:
  Task<> OpenFor(std::string inviting) {
    if (IsShowing()) co_return;
    ShowWithOKSE();
    HintTagHelper::CurrentModel.PendingFriendTs = AppState::ServerTime();
    RedDots::Instance().Set("versus/friends", 0);
    watch_ = Friends::Instance().list.Watch();  // on all tabs: it tells how many ask
    if (!inviting.empty()) rows->InviteFrom(inviting);
    tabs.SetActive(inviting.empty());
    if (!inviting.empty()) pages.SetEdges(kSide, 0, kSide, kTop);
    if (co_await Friends::Instance().list.Refresh()) TrackFirstList(inviting.empty() ? "tab_battle" : inviting);
  }

 private:
  void Created() override {
    Friends& friends = Friends::Instance();
    friends.invited.clear();
    friends.list.Refused.Subscribe(this, [this] { Dismiss(); });
    friends.list.Now.Subscribe(this, [this](const FriendList& now) { ShowPending(now.pending); });
    for (RedDotComponent* dot : tabs.AllBelow<RedDotComponent>()) dot->Threshold = kMostPending();
    PairTabs(tabs, pages, [this](int tab) {
      if (tab == 2) Track("show_add_friend");
      if (tab != 1) return;
      Track("show_friend_request");
      requests->Load();
    });
  }
  void ShowPending(int count) {
    RedDots::Instance().Set("friends/requests", count);
    const bool changed = count != std::exchange(pending_, count);  // also by an answer elsewhere
    if (changed && count != requests->Count() && requests->object.ActiveInTree()) requests->Load();
  }

  Object tabs = ui("tabs"), pages = ui("pages");
  FriendRows* rows = Open<FriendRows>(ui("friends"));
  FriendRequests* requests = Open<FriendRequests>(ui("requests"));
  FriendSearch* search = Open<FriendSearch>(ui("search"));
  int pending_ = 0;
  Scope watch_;
};

}  // namespace

void ShowFriends() { ShowFriendsToInvite(""); }
void ShowFriendsToInvite(std::string screen) { DialogManager::GetDialog<FriendsDialog>()->OpenFor(std::move(screen)); }

}  // namespace game
