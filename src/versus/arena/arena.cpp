// The arena's page: its boats, its ticket, and the runs whose prize waits.

#include "versus/arena/arena.h"

#include <algorithm>
#include <random>

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/run/steps.h"
#include "platform/tree/tween.h"
#include "roles/team_roles.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/season.h"
#include "shell/user_info_manager.h"
#include "shell/widgets/items.h"
#include "shell/widgets/players.h"
#include "shell/widgets/rank_text.h"
#include "shell/widgets/rewards.h"
#include "stage/line_up.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

void Track(const char* action, const char* label) { Tracker::Send(std::string("v2_arena_") + action, label); }

Task<std::optional<Arena>> Fetch() {
  const Params query = {{"season_id", std::to_string(AppState::SeasonID())}};
  co_return ExceptionHelper::NullIfFail(co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([query] {
    return ExceptionHelper::FilterHTTPServerException(
        NetworkHelper::SimpleGetRequestAsync<Arena>("/korvandel/battle/arena", query));
  }));
}

class ArenaRecordDialog : public BaseDialog {
 public:
  void Fill(const Arena::Record& record) {
    SetTitle(AppState::Season ? SeasonText(AppState::SeasonID(), AppState::Season->Title) : "");
    runs = I18N::TextWithArgs("play_arena_times", {std::to_string(record.runs)});
    wins = I18N::TextWithArgs("arena_round_win_num", {std::to_string(record.wins)});
    name->FollowSelf();
    Object(ui("singer")).Get<Figure>()->Show(OwnTeam().front());
    doneButton.SetClick([this] { DismissWithOKSE(); });
  }

 private:
  Text runs = ui("runs"), wins = ui("wins");
  NameBox* name = Open<NameBox>(ui("name"));
};

class ArenaResultDialog : public BaseDialog {
 public:
  void Fill(const ArenaPendingInfoModel& run) {
    const bool won = run.Status == ArenaStatus::Success;
    const bool kept = run.Status == ArenaStatus::Escape && run.Diamond > 0;
    SetTitle(I18N::Text(won ? TextKey("arena_won") : kept ? TextKey("arena_escaped") : TextKey("arena_out")));
    titleLabel.SetColor(StyleColor(won ? "accent" : "ink"));
    rays.SetActive(won);
    team->Show(OwnTeam(), won ? LineUp::Act::Cheer : LineUp::Act::Idle);
    rounds = I18N::TextWithArgs("arena_round_win_num", {std::to_string(run.RoundIndex + won)});
    prize->Show(RewardModel::CreateDiamond(run.Diamond));
    prize->object.Parent().Parent().SetActive(run.Diamond > 0);
    off.SetActive(run.DiamondOff.has_value());
    off = I18N::Text("vs_reward") + " -" + std::to_string(run.DiamondOff.value_or(0)) + "%";
    doneButton.SetTask([this, ticket = run.TicketID] { return Take(ticket); });
    for (const Button& button : {cancelButton, closeButton}) button.SetActive(false);
    if (won) SEPlayer::Instance().PlayOneShot("SE_Win_Arena");
  }

 private:
  Task<> Take(std::string ticket) {
    if (!ticket.empty()) {
      const Json body = Json::Object{{"season_id", AppState::SeasonID()}, {"type", 3}, {"ticket_id", ticket}};
      const auto got = co_await Purse::Instance().Post({.path = "/korvandel/battle/reward", .body = body});
      if (got && !got->rewards.empty()) co_await ShowRewardsTogether(got->rewards);
    }
    DismissWithOKSE();
  }

  Object rays = ui("rays");
  LineUp* team = Open<LineUp>(ui("team"));
  Text rounds = ui("rounds"), off = ui("off");
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
};

Task<> ShowResult(ArenaPendingInfoModel run) {
  auto* dialog = DialogManager::GetIndependentDialog<ArenaResultDialog>();
  dialog->Fill(run);
  dialog->Show();
  co_await dialog->WaitForDismiss();
}

// Who watches, in lanterns above the ring. Now and then somebody else looks out of one.
class ArenaCrowd : public View {
  void Created() override { std::ranges::shuffle(crowd_, dice_); }
  Task<> Start() override {
    const int lanterns = object.ChildCount();
    for (int i = 0; i < lanterns; ++i) Seat(i);
    while (true) {
      co_await Delay(std::uniform_int_distribution(1300, 3099)(dice_));
      if (dice_() % 2) continue;
      const auto lantern = static_cast<int>(dice_() % unsigned(lanterns));
      const size_t hidden = std::size(crowd_) - unsigned(lanterns);
      std::swap(crowd_[lantern], crowd_[unsigned(lanterns) + dice_() % hidden]);
      const Object face = object.Child(lantern).FindBelow("face");
      co_await ScaleTo(face, 0, 0.15);
      Seat(lantern);
      co_await ScaleTo(face, 1, 0.25, Ease::OutCubic);
    }
  }
  void Seat(int lantern) const {
    const Object face = object.Child(lantern).FindBelow("face");
    face.DestroyChildren();
    const Object who = MakeLayout(crowd_[lantern], face);
    who.SetScale(0.42f);
    who.SetPosition({0, -56});
  }
  const char* crowd_[12] = {"BOSS_odda",  "BOSS_mira", "BOSS_halla",   "BOSS_oto",  "BOSS_heron",    "BOSS_horns",
                            "BOSS_ferry", "BOSS_gelo", "BOSS_lantern", "BOSS_moon", "BOSS_property", "BOSS_lull"};
  std::mt19937 dice_{std::random_device{}()};
};

