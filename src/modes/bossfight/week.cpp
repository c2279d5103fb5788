// The bosses of the week, above the seats of a boss fight's room.

#include <algorithm>
#include <ranges>

#include "content/remote_resource.h"
#include "content/season_hotfix_manager.h"
#include "foundation/dialog.h"
#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/time_left.h"
#include "modes/bossfight/screens.h"
#include "net/app_dynamic_config_manager.h"
#include "net/network_helper.h"
#include "online/seats.h"
#include "platform/tree/tween.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/season.h"
#include "shell/widgets/items.h"
#include "songs/pictures.h"
#include "stage/figure.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr double kShown = 5000, kFade = 0.5;  // ms, s: of one of several
constexpr int kTries = 7;                     // for the list of those beaten
constexpr float kTallest = 520;               // a boss above the seats

void Track(const char* label, const Json::Object& extra = {}) {
  Tracker::Send("v2_battle_mode_boss_fight_home", label, extra);
}

std::string Won(const std::vector<CollectionModel>& bosses) {
  const auto won = std::ranges::count_if(bosses, [](const CollectionModel& boss) { return boss.Count > 0; });
  return std::to_string(won) + "/" + std::to_string(bosses.size());
}

struct BossFightEntry {
  std::string collection_id, extra_collection_id;
  void Json(JsonFields& f) { f("collection_id", collection_id)("extra_collection_id", extra_collection_id); }
};

// Whom a first win over a boss of the collection brings what.
class BossRewardDialog : public BaseDialog {
 public:
  void Fill(const RoleModel& boss, const Rewards& rewards) {
    name = boss.Title;
    figure->Show(boss);
    figure->act = Figure::Act::Fail;
    if (!rewards.empty()) prize->Show(rewards.front());
    doneButton.SetClick([this] { DismissWithOKSE(); });
  }

 private:
  Text name = ui("name");
  Figure* figure = Object(ui("figure")).GetOrAdd<Figure>();
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
};

class WeeklyBossesDialog : public BaseDialog {
 public:
  void Fill(const BossRound& round) {
    for (const RoleModel& boss : round.bosses) {
      const Object card = MakeLayout("WeeklyBoss", bosses);
      card.FindBelow("figure").GetOrAdd<Figure>()->Show(boss);
      Text(card.FindBelow("name")) = boss.Title;
    }
    rules = round.description;
    doneButton.SetClick([this] { DismissWithOKSE(); });
  }

 private:
  Object bosses = ui("bosses");
  Text rules = ui("rules");
};

class BossWeek : public View {
 public:
  void Follow(Room& in) {
    room = &in;
    fight = BossFight::In(in);
    week.OnClick([this] {
      if (fight) ShowWeeklyBosses(fight->round);
    });
    beaten.OnClick([this] {
      Track("show_battle_board");
      ShowBeaten(entry.collection_id);
    });
    festival.OnClick([this] {
      Track("show_extra_battle_board", {{"id", entry.extra_collection_id}});
      ShowBeaten(entry.extra_collection_id);
    });
    assault.OnClick([this] {
      Track("click_boss_assault");
      ShowAssault(room);
    });
    beaten.SetActive(false);
    fight->round.Subscribe(this, [this](const BossRound& now) { Show(now); });
    run = Run();
  }

 private:
  // A tall screen has more room above him, but none beside him.
  void Frame() override { figure->object.SetEdges(0, 0, 0, std::max(0.f, boss.Size().y - kTallest)); }
  void Show(const BossRound& now) {
    left.SetActive(now.refresh_ts > 0);
    if (now.refresh_ts > 0) left.Until(now.refresh_ts, TextKey("vs_season_in"));
    assault.SetActive(now.assault.has_value());
    const auto due = [](const std::vector<TaskModel>& tasks) {
      return std::ranges::find(tasks, TaskRewardStatus::CompleteNotReceived, &TaskModel::Status) != tasks.end();
    };
    hint.SetActive(now.assault && (due(now.assault->win_tasks) || due(now.assault->round_tasks)));
    week.SetActive(!now.bosses.empty());
    rotation.Cancel();
    rotation = Rotate(now.bosses);
  }

