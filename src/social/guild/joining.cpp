// The ways into a guild: found one, look for one, follow an invitation.

#include <set>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "platform/ui/controls.h"
#include "social/guild/screens.h"
#include "social/guild/widgets.h"

namespace game {
namespace {

constexpr const char* kScreen = "join_clan";

struct Candidate {
  enum Relation : int { Stranger, Applied, Member };
  GuildInfo info;
  Relation relation{};
  void Json(JsonFields& f) { f("info", info)("relation", relation); }
};
struct Candidates {
  std::vector<Candidate> guilds;
  void Json(JsonFields& f) { f("guilds", guilds); }
};

Ranks OwnRank() {
  const auto& season = AppState::Season;
  const bool ranked = season && season->Record && season->Record->RankInfo;
  return ranked ? season->Record->RankInfo->GetRank() : Ranks::Bronze;
}
bool MayJoin(const Candidate& guild) { return !guild.info.rule || OwnRank() >= guild.info.rule->least; }

class GuildSearchDialog : public BaseDialog {
  void Created() override {
    TrackGuild("home", "clan_click_join");  // its list is the first thing to see
    TrackGuild(kScreen, "enter");
    list.Rows<GuildRow>(
        kGuildHeight, [this] { return shown_.size(); }, [this](GuildRow& row, int i) { Fill(row, shown_[i]); });
    foundButton.OnClick([] {
      TrackGuild("home", "clan_click_create");
      FoundGuild();
    });
    invitationsButton.OnClick([] {
      TrackGuild("home", "clan_click_invitation");
      ShowGuildInvitations();
    });
    search.SetTask([this] { return Search(); });
    refreshButton.SetTask([this] { return Recommend(); });
    mine.SetActive(Guild::HasRules());
    mine.OnChange([this](bool) { Refresh(); });
    AppState::Guild.Subscribe(this, [this](const auto& mine) {
      if (mine && asked_.contains(mine->GuildID)) NewsOfEntry(mine->GuildName)->Show();
    });
    EndWithDuty(this);
    nobody.SetActive(false);  // before they have come
    Recommend();
  }

  Task<> Recommend() {
    const auto found = co_await Guild::Instance().Ask<Candidates>("recommend");
    if (!found) co_return;
    recommended_ = found->guilds;
    Take(recommended_);
  }
  Task<> Search() {
    const std::string typed = words.Get();
    if (typed.find_first_not_of(' ') == std::string::npos) {
      if (recommended_.empty()) co_return co_await Recommend();
      co_return Take(recommended_);
    }
    TrackGuild(kScreen, "seached");
    const auto found = co_await Guild::Instance().Ask<Candidates>("search", {{"query", typed}});
    if (!found) co_return;
    Take(found->guilds);
    refreshButton.SetActive(false);
  }
  void Take(std::vector<Candidate> guilds) {
    found_ = std::move(guilds);
    refreshButton.SetActive(true);
    Refresh();
  }
  void Refresh() {
    shown_ = found_;
    if (mine.Active() && mine.IsOn()) std::erase_if(shown_, std::not_fn(MayJoin));
    list.Reload();
    nobody.SetActive(shown_.empty());
  }

  void Fill(GuildRow& row, const Candidate& guild) {
    const bool free = guild.info.rule && guild.info.rule->permission == GuildRule::Free;
    PlayerRow::Action action{I18N::Text(free ? "guild_join" : "guild_apply"), [=, this] { return Apply(guild, free); }};
    if (guild.relation == Candidate::Applied || applied_.contains(guild.info.id))
      action = {I18N::Text("guild_applied")};
    else if (guild.info.Full()) action = {I18N::Text("guild_full")};
    else if (!MayJoin(guild)) action = {I18N::Text("guild_rank_too_low")};
    row.Show(guild.info, {action});
  }
  Task<> Apply(Candidate guild, bool free) {
    TrackGuild(kScreen, free ? "click_join" : "click_apply");
    asked_.insert(guild.info.id);
    if (!co_await Guild::Instance().Do("apply", Json::Object{{"guild_id", guild.info.id}})) co_return;
    if (free) {
      asked_.clear();  // it shows that itself
      Guild::Instance().Join(GuildPlayerIntroModel{guild.info.id, guild.info.name, GuildDuty::None});
      DialogManager::DismissAllDialog();  // the guild opens below them
      co_return ShowGuildHome();
    }
    ToastManager::Show(I18N::Text("have_applied_friend"));
    applied_.insert(guild.info.id);
    list.Refresh();
  }

  TextInput words = ui("words");
  Button search = ui("search"), foundButton = ui("foundButton"), invitationsButton = ui("invitationsButton");
  Button refreshButton = ui("refreshButton");  // others, where nobody has searched
  Toggle mine = ui("mine");                    // only those that take the player
  List list = ui("list");
  Object nobody = ui("nobody");
  std::vector<Candidate> recommended_, found_, shown_;
  std::set<std::string> asked_, applied_;  // since it was opened; whose reply has come
};

}  // namespace

void ShowWaysIntoGuild() { DialogManager::GetDialog<GuildSearchDialog>()->ShowWithOKSE(); }

}  // namespace game
