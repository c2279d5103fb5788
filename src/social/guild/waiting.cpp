// What waits for an answer: players who want to join the guild, guilds that want the player; and whom to ask oneself.

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/player_message_dialog.h"
#include "foundation/text_line.h"
#include "online/interruptions.h"
#include "realtime/link.h"
#include "shell/boot.h"
#include "shell/places.h"
#include "social/friends/friends.h"
#include "social/friends/ignore.h"
#include "social/guild/screens.h"
#include "social/guild/widgets.h"

namespace game {
namespace {

struct Applicant {
  PlayerInfoModel player;
  std::string Key() const { return player.PlayerID(); }
  void Json(JsonFields& f) { f("player", player); }
};
struct GuildInvitation {
  GuildInfo guild;
  PlayerInfoModel player;  // who sent it
  std::string Key() const { return guild.id + player.PlayerID(); }
  void Json(JsonFields& f) { f("guild", guild)("player", player); }
};
template <class Item>
struct Waiting {  // the replies to questions and answers alike
  std::vector<Item> items;
  void Json(JsonFields& f) { f("items", items); }
};

// Whoever has just been taken in. The guild opens below all dialogs, so what he was looking at closes.
void Enter() {
  DialogManager::DismissAllDialog();
  Guild::Instance().Show();
}

// A list whose rows are answered one by one, or all at once. Each answer brings the list that is left.
template <class Item, class Row>
class WaitingDialog : public BaseDialog {
 protected:
  WaitingDialog(const char* screen, const char* question, const char* answer, Guild::Event what, float height)
      : screen_(screen), question_(question), answer_(answer), what_(what), height_(height) {}
  virtual void Fill(Row& row, const Item& item) = 0;
  virtual Json Answering(const std::vector<Item>& items) const = 0;  // the body but for the reply

  void Created() override {
    TrackGuild(screen_, "enter");
    list.template Rows<Row>(
        height_, [this] { return items_.size(); }, [this](Row& row, int i) { Fill(row, items_[i]); });
    refuseAll.SetTask([this] { return Refuse(items_, "click_reject_all"); });
    all.SetActive(false);
    nobody.SetActive(false);  // before they have come
    Load();
  }
  Task<> Load() {
    const auto found = co_await Guild::Instance().template Ask<Waiting<Item>>(question_, Query());
    if (found) Take(found->items);
  }
  Task<> Renew() {  // by itself: whoever reads the list isn't disturbed
    try {
      const auto found = co_await Purse::Steady([path = "/korvandel/guild/" + std::string(question_), query = Query()] {
        return NetworkHelper::TrySimpleGetRequestAsync<Waiting<Item>>(path, query);
      });
      Take(found.items);
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
  }
  Params Query() const { return what_ == Guild::Application ? Params{{"guild_id", Guild::Id()}} : Params(); }
  void Take(std::vector<Item> items) {
    order_.Keep(items, &Item::Key);
    items_ = std::move(items);
    const float place = list.part()->Offset();
    list.Reload();
    list.part()->SetOffset(place);
    nobody.SetActive(items_.empty());
    all.SetActive(!items_.empty());
    Guild::Instance().Seen(what_, int(items_.size()));
  }
  Task<bool> Answer(std::vector<Item> items, FriendReply reply) {
    if (items.empty()) co_return false;
    Json body = Answering(items);
    const auto left = co_await Guild::Instance().Do(answer_, body.Set("reply", int(reply)));
    if (!left) co_return false;
    Take(platform::FromJson<Waiting<Item>>(left->data.IsObject() ? left->data : Json(Json::Object{})).items);
    co_return true;
  }
  std::vector<PlayerRow::Action> Answers(const Item& item) {
    return {{I18N::Text("friend_accept"), [=, this] { return Accept({item}, "click_accept"); }},
            {"", [=, this] { return Refuse({item}, "click_reject"); }, "DrawnCross"}};
  }
  Task<> Refuse(std::vector<Item> items, const char* event) {
    TrackGuild(screen_, event);
    co_await Answer(std::move(items), FriendReply::Reject);
  }
  virtual Task<> Accepted() = 0;
  Task<> Accept(std::vector<Item> items, const char* event) {
    TrackGuild(screen_, event);
    if (co_await Answer(std::move(items), FriendReply::Accept)) co_await Accepted();
  }

  List list = ui("list");
  Object nobody = ui("nobody"), all = ui("all");
  Button refuseAll = ui("refuseAll"), acceptAll = ui("acceptAll");
  std::vector<Item> items_;

 private:
  const char *screen_, *question_, *answer_;
  const Guild::Event what_;
  const float height_;
  ShownOrder order_;  // new ones come below the others
};

class GuildApplicantsDialog : public WaitingDialog<Applicant, PlayerRow> {
 public:
  GuildApplicantsDialog()
      : WaitingDialog("clan_candidate_list", "apply/pending", "apply/process", Guild::Application, kMemberHeight) {}