  Task<> Rotate(std::vector<RoleModel> bosses) {
    for (size_t i = 0; !bosses.empty(); i = (i + 1) % bosses.size()) {
      name = bosses[i].Title;
      figure->Show(bosses[i]);
      FadeTo(boss, 1, kFade);
      if (bosses.size() == 1) co_return;
      co_await Delay(kShown);
      co_await FadeTo(boss, 0, kFade);
    }
  }

  Task<> Run() {
    const BossRound now = fight->round;
    if (const auto wanted = std::exchange(BossFight::wanted, std::nullopt);
        wanted && std::ranges::find(now.bosses, wanted->Rid, &RoleModel::Rid) == now.bosses.end())
      Prompt::Alert(I18N::TextWithArgs("boss_fight_not_this_week", {wanted->Title}));
    else if (!now.bosses.empty() && !std::exchange(HintTagHelper::CurrentModel.weeklyBossShowed, true))
      ShowWeeklyBosses(now);
    co_await UntilNoDialog();
    if (fight && std::exchange(fight->was_boss, false)) {
      co_await fight->Refresh();
      co_await UntilNoDialog();
      if (room && !room->Rival()) ShowAssault(room);  // nobody who came meanwhile is in his way
    }
    const bool all = co_await ClaimFirstWins();
    co_await UntilNoDialog();
    if (all && has_won && fight && fight->round->assault) OfferAssault(room);
  }

  // False: something is still due, and waits for the next visit.
  Task<bool> ClaimFirstWins() {
    std::vector<CollectionModel> all;
    for (int tries = 0; all.empty() && tries < kTries; ++tries) {
      co_await Delay(tries > 1 ? 2000 * (tries - 1) : 0);
      all = co_await Fetch(entry.collection_id);
    }
    beaten.SetCaption(I18N::Text("boss_fight_beaten") + "  " + Won(all));
    beaten.SetActive(!all.empty());
    has_won = std::ranges::any_of(all, [](const CollectionModel& boss) { return boss.Count > 0; });
    if (!entry.extra_collection_id.empty()) {
      const auto of_festival = co_await Fetch(entry.extra_collection_id);
      ShowFestival(of_festival);
      std::ranges::copy(of_festival, std::back_inserter(all));
    }
    for (const CollectionModel& boss : all) {
      const bool due = boss.Reward && boss.Reward->Status == static_cast<int>(TaskRewardStatus::CompleteNotReceived);
      if (!due || boss.Reward->ReceiveID.empty()) continue;
      co_await UntilNoDialog();
      if (!co_await Claim(boss)) co_return false;
    }
    co_return true;
  }
  void ShowFestival(const std::vector<CollectionModel>& bosses) const {
    const auto look = AppDynamicConfigManager::TryGetDynamicCollectionListModel(entry.extra_collection_id);
    festival.SetActive(look && !bosses.empty());
    if (!look) return;
    festival.SetCaption(look->Description);
    Text(festival.FindBelow("count")) = Won(bosses);
    if (look->EntryCover) Pictures::Show(Image(festival.FindBelow("cover")), *look->EntryCover);
  }
  static Task<std::vector<CollectionModel>> Fetch(std::string id) {
    try {
      co_return (co_await NetworkHelper::TrySimpleGetRequestAsync<CollectionRolesModel>("/korvandel/role/collection",
                                                                                        {{"collection_id", id}}))
          .collectionRoles;
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
    co_return std::vector<CollectionModel>();
  }
  static Task<bool> Claim(CollectionModel boss) {
    constexpr int kFirstWin = 4;
    const auto got = co_await Purse::Instance().Post(
        {.path = "/korvandel/battle/reward",
         .body = Json::Object{
             {"season_id", AppState::SeasonID()}, {"type", kFirstWin}, {"receive_id", boss.Reward->ReceiveID}}});
    if (!got || got->rewards.empty()) co_return false;
    auto* dialog = DialogManager::GetIndependentDialog<BossRewardDialog>();
    dialog->Fill(boss.Role, got->rewards);
    dialog->Show();
    co_await dialog->WaitForDismiss();
    co_return true;
  }

  const BossFightEntry entry = Seasons::Told<BossFightEntry>("boss_fight_entry").value_or(BossFightEntry());
  Ref<Room> room;
  Ref<BossFight> fight;  // gone with the room
  bool has_won = false;  // against any of them
  Object boss = ui("boss"), hint = ui("hint");
  Figure* figure = Object(ui("figure")).GetOrAdd<Figure>();
  Text name = ui("name");
  TimeLeft left = ui("left");
  Button week = ui("week"), beaten = ui("beaten"), assault = ui("assault"), festival = ui_if("festival");
  Task<> rotation, run;
};

class BossChallenge : public View {
 public:
  void Show(const Goal& goal, bool with_boss) {
    boss.SetActive(with_boss);
    if (with_boss) {
      name = goal.boss->Title;
      figure->Show(goal.boss);
    }
    for (const WinCondition& condition : goal.conditions | std::views::take(2)) {
      const Object line = MakeLayout("BossGoal", goals);
      Text(line.FindBelow("what")) = condition.Text();
    }
  }

