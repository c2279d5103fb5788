#include "versus/seasons/factions.h"

#include <algorithm>

#include "content/season_hotfix_manager.h"
#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/time_left.h"
#include "models/season.h"
#include "models/versus.h"
#include "net/app_dynamic_config_manager.h"
#include "platform/tree/tween.h"
#include "shell/places.h"
#include "shell/season.h"

namespace game {
namespace {

constexpr float kBesideDecimals = 184;  // of the bar
constexpr int kLeft = static_cast<int>(WorldFaction::Boss), kRight = static_cast<int>(WorldFaction::BF);

struct Side {  // of a season's battle, as it stands
  double share = 0;
  int mine = 0, mine_before = 0;  // what the player brought, since the last evaluation and before it
  void Json(JsonFields& f) {
    f("current_progress", share)("current_contribution", mine)("last_contribution", mine_before);
  }
};
struct Standing {
  int rank = 0;      // below 0 the left side leads
  int64_t next = 0;  // evaluation, server time in ms
  std::map<std::string, Side> told;
  void Json(JsonFields& f) { f("current_rank", rank)("next_update_ts", next)("faction_info", told); }
  const Side* Of(int faction) const {  // by its number, or by its name
    const auto found = std::ranges::find_if(told, [&](const auto& side) {
      return side.first == std::to_string(faction) || side.first == (faction == kLeft ? "Boss" : "BF");
    });
    return found == told.end() ? nullptr : &found->second;
  }
  double Share(int faction) const {  // both make up the whole
    const Side *its = Of(faction), *other = Of(-faction);
    if (its) return its->share;
    return other ? 1 - other->share : 0;
  }
};

std::optional<Standing> Now() { return Seasons::Told<Standing>("world_faction_rank"); }
std::optional<WorldBattleModel> Words() {
  return AppDynamicConfigManager::TryGetWorldBattleModel(AppState::SeasonID());
}

class FactionBar : public View {
 public:
  void Show(const Standing& standing, const WorldBattleModel& words, int decimals = 0) {
    const auto dress = [&](int faction, const Text& name, const Text& percent, const Image& side) {
      const auto known = words.Factions.find(faction);
      name = known == words.Factions.end() ? "" : known->second.Name;
      if (known != words.Factions.end()) side.SetColor(ParseColor(known->second.Color).value_or(StyleColor("quiet")));
      percent = I18N::Number(100 * standing.Share(faction), decimals) + "%";
    };
    dress(kLeft, left_name, left_percent, left);
    dress(kRight, right_name, right_percent, right);
    if (decimals > 0) right.SetWidth(object.Size().x - 2 * kBesideDecimals);
    FillTo(left, static_cast<float>(standing.Share(kLeft)), 0.6, Ease::OutCubic);
  }

 private:
  Text left_name = ui("leftName"), right_name = ui("rightName"), left_percent = ui("leftPercent"),
       right_percent = ui("rightPercent");
  Image left = ui("left"), right = ui("right");
};

// Two lamps, of which the leading one is larger.
void DrawLead(Object picture, const Standing& standing, const WorldBattleModel& words) {
  for (const auto& [name, faction] : {std::pair("left", kLeft), std::pair("right", kRight)}) {
    const Object lamp = picture.Find(name);
    const auto known = words.Factions.find(faction);
    if (known != words.Factions.end()) lamp.SetTint(ParseColor(known->second.Color).value_or(Color()));
    lamp.SetScale(std::clamp(1 + 0.16f * static_cast<float>(standing.rank * faction), 0.5f, 1.5f));
  }
}

void Remember(const Standing& evaluation) {
  HintTagHelper::CurrentModel.lastShownWorldFactionUpdateTs = evaluation.next;
  HintTagHelper::CurrentModel.lastShownWorldFactionUpdateSeasonID = AppState::SeasonID();
}

class FactionDialog : public BaseDialog {
 public:
  void Follow(bool evaluation) {  // or in the middle of it
    evaluated = evaluation;
    Seasons::Fetched.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }

 private:
  void Refresh() {
    const auto standing = Now();
    const auto words = Words();
    if (!standing || !words) return Dismiss();
    if (evaluated) Remember(*standing);
    const auto rank = words->Ranks.find(standing->rank);
    SetTitle(rank == words->Ranks.end() ? "" : rank->second.Title);
    SetMessage(words->WorldRankDesc);
    banner.DestroyChildren();
    if (!SeasonHotfixManager::Draw("worldFactionRankBannerOverride", std::to_string(standing->rank), banner))
      DrawLead(MakeLayout("DrawnSides", banner), *standing, *words);
    bar->object.SetActive(!standing->told.empty());
    bar->Show(*standing, *words, 2);
    mine = I18N::Text(evaluated ? TextKey("faction_brought") : TextKey("faction_brings"));
    const auto points = [&](int faction) {
      const Side* side = standing->Of(faction);
      if (!side) return std::string("0");
      return I18N::Number(evaluated ? side->mine_before : side->mine);
    };
    mineLeft = points(kLeft);
    mineRight = points(kRight);
    left.Until(standing->next, TextKey("faction_next"), "", [this] { renewed_ = Renew(); });
  }

  static Task<> Renew() {
    co_await Delay(TimeLeft::kClockError);
    co_await Seasons::Fetch();
  }

  bool evaluated = false;
  FactionBar* bar = Open<FactionBar>(ui("bar"));
  Object banner = ui("banner");
  Text mine = ui("mine"), mineLeft = ui("mineLeft"), mineRight = ui("mineRight");
  TimeLeft left = ui("left");
  Task<> renewed_;
};

Task<> ShowFactions(bool evaluated) {
  auto* dialog = DialogManager::GetDialog<FactionDialog>();
  dialog->doneButton.SetClick([dialog] { dialog->DismissWithOKSE(); });
  dialog->ShowWithOKSE();
  dialog->Follow(evaluated);
  co_await dialog->WaitForDismiss();
}

bool NewEvaluation() {
  const HintTagModel& seen = HintTagHelper::CurrentModel;
  const auto standing = Now();
  if (!standing || !Words() || seen.lastShownWorldFactionUpdateTs >= standing->next) return false;
  if (seen.lastShownWorldFactionUpdateSeasonID == AppState::SeasonID()) return true;
  Remember(*standing);  // the first one in a season is no news
  return false;
}
Task<bool> ShowEvaluation() {
  co_await ShowFactions(true);
  co_return true;
}
const Popup kEvaluated(Popup::Versus, 1, {.due = NewEvaluation, .show = ShowEvaluation});

class FactionPlace : public View {  // on the tab
 public:
  void Follow() {
    Button(object).OnClick([] { ShowFactions(false); });
    Seasons::Fetched.Subscribe(this, [this] { Refresh(); });
    Refresh();
  }

 private:
  void Refresh() {
    const auto standing = Now();
    const auto words = Words();
    object.SetActive(standing && !standing->told.empty() && words);
    if (object.Active()) bar->Show(*standing, *words);
  }
  FactionBar* bar = Open<FactionBar>(object);
};

}  // namespace

void OpenFactionBar(Object place) { place.Add<FactionPlace>()->Follow(); }

}  // namespace game