 private:
  void Created() override {
    WaitingDialog::Created();
    EndWithDuty(this);
    Guild::Instance().Detail.Now.Subscribe(this, [this](const GuildDetail& now) {  // others may answer them, too
      const bool changed = now.applicants != std::exchange(known_, now.applicants);
      if (changed && now.applicants != static_cast<int>(items_.size())) renews_ = Renew();
    });
    acceptAll.SetTask([this] { return Accept(items_, "click_accept_all"); });
  }
  void Fill(PlayerRow& row, const Applicant& one) override {
    row.Show(one.player, StateLine(one.player), Answers(one));
  }
  Json Answering(const std::vector<Applicant>& items) const override {
    Json players = Json::Array{};
    for (const Applicant& one : items) players.Add(one.player.PlayerID());
    return Json::Object{{"guild_id", Guild::Id()}, {"player_ids", players}};
  }
  Task<> Accepted() override {
    Guild::Instance().Detail.Hurry();
    return {};
  }

  int known_ = Guild::Instance().Detail.Now->applicants;
  Task<> renews_;
};

Json Targets(const std::vector<GuildInvitation>& invitations) {
  Json targets = Json::Array{};
  for (const GuildInvitation& one : invitations)
    targets.Add(Json::Object{{"guild_id", one.guild.id}, {"source_id", one.player.PlayerID()}});
  return Json::Object{{"target", targets}};
}

class GuildInvitationsDialog : public WaitingDialog<GuildInvitation, GuildRow> {
 public:
  GuildInvitationsDialog()
      : WaitingDialog("clan_offer_list", "invite/pending", "invite/process", Guild::Invitation, kGuildHeight) {}

 private:
  void Created() override {
    WaitingDialog::Created();
    EndWithDuty(this);
    acceptAll.SetActive(false);
  }
  void Fill(GuildRow& row, const GuildInvitation& one) override { row.Show(one.guild, Answers(one)); }
  Json Answering(const std::vector<GuildInvitation>& items) const override { return Targets(items); }
  Task<> Accepted() override {
    Enter();
    return {};
  }
};

// --- whom the player asks ---

class GuildGuestsDialog : public BaseDialog {  // friends, and whom he has met lately
  void Created() override {
    TrackGuild("leader_invite_list", "enter");
    list.Rows<PlayerRow>(
        kMemberHeight, [this] { return shown_.size(); }, [this](PlayerRow& row, int i) { Fill(row, shown_[i]); });
    watch_ = Friends::Instance().Watch();
    Friends::Instance().list.Now.Subscribe(this, [this](const FriendList&) { Refresh(); });
    Guild::Instance().Detail.Now.Subscribe(this, [this](const GuildDetail&) { Refresh(); });
    EndWithDuty(this);
  }
  void Refresh() {
    const FriendList& known = Friends::Instance().list.Now;
    shown_.clear();
    for (const PlayerInfoModel& player : known.friends) shown_.push_back({.player = player});
    for (const Acquaintance& met : known.recent)
      if (std::ranges::none_of(known.friends, [&](const auto& p) { return p.PlayerID() == met.player.PlayerID(); }))
        shown_.push_back(met);
    list.Reload(1 - list.Position());
    nobody.SetActive(shown_.empty() && known.Type != 0);  // not before they have come
  }
  void Fill(PlayerRow& row, const Acquaintance& one) {
    const GuildDetail& guild = Guild::Instance().Detail.Now;
    const std::string id = one.player.PlayerID();
    PlayerRow::Action action{I18N::Text("friend_invite_guild"), [=, this] { return Invite(one); }};
    if (guild.Find(id) || one.player.Guild) action = {I18N::Text("guild_has_one")};
    else if (guild.info.Full()) action = {I18N::Text("guild_full")};
    else if (asked_.contains(id) || std::ranges::count(guild.invited, id)) action = {I18N::Text("have_invited_friend")};
    row.Show(one.player, StateLine(one.player), {action});
    row.ShowState(one.player.GameState);
  }
  Task<> Invite(Acquaintance whom) {
    TrackGuild("leader_invite_list", "invite_sent");
    const Json body = Json::Object{{"guild_id", Guild::Id()},
                                   {"player_id", whom.player.PlayerID()},
                                   {"refer", int(whom.refer)},
                                   {"extra", platform::WriteJson(whom.place)}};
    if (!co_await Guild::Instance().Do("invite", body)) co_return;
    asked_.insert(whom.player.PlayerID());
    list.Refresh();
  }