 private:
  // Many singers leave little room: then his name gives way.
  void Frame() override {
    const float height = object.Size().y;
    if (std::exchange(fits_, height) == height) return;
    constexpr float kLow = 420, kSide = 28, kGoal = 80, kName = 80;
    const float above_goals = kSide + kGoal * float(goals.Children().size());
    goals.SetHeight(above_goals - kSide);
    name.SetActive(height > kLow);
    name.SetPosition({name.Position().x, above_goals + kName / 2});
    const float feet = above_goals + (height > kLow ? kName : 0);
    figure->object.SetEdges(0, feet, 0, 24);
    ground.SetPosition({0, feet + 15});
  }
  float fits_ = 0;
  Object boss = ui("boss"), goals = ui("goals"), ground = ui("ground");
  Text name = ui("name");
  Figure* figure = Object(ui("figure")).GetOrAdd<Figure>();
};

// A season may bring a look of its own, with the same names.
Object MakeWeek(Object parent) {
  const auto hotfix = SeasonHotfixManager::Instance().Main.CachedAsset();
  const std::string name = hotfix ? hotfix->overrides["bossFightPrepareOverride"].String() : "";
  const auto own = name.empty() ? nullptr : TakeLayout(hotfix->bundle, name);
  return own ? own->Make(parent) : MakeLayout("BossWeek", parent);
}

void ShowGodToSleep(Object screen, Room& room) {
  const Object panel = MakeLayout("GodToSleep", screen.FindBelow("above"));
  const SummonEntry& god = BossFight::In(room)->god;
  ShowGifts(panel.FindBelow("gifts"), god.rewards);
  panel.FindBelow("price").SetActive(!god.relics.empty());
  if (!god.relics.empty()) Text(panel.FindBelow("count")) = "×" + std::to_string(god.relics.front());
}
const RoomPanel kFight{AppLocation::VSBossFight, "boss_fight_home", ShowWeek, ShowChallenge},
    kGodSlaying{AppLocation::GuildGodSlaying, "boss_fight_home", ShowGodToSleep, ShowChallenge};

}  // namespace

void ShowWeek(Object screen, Room& room) {
  MakeLayout("BossGround", screen).SetIndex(screen.FindBelow("safe").Index());
  MakeWeek(screen.FindBelow("above")).Add<BossWeek>()->Follow(room);
}

void ShowChallenge(Object screen, Room& room) {
  const Goal goal = GoalOf(*room.match);
  const bool with_boss = goal.boss && !PlayerIsBoss(*room.match);  // a player has a seat
  if (!with_boss && goal.conditions.empty()) return;
  auto* challenge = Open<BossChallenge>(screen.FindBelow("above"));
  if (!with_boss) challenge->object.SetHeight(140);
  challenge->Show(goal, with_boss);
}

void ShowWeeklyBosses(const BossRound& round) {
  Track("show_boss_introduction");
  if (!round.description.empty()) Track("show_introduction_detail");  // it stands below them
  auto* dialog = DialogManager::GetDialog<WeeklyBossesDialog>();
  dialog->Fill(round);
  dialog->ShowWithOKSE();
}

}  // namespace game
