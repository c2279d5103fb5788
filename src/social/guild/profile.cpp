// What a guild is called, says of itself, and whom it takes: when it is founded, and later.

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "platform/ui/controls.h"
#include "platform/ui/drop_down.h"
#include "shell/widgets/rank_text.h"
#include "social/guild/screens.h"
#include "social/guild/widgets.h"

namespace game {
namespace {

enum Edit { Name, Description, Rule };
constexpr GuildRule::Permission kPermissions[] = {GuildRule::Free, GuildRule::NeedsApproval};

std::string Trimmed(const std::string& text) {
  const size_t first = text.find_first_not_of(" \t\n");
  return first == std::string::npos ? "" : text.substr(first, text.find_last_not_of(" \t\n") - first + 1);
}

Task<bool> Change(Edit what, const char* field, Json value, int price = 0) {
  Json body = Json::Object{{"guild_id", Guild::Id()}, {"edit_type", int(what)}, {field, std::move(value)}};
  if (what != Description) body.Set("diamond", price);
  const bool changed = (co_await Guild::Instance().Do("profile", std::move(body), price)).has_value();
  if (changed) Guild::Instance().Detail.Hurry();
  co_return changed;
}

class RuleView : public View {  // who may join
 public:
  void Show(const GuildRule& rule) {
    permission.Offer({{I18N::Text("vs_clan_permission_free")}, {I18N::Text("vs_clan_permission_apply")}},
                     rule.permission == GuildRule::Free ? 0 : 1);
    ranks_ = RanksToOffer({std::max(rule.least, Ranks::Bronze)});
    std::vector<DropDown::Choice> choices;
    for (const Ranks rank : ranks_) choices.push_back({RankText(rank), LightOf(rank)});
    least.Offer(std::move(choices), int(std::ranges::lower_bound(ranks_, rule.least) - ranks_.begin()));
  }
  GuildRule Get() const { return {kPermissions[permission.Chosen()], ranks_[size_t(least.Chosen())]}; }

  DropDown permission = ui("permission"), least = ui("least");

 private:
  std::vector<Ranks> ranks_;
};

class GuildFounding : public BaseDialog {
  void Created() override {
    TrackGuild("create_clan", "enter");
    EndWithDuty(this);
    SetMessage(I18N::TextWithArgs("guild_founding_price", {std::to_string(Guild::kPrice)}));
    rule->object.SetActive(Guild::HasRules());
    rule->Show({GuildRule::Free, Ranks::Bronze});
    rule->permission.OnChange([](int) { TrackGuild("create_clan", "change_apply_method"); });
    rule->least.OnChange([](int) { TrackGuild("create_clan", "change_min_rank"); });
    doneButton.SetTask([this] { return Found(); });
  }
  Task<> Found() {
    const std::string called = Trimmed(name.Get());
    if (called.empty()) co_return name.Focus();
    Json body = Json::Object{{"name", called}, {"diamonds", Guild::kPrice}};
    if (Guild::HasRules()) body.Set("eligibility", platform::WriteJson(rule->Get()));
    const auto founded = co_await Guild::Instance().Do("create", std::move(body), Guild::kPrice);
    if (!founded) co_return;
    TrackGuild("create_clan", "create_success");
    Guild::Instance().Join(GuildPlayerIntroModel{founded->data["guild_id"].String(), called, GuildDuty::Leader});
    DialogManager::DismissAllDialog();  // the guild opens below them
    ShowGuildHome();
  }

  TextInput name = ui("name");
  RuleView* rule = Open<RuleView>(ui("rule"));
};

class GuildNameDialog : public BaseDialog {
  void Created() override {
    EndWithDuty(this);
    const std::string before = Guild::Instance().Detail.Now->info.name;
    name.SetValue(before);
    Guild::Instance().Detail.Now.Subscribe(this, [=, this](const GuildDetail& now) {
      if (now.info.name != before) Dismiss();  // also when the reply was lost
    });
    SetMessage(I18N::TextWithArgs("guild_price", {std::to_string(Guild::kPrice)}));
    doneButton.SetTask([this] { return Rename(); });
  }
  Task<> Rename() {
    const std::string called = Trimmed(name.Get());
    const bool same = called.empty() || called == Guild::Instance().Detail.Now->info.name;
    if (same || co_await Change(Name, "new_str", called, Guild::kPrice)) Dismiss();
  }
  TextInput name = ui("name");
};

class GuildDescriptionDialog : public BaseDialog {
  void Created() override {
    EndWithDuty(this);
    before_ = Guild::Instance().Detail.Now->description;
    words.SetValue(before_);
    Guild::Instance().Detail.Now.Subscribe(this, [this](const GuildDetail& now) {
      if (now.description != before_ && now.description == words.Get()) Dismiss();  // also when the reply was lost
    });
    doneButton.SetTask([this] { return Save(); });
    for (const Button& button : {closeButton, cancelButton}) button.SetTask([this] { return Leave(); });
  }
  Task<> Save() {
    if (words.Get() == before_ || co_await Change(Description, "new_str", words.Get())) Dismiss();
  }
  Task<> Leave() {
    if (words.Get() == before_ || co_await DialogTool::Ask({.message = I18N::Text("leave_feedback_dialog_hint")}))
      DismissWithCancelSE();
  }
  TextInput words = ui("words");
  std::string before_;
};

class GuildRuleDialog : public BaseDialog {
 public:
  void Fill(const GuildRule& now) {
    EndWithDuty(this);
    rule->Show(now);
    before_ = rule->Get();
    doneButton.SetTask([this] { return Save(); });
  }

 private:
  Task<> Save() {
    if (rule->Get() == before_ || co_await Change(Rule, "eligibility", platform::WriteJson(rule->Get()))) Dismiss();
  }
  GuildRule before_;
  RuleView* rule = Open<RuleView>(ui("rule"));
};

class GuildRiseDialog : public BaseDialog {
 public:
  void Fill(const GuildLevel& before, const GuildLevel& now) {
    SetTitle(I18N::TextWithArgs("guild_level", {std::to_string(now.level)}));
    doneButton.SetClick([this] { DismissWithOKSE(); });
    lines.DestroyChildren();
    AddLine("guild_rise_members", before.members, now.members);
    AddLine("guild_rise_vice_leaders", before.vice_leaders, now.vice_leaders);
  }

 private:
  void AddLine(const char* what, int before, int now) {
    if (before == now) return;
    Text(MakeLayout("GuildRiseLine", lines)) = I18N::TextWithArgs(what, {std::to_string(before), std::to_string(now)});
  }
  Object lines = ui("lines");
};

}  // namespace

void FoundGuild() { DialogManager::GetDialog<GuildFounding>()->ShowWithOKSE(); }
void RenameGuild() { DialogManager::GetDialog<GuildNameDialog>()->ShowWithOKSE(); }
void EditGuildDescription() { DialogManager::GetDialog<GuildDescriptionDialog>()->ShowWithOKSE(); }
void EditGuildRule() {
  const auto& rule = Guild::Instance().Detail.Now->info.rule;
  if (!rule) return;  // whoever only looks must not change it
  auto* dialog = DialogManager::GetDialog<GuildRuleDialog>();
  dialog->Fill(*rule);
  dialog->ShowWithOKSE();
}
void ShowGuildRise(const GuildLevel& before, const GuildLevel& now) {
  auto* dialog = DialogManager::GetDialog<GuildRiseDialog>();
  dialog->Fill(before, now);
  dialog->ShowWithOKSE();
}

}  // namespace game