  List list = ui("list");
  Object nobody = ui("nobody");
  std::vector<Acquaintance> shown_;
  std::set<std::string> asked_;
  Scope watch_;
};

// --- what comes by the home socket ---

// Others may still wait.
Task<> Refuse(Json answer) {
  co_await Guild::Instance().Do("invite/process", std::move(answer));
  co_await Guild::Instance().Load();
}

class GuildInvitationDialog : public BasePlayerMessageDialog {
 public:
  void Fill(const GuildInvitation& invitation) {
    invitation_ = invitation;
    const std::string guild = NameAsWritten(invitation.guild.name);
    who->Show(invitation.player, guild);
    SetMessage(I18N::TextWithArgs("vs_clan_message_invite", {guild}));
  }

 private:
  void Created() override {
    more.SetTask([this] { return Ignore(); });
  }
  Task<> Ignore() {
    if (!co_await AskToIgnore(invitation_.player, {IgnoreType::Guild, true})) co_return;
    OnCancel();
    DismissWithOKSE();
  }
  Json Answer(FriendReply reply) const { return Targets({invitation_}).Set("reply", int(reply)); }
  void OnCancel() override { Refuse(Answer(FriendReply::Reject)); }
  Task<> OnApply() override {
    const auto done = co_await Guild::Instance().Do("invite/process", Answer(FriendReply::Accept));
    DismissWithOKSE();
    if (done) Enter();
  }

  PlayerRow* who = Open<PlayerRow>(ui("who"));
  Button more = ui("more");
  GuildInvitation invitation_;
};

class GuildMessages : public Singleton<GuildMessages> {
 public:
  GuildMessages() {
    Home().On<Json>(WSMessageType::GuildInviteNotification, this, [](const Json& told) {
      if (!told["invitation"].IsObject()) return;
      const auto invitation = platform::FromJson<GuildInvitation>(told["invitation"]);
      if (IsIgnored(IgnoreType::Guild, invitation.player.PlayerID())) return;
      Guild::Instance().Load();  // it waits in the list, too
      if (!AtATab() || !MayInterrupt() || DialogManager::IsDialogShowing<GuildInvitationDialog>()) return;
      auto* dialog = DialogManager::GetDialog<GuildInvitationDialog>();
      dialog->Fill(invitation);
      dialog->Show();
    });
    Home().On<Json>(WSMessageType::GuildApplyApprovedNotification, this, [](const Json& told) {
      Guild::Instance().Load();  // he may be singing
      if (AtATab() && MayInterrupt()) NewsOfEntry(told.Path("player.guild.guild_name").String())->ShowWithOKSE();
    });
  }
};
const BeginsWithPlayer<GuildMessages> kListen;

}  // namespace

BaseDialog* NewsOfEntry(std::string guild) {
  const std::string named = NameAsWritten(guild), name = named.empty() ? I18N::Text("guild_yours") : named;
  return DialogTool::CreateAlertDialog(
      {.message = I18N::TextWithArgs("vs_clan_message_apply_approved", {name}), .doneAction = Enter});
}

void ShowGuildApplicants() { DialogManager::GetDialog<GuildApplicantsDialog>()->ShowWithOKSE(); }
void ShowGuildInvitations() { DialogManager::GetDialog<GuildInvitationsDialog>()->ShowWithOKSE(); }
void ShowGuildGuests() { DialogManager::GetDialog<GuildGuestsDialog>()->ShowWithOKSE(); }

}  // namespace game