constexpr float kHigh = 1700;  // a lower screen has no sky above the ring

class ArenaDialog : public BaseDialog {
 public:
  void Fill(Arena arena) {
    arena_ = std::move(arena);
    about.SetActive(!arena_.description.empty());
    wins = I18N::TextWithArgs("arena_round_win_num", {std::to_string(arena_.record.wins)});
    most = I18N::TextWithArgs("arena_most", {std::to_string(arena_.tickets.most)});
    const auto cost = arena_.tickets.Cost();
    start.SetActive(cost.has_value());
    rests.Until(arena_.tickets.refresh, cost ? "" : TextKey("arena_open_time"), "", [this] { reload_ = Reload(); });
    free.SetActive(cost == 0);
    price->object.SetActive(cost != 0);
    price->Show(PType::Diamond, cost.value_or(0));
    const Object boats[] = {first, second, third};
    for (size_t i = 0; i < std::size(boats); ++i) {
      if (i >= arena_.singers.size()) continue;
      RoleModel singer;
      singer.Rid = arena_.singers[i].MD5;
      singer.AnimationAsset = arena_.singers[i];
      boats[i].Get<Figure>()->Show(singer);
    }
  }

 private:
  void Created() override {
    SoundManager::Instance().PlayInstead("arena");
    OnDismissAction([] {  // it goes on until the first song
      if (AppState::App != AppLocation::VSArena) SoundManager::Instance().PlayBGM();
    });
    name->FollowSelf();
    own.Get<Figure>()->Show(OwnTeam().front());
    Object(ui("crowd")).Add<ArenaCrowd>();
    Object(ui("sky")).SetActive(object.Size().y > kHigh);
    record.OnClick([this] {
      auto* dialog = DialogManager::GetDialog<ArenaRecordDialog>();
      dialog->Fill(arena_.record);
      dialog->ShowWithOKSE();
    });
    about.OnClick([this] {
      DialogTool::CreateAlertDialog(
          {.title = I18N::TextWithArgs("vs_arena_num", {std::to_string(AppState::SeasonID())}),
           .message = arena_.description})
          ->ShowWithOKSE();
    });
    start.SetTask([this] { return Buy(); });
  }
  Task<> Reload() {
    co_await Delay(TimeLeft::kClockError);
    Track("refresh", "start");
    if (auto arena = co_await Fetch()) Fill(std::move(*arena));
    Track("refresh", "finish");
  }
  void LeadToDiamonds(int missing) {
    Track("start_button", "diamond not enough");
    const auto shop = [me = Ref(this)] {
      if (me) me->Dismiss();
      NotificationCenter::NeedMoreDiamonds();
    };
    DialogTool::ShowDiamondNotEnoughDialog(shop, missing, "v2_arena_diamond_window");
  }
  Task<> Buy() {
    Track("start_button", "click");
    if (!ArenaSettled()) {  // the next ticket may have another price
      co_await ShowArena();
      if (!ArenaSettled()) Prompt::Alert(I18N::Text("vs_network_error"));
      co_return;
    }
    const int missing = arena_.tickets.Cost().value_or(0) - UserInfoManager::Instance().diamond;
    if (missing > 0) co_return LeadToDiamonds(missing);
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    Track("purchase_ticket", "start");
    try {
      const Scope mask = Prompt::LoadingMask();
      co_await EnterArena(arena_);
      Track("purchase_ticket", "success");
    } catch (const Cancelled&) {
      throw;
    } catch (const std::exception&) {
      DialogTool::ShowSimpleErrorDialog(std::current_exception());
    }
  }

  Button record = ui("record"), about = ui("about"), start = ui("start");
  TimeLeft rests = ui("rests");
  Text wins = ui("wins"), most = ui("most"), free = ui("free");
  Object own = ui("own"), first = ui("first"), second = ui("second"), third = ui("third");
  NameBox* name = Open<NameBox>(ui("name"));
  PriceTag* price = Open<PriceTag>(ui("price"));
  Arena arena_;
  Task<> reload_;
};

std::optional<Arena::Tickets> Today() { return Seasons::Told<Arena::Tickets>("arena_entry"); }

const AddOn kButton(AddOn::Versus, 8, [](Object row) {
  const Button button(MakeLayout("ArenaButton", row));
  button.SetTask([]() -> Task<> { return ShowArena(); });
  const auto show = [=] {
    const auto tickets = Today();
    button.SetActive(tickets.has_value());
    button.FindBelow("free").SetActive(tickets && tickets->Cost() == 0);
  };
  show();
  Seasons::Fetched.Subscribe(button.part(), show);
});
const Step kStep("arena", [](const auto&) { ShowArena(); });

}  // namespace

std::optional<int> Arena::Tickets::Cost() const {
  return used >= 0 && size_t(used) < costs.size() ? std::optional(costs[size_t(used)]) : std::nullopt;
}

Task<> ShowArena(std::optional<ArenaPendingInfoModel> ended) {
  {
    const Scope mask = Prompt::LoadingMask();
    co_await SettleArena();
  }
  auto arena = co_await Fetch();
  if (!arena) co_return;
  const auto unseen = arena->unseen;
  auto* dialog = DialogManager::GetDialog<ArenaDialog>();
  dialog->Fill(std::move(*arena));
  dialog->ShowWithOKSE();
  if (ended) co_await ShowResult(*ended);
  for (const ArenaPendingInfoModel& run : unseen)
    if (!ended || run.TicketID != ended->TicketID) co_await ShowResult(run);
}

}  // namespace game
