// Who sang best this week: a contest with prizes, the player's region, the world. Opened from home.

#include <cmath>
#include <ctime>

#include "foundation/dialog.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/red_dot.h"
#include "foundation/time_left.h"
#include "net/app_config_manager.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/ui/controls.h"
#include "platform/ui/list.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/user_info_manager.h"
#include "shell/widgets/items.h"
#include "shell/widgets/leaders.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

struct Leader : LeaderModel {  // all on one level here
  std::string auid;
  void Json(JsonFields& f) {
    UserModel& user = User ? *User : User.emplace();
    f("auid", auid)("avatar", user.Avatar)("screen_name", user.ScreenName)("name_box", user.NameBox)("guild", Guild);
    place.Json(f);
  }
};

struct OpenCondition {  // of the contest
  static constexpr int kOver = 1;
  int need_round = 0, current_round = 0, need_score = 0, current_score = 0, status = 0;
  void Json(JsonFields& f) {
    f("need_round", need_round)("current_round", current_round)("need_score", need_score);
    f("current_score", current_score)("status", status);
  }
};

struct Prize {
  std::string id;
  int rank = 0;
  game::Rewards rewards;
  void Json(JsonFields& f) { f("id", id)("rank", rank)("rewards", rewards); }
};

struct Section {  // the best so many win as much
  int rank = 0, diamonds = 0;
  void Json(JsonFields& f) { f("rank", rank)("diamond", diamonds); }
};

struct Board {
  std::string id, region;
  std::vector<Leader> leaders;
  std::optional<Leader> me;
  int64_t expiration = 0, reset = 0;  // ms
  double timezone = 0;                // of the reset; hours east
  int seats = 0;
  std::optional<OpenCondition> open;
  std::optional<Prize> prize;
  std::vector<Section> sections;
  void Json(JsonFields& f) {
    f("id", id)("region_name", region)("items", leaders)("me", me)("expiration", expiration);
    f("update_time", reset)("timezone", timezone)("seats", seats)("open_condition", open)("prize", prize);
    f("section", sections);
  }
};

// --- the prize of last week ---

class BoardPrizeDialog : public BaseDialog {
 public:
  void Offer(const Prize& prize) {
    SetTitle(I18N::TextWithArgs("board_prize", {std::to_string(prize.rank)}));
    SetMessage(I18N::Text("board_prize_message"));
    slot_->Show(prize.rewards.front());
    doneButton.SetCaption(I18N::Text("board_claim"));
    doneButton.SetTask([this, id = prize.id] { return Claim(id); });
    cancelButton.SetActive(false);
    closeButton.SetClick([this] { DismissWithCancelSE(); });
    Show();
  }

 private:
  Task<> Claim(std::string id) {
    const auto got = co_await Purse::Instance().Post(
        {.path = "/korvandel/leaderboard/challenge/prize", .body = Json::Object{{"id", id}}});
    if (!got) co_return;
    Tracker::Send("v2_leaderboard_challenge_board", "reward_window_claim");
    UserInfoManager::Instance().challengePrize = 0;
    Dismiss();
    ShowRewards(got->rewards);
  }
  ItemSlot* slot_ = Open<ItemSlot>(ui("prize"));
  const Scope unsure_ = Purse::Doubt.On(0, [this] {
    if (!UserInfoManager::Instance().challengePrize) Dismiss();
  });
};

// --- the rows ---

class BoardSection : public View {
 public:
  void Show(const Section& section) {
    Text(object.FindBelow("prize")) =
        I18N::TextWithArgs("board_top", {std::to_string(section.rank), std::to_string(section.diamonds)});
  }
};

class BoardFoot : public View {  // when the board was emptied last
 public:
  void Show(const Board& board) { Text(object.FindBelow("time")) = LastReset(board.reset, board.timezone); }
};

// --- the dialog ---

class LeaderboardDialog : public BaseDialog {
 public:
  Task<bool> Load(int tab);

 private:
  Task<> LoadNext();
  const char* Page() const { return tab_ > 0 ? "v2_leaderboard_region_board" : "v2_leaderboard_challenge_board"; }
  struct Row {
    const Section* section = nullptr;
    int place = 0;  // 0 without a section: the foot
  };
  static constexpr const char* kPaths[] = {"challenge", "region", "world"};

  void Created() override;
  Task<> ShowRules();
  void Refresh();
  bool MayEnter();  // else it says what is missing
  View* FillRow(int row);

  Toggle tabs[3] = {ui("week"), ui("region"), ui("world")};
  TimeLeft left = ui("left");
  List leaders = ui("leaders");
  Object entry = ui("entry"), self = ui("self");
  Text missing = ui("missing"), rounds = ui("rounds");
  Image bar = ui("bar");
  Button rulesButton = ui("rulesButton"), playButton = ui("playButton");
  LeaderRow* own = Open<LeaderRow>(self);

  Board board_;
  std::vector<Row> rows_;
  std::string region_;
  int tab_ = 0, loaded_ = 0;  // asked for; whose board is shown
};

