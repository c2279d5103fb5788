#include "mechanics/fate_dialog.h"

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "models/season.h"
#include "stage/actor.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr size_t kOptions = 4;
constexpr int kSeconds = 3;                             // to decide
constexpr double kRivalTakes = 1800, kLineTakes = 500;  // ms: a recorded rival; a live one's word
constexpr auto kWord = WSMessageType::WinGameEffect;
constexpr const char* kTold = "kill_anim_rid";

class FateDialog : public BaseDialog {
 public:
  std::string chosen;

  void Ask(std::shared_ptr<Match> match, int ahead) {
    match_ = std::move(match);
    ahead_ = ahead;
    options.SetActive(ahead > 0);
    titleLabel.SetActive(ahead > 0);
    titleLabel = I18N::TextWithArgs("fate_title", {match_->fighters[1 - match_->self].name});
    word.SetActive(ahead <= 0);
    word = I18N::Text(ahead == 0 ? TextKey("both_survive") : TextKey("wait_rival_decide"));
    word.SetColor(StyleColor(ahead == 0 ? "accent" : "ink"));
    if (ahead != 0) Offer(match_->fighters[ahead > 0 ? match_->self : 1 - match_->self]);
    const Ref<Link>& link = GameRoom::Now.link;
    if (match_->live && ahead < 0 && link)
      link->Received.Subscribe(this, [this](const Message& told) {
        if (const std::string fate = FateIn(told); !fate.empty()) Choose(fate);
      });
    countdown_ = CountDown();
    if (ahead < 0 && !match_->live) rival_ = Decide(kRivalTakes);
  }

 private:
  void Offer(const Fighter& winner) {
    const auto offer = [this](const std::string& id, const TemplatePtr& picture) {
      const Button option(MakeLayout("FateOption", options));
      if (picture) picture->Make(option.FindBelow("picture"));
      option.FindBelow("common").SetActive(!picture);
      option.OnClick([this, id] { Say(id, false); });
      offered_.push_back(id);
    };
    offer(kCommonFate, nullptr);
    if (!winner.team) return;
    for (const RoleLook& role : winner.team->roles) {
      const auto own = role.effects.find("kill_effect_config");
      if (own == role.effects.end() || !own->second || offered_.size() == kOptions) continue;
      owned_.Add(role.role.Rid);
      if (own->second->option) offer(role.role.Rid, own->second->option);
    }
  }
  Task<> CountDown() {
    for (int left = kSeconds; left > 0; --left) {
      count = std::to_string(left);
      co_await Delay(1000);
    }
    co_await Decide(match_->live && ahead_ < 0 ? kLineTakes : 0);
  }
  Task<> Decide(double after) {
    co_await Delay(after);
    if (ahead_ == 0) Choose("");
    else Say(offered_[size_t(std::rand()) % offered_.size()], true);
  }
  // The loser hears it, and so does the server's log.
  void Say(const std::string& id, bool by_chance) {
    Json about = Json::Object{{"season_id", match_->season ? Json(match_->season->SeasonID) : Json()},
                              {"used_rid", id},
                              {"is_random", by_chance}};
    if (!owned_.Items().empty()) about.Set("owned_rids", owned_);
    const GameRoom& room = GameRoom::Now;
    if (match_->mode == PlayMode::Arena) about.Set("ticket_id", room.token);
    if (!match_->live) about.Set("match_id", match_->detail["match_id"]);
    else if (!room.token.empty()) about.Set("room_id", room.token);
    Tracker::Send("decide_rival_fate", "player_choice", about.Members());
    if (match_->live && ahead_ > 0 && room.link)
      room.link->Send(kWord, Json::Object{{kTold, id}, {"battle_id", room.battle}});
    Choose(id);
  }
  void Choose(const std::string& id) {
    chosen = id;
    Dismiss();
  }

  Object options = ui("options");
  Text word = ui("word"), count = ui("count");
  std::shared_ptr<Match> match_;
  int ahead_ = 0;
  std::vector<std::string> offered_;
  Json owned_ = Json::Array{};
  Task<> countdown_, rival_;
};

}  // namespace

std::string FateIn(const Message& message) {
  return message.type == kWord ? message.payload["event_detail"][kTold].String() : "";
}

Task<std::string> DecideFate(std::shared_ptr<Match> match, int ahead, std::string told) {
  if (ahead < 0 && !told.empty()) co_return told;
  auto* dialog = DialogManager::GetDialog<FateDialog>();
  dialog->Ask(match, ahead);
  dialog->Show();
  std::string chosen;
  dialog->OnDismissAction([&] { chosen = dialog->chosen; });
  co_await dialog->WaitForDismiss();
  co_return chosen;
}

}  // namespace game