void LeaderboardDialog::Created() {
  own->whole_share = true;
  for (int i = 0; i < 3; ++i)
    tabs[i].OnChange([=, this](bool on) {
      if (!on || i == tab_) return;
      if (i == 2) Tracker::Send("v2_leaderboard_region_board", "click_to_global");
      Load(i);
    });
  closeButton.SetClick([this] { DismissWithCancelSE(); });
  playButton.OnClick([this] {
    Tracker::Send("v2_leaderboard_stand_by_page", "click_to_play");
    Dismiss();
  });
  rulesButton.SetTask([this] { return ShowRules(); });
  leaders.SetSource({[this] { return static_cast<int>(rows_.size()); },
                     [this](int row) { return rows_[row].section || rows_[row].place == 0 ? 84.f : kLeaderRowHeight; },
                     [this](int row) { return FillRow(row); }});
}

// False when the player gave up.
Task<bool> LeaderboardDialog::Load(int tab) {
  tab_ = tab;
  auto board = co_await ExceptionHelper::ManualRetry([tab]() -> Task<Board> {
    const std::string path = std::string("/korvandel/leaderboard/") + kPaths[tab];
    return NetworkHelper::TrySimpleGetRequestAsync<Board>(path);
  });
  if (tab != tab_) co_return true;
  if (!board) {
    tab_ = loaded_;
    tabs[tab_].SetQuietly(true);
    co_return false;
  }
  board_ = std::move(*board);
  loaded_ = tab;
  if (tab == 0) region_ = board_.region;
  Refresh();
  if (tab == 0 && board_.prize && board_.prize->rank > 0 && !board_.prize->rewards.empty()) {
    Tracker::Send("v2_leaderboard_challenge_board", "reward_window_show");
    DialogManager::GetDialog<BoardPrizeDialog>()->Offer(*board_.prize);
  }
  co_return true;
}

Task<> LeaderboardDialog::LoadNext() {  // the next week has begun
  co_await Delay(TimeLeft::kClockError);
  co_await Load(tab_);
}

void LeaderboardDialog::Refresh() {
  tabs[1].SetActive(!region_.empty());
  tabs[1].SetCaption(region_);
  left.Until(board_.expiration, "board_ends", "board_over", [this] { LoadNext(); });
  const bool entered = tab_ > 0 || MayEnter();
  const bool over = board_.open && board_.open->status == OpenCondition::kOver;
  const char* const waits = over ? "v2_leaderboard_clear_page" : "v2_leaderboard_stand_by_page";
  Tracker::Send(entered ? Page() : waits, "enter");
  entry.SetActive(!entered);
  self.SetActive((entered || over) && board_.me);
  if (board_.me) own->Show(board_.me->place.rank.value_or(0), &*board_.me, true);

  rows_.clear();
  int mine = 0;
  for (int place = 1; entered && place <= board_.seats; ++place) {
    if (board_.me && place == board_.me->place.rank) mine = static_cast<int>(rows_.size());
    rows_.push_back({.place = place});
    for (const Section& section : board_.sections)
      if (section.rank == place) rows_.push_back({.section = &section});
  }
  if (tab_ > 0) rows_.push_back({});
  leaders.Reload();
  if (mine > 5) leaders.JumpTo(mine, 0.5f, 0.5f);
}

bool LeaderboardDialog::MayEnter() {
  const OpenCondition open = board_.open.value_or(OpenCondition{.need_round = 3, .need_score = 1});
  const int plays = open.need_round - open.current_round;
  const bool over = open.status == OpenCondition::kOver;
  if (!over && plays <= 0 && open.current_score >= open.need_score) return true;
  missing = over        ? I18N::Text("board_over")
            : plays > 1 ? I18N::TextWithArgs("board_plays", {std::to_string(plays)})
                        : I18N::Text(plays == 1 ? "board_play" : "board_score");
  rounds = std::to_string(open.current_round) + "/" + std::to_string(open.need_round);
  bar.SetAmount(float(open.current_round) / float(std::max(1, open.need_round)));
  bar.Parent().SetActive(!over && plays > 0);
  return false;
}

View* LeaderboardDialog::FillRow(int row) {
  const auto& [section, place] = rows_[row];
  if (section) {
    auto* line = leaders.Take<BoardSection>();
    line->Show(*section);
    return line;
  }
  if (place == 0) {
    auto* foot = leaders.Take<BoardFoot>();
    foot->Show(board_);
    return foot;
  }
  auto* view = leaders.Take<LeaderRow>();
  const Leader* leader = place <= static_cast<int>(board_.leaders.size()) ? &board_.leaders[place - 1] : nullptr;
  view->Show(place, leader, leader && board_.me && leader->auid == board_.me->auid);
  return view;
}

Task<> LeaderboardDialog::ShowRules() {
  Tracker::Send(Page(), "click_rule_description");
  const auto rules = co_await ExceptionHelper::ManualRetry([id = board_.id]() -> Task<Json> {
    return NetworkHelper::TrySimpleGetRequestAsync<Json>("/korvandel/leaderboard/rules", {{"id", id}});
  });
  if (rules) DialogTool::ShowRules((*rules)["content"].String());
}

Task<> OpenLeaderboards() {
  auto* dialog = DialogManager::GetDialog<LeaderboardDialog>();
  dialog->Show();
  if (!co_await dialog->Load(0)) dialog->Dismiss();
}

const AddOn kButton(AddOn::Home, 20, [](Object row) {
  if (AppConfigManager::Plain()) return;
  const Button button(MakeLayout("LeaderboardButton", row));
  button.SetTask(OpenLeaderboards);
  UserInfoManager::Instance().challengePrize.Subscribe(
      button.part(), [](int waits) { RedDots::Instance().Set("home/leaderboard", waits == 1); });
});

}  // namespace
}  // namespace game
