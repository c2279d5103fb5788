// The tab Versus: the season, the player's standing in it, and the way into a ranked match.

#include "battle/report.h"
#include "content/season_hotfix_manager.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/scopes.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "foundation/utilities.h"
#include "models/report_result.h"
#include "net/app_config_manager.h"
#include "online/private_rooms.h"
#include "online/room.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "roles/team_roles.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/widgets/rank_text.h"
#include "shell/widgets/rewards.h"
#include "stage/line_up.h"
#include "telemetry/tracker.h"
#include "versus/hub/last_match.h"
#include "versus/hub/linked_dialog.h"
#include "versus/hub/match_reports.h"
#include "versus/hub/search.h"
#include "versus/hub/season_background.h"
#include "versus/hub/season_modes.h"
#include "versus/hub/trouble.h"
#include "versus/ranked/claims.h"
#include "versus/ranked/rank_bar.h"
#include "versus/ranked/replay.h"
#include "versus/seasons/factions.h"
#include "versus/seasons/introduction.h"
#include "versus/seasons/notice_board.h"
#include "versus/seasons/versus_pass.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

constexpr float kBeside = 24;                       // between the large buttons
constexpr float kAddOn = 112, kLargeAddOn = 1.12f;  // the small ones; their scale where there is room
constexpr float kTitle = 220, kHigh = 3 * kTitle;

void Track(const char* label) { Tracker::Send("battle_mode_home", label); }

// --- instead of the ladder ---

class VersusNotice : public View {  // why there is no match now, and what can be done
 public:
  void Say(const std::string& why, const std::string& caption = "", std::function<void()> action = {}) {
    left.SetActive(false);
    songs.SetActive(false);
    message = why;
    button.SetActive(!caption.empty());
    button.SetCaption(caption);
    button.SetClick(std::move(action));
    object.SetActive(true);
  }
  void CountDown(int64_t start, std::function<void()> reload) {
    left.SetActive(true);
    left.Until(start, TextKey("mode_opens_in"), "", std::move(reload));
  }
  void ShowSongs(int played, int needed) {
    songs.SetActive(true);
    bar.SetAmount(static_cast<float>(played) / static_cast<float>(needed));
    count = std::to_string(played) + " / " + std::to_string(needed);
  }

 private:
  Text message = ui("message"), count = ui("count");
  TimeLeft left = ui("left");
  Object songs = ui("songs");
  Image bar = ui("bar");
  Button button = ui("button");
};

class SeasonEnd : public View {  // how the last one ended for the player
 public:
  void Show(const VSPrevSeason& last, const VSRankModel& now, std::function<void()> next) {
    title = SeasonText(last.PrevSeasonID, last.PrevSeasonTitle);
    rank->Show(last.PrevSeasonRank);
    name = last.PrevSeasonRank ? RankText(*last.PrevSeasonRank) : "";
    stars = last.PrevSeasonRank ? std::to_string(last.PrevSeasonRank->Star) : "0";
    begin = I18N::TextWithArgs("vs_begin_at", {RankText(now)});
    button.SetClick(std::move(next));
    object.SetActive(true);
  }

 private:
  Text title = ui("title"), name = ui("name"), stars = ui("stars"), begin = ui("begin");
  RankImage* rank = Open<RankImage>(ui("rank"));
  Button button = ui("button");
};

// --- the page ---

class VersusPage : public NavigationPage {
  Object home = ui("home");
  VersusNotice* notice = Open<VersusNotice>(ui("notice"));
  SeasonEnd* last_season = Open<SeasonEnd>(ui("lastSeason"));
  Text title = ui("title");
  TimeLeft left = ui("left");
  LineUp* team = Open<LineUp>(ui("team"));
  RankBar* rank = Open<RankBar>(ui("rankBar"));
  SeasonBackground* background = Object(ui("background")).Add<SeasonBackground>();
  NameBox* name = Open<NameBox>(ui("name"));
  Button battle = ui("battle"), rooms = ui("rooms"), about = ui("about"), singers = ui("singers");
  Object personal = ui("personal"), panel = ui("panel"), add_ons = ui("addOns");
  RelicButton* relics = Open<RelicButton>(battle.Parent());
  Task<> load;

  void Created() override {
    OpenAddOns(AddOn::Versus, add_ons);
    OpenAddOns(AddOn::Singers, personal);
    singers.OnClick([this] { personal.SetActive(!personal.Active()); });
    name->FollowSelf();
    name->centred = true;
    rank->team = team;
    TeamRoles::Instance().Changed.Subscribe(this, [this] { team->Show(OwnTeam()); });
    OpenVersusPass(ui("pass"));
    ShowSeasonModes(ui("modes"), [this](int64_t since) { Reload(since); });
    OpenFactionBar(ui("factions"));
    about.OnClick(ShowNoticeBoard);
    battle.OnClick([this] {
      Track("click_battle");
      SoundManager::Instance().Play(SoundType::Play);
      SearchRival({.relics = relics->Relics()});
    });
    rooms.OnClick([] {
      Track("click_private_room");
      ShowPrivateRooms();
    });
  }
  // On a low screen the singers stand beside the title, and the small buttons need a second column. Few of them are larger.
  void Frame() override {
    const float above = home.Size().y - singers.Position().y;
    singers.SetHeight(above - (above > kHigh ? kTitle : kTitle / 3));
    auto* grid = add_ons.Get<LayoutGroup>();
    const auto shown = static_cast<int>(std::ranges::count_if(add_ons.Children(), &Object::Active));
    const float row = kAddOn + grid->spacing, room = add_ons.Size().y;  // the last one has its name below it, too
    grid->columns = std::max(1, static_cast<int>(std::ceil(static_cast<float>(shown) * row / room)));
    const int rows = std::max(1, (shown + grid->columns - 1) / grid->columns);
    add_ons.SetScale(std::min(room / (static_cast<float>(rows) * row), grid->columns > 1 ? 1 : kLargeAddOn));
    add_ons.SetWidth(static_cast<float>(grid->columns) * (kAddOn + grid->spacing) - grid->spacing);
    title.SetWidth(home.Size().x - 104 - add_ons.Size().x * add_ons.Scale().x);  // beside them
  }
  Task<> LayGround() override { return background->Refresh(); }
  Task<bool> Enter(BusEvent jump) override {
    Reload(jump.RefreshTime);
    const std::string& wanted = jump.QueryParams["open_dialog"];
    if (const LinkedDialog* dialog = LinkedDialog::Find(wanted)) dialog->open(jump);
    else if (const SeasonMode* mode = SeasonMode::Find(wanted)) mode->open();
    co_return true;
  }
  void Paused(bool paused) override {
    if (!paused && object.ActiveInTree()) Reload();
  }

  void Reload(std::optional<int64_t> refresh = {}) {
    load.Cancel();
    load = Load(refresh);
  }
  void Clear() {
    for (const Object& panel : {home, notice->object, last_season->object}) panel.SetActive(false);
  }

  Task<> LoadNext() {
    co_await Delay(TimeLeft::kClockError);
    if (object.ActiveInTree()) co_await Load({});  // who comes back loads it anyway
  }
  Task<> Load(std::optional<int64_t> refresh) {
    Clear();
    if (LastMatch::Entered) {
      const char* why = MatchReports::KeepsWholePlay() ? TextKey("vs_last_not_counted") : TextKey("vs_quit_last_time");
      notice->Say(I18N::Text(LastMatch::not_loaded ? TextKey("vs_last_not_loaded") : why), I18N::Text("ok"),
                  [this] { SettleLastMatch(); });
      co_return co_await background->Refresh();
    }
    if (std::exchange(Rooms::Instance().ended_invalid, false)) {
      notice->Say(I18N::Text("vs_last_called_off"), I18N::Text("ok"), [this] { Reload(); });
      co_return co_await background->Refresh();
    }
    std::exception_ptr failure;
    {
      const Scope mask = LoadingDialogDisplayScope();
      try {
        co_await FetchSeason(refresh);
      } catch (const std::exception&) {
        failure = std::current_exception();
      }
    }
    co_await background->Refresh();
    if (failure) co_return Complain(failure);
    if (Begun(*AppState::Season)) co_await IntroduceNewSeason(object);
    ShowSeason();
  }

  // A new season comes once more, with its description.
  Task<> FetchSeason(std::optional<int64_t> refresh) {
    co_await Seasons::Fetch(refresh);
    if (AppState::SeasonID() != Seasons::Known) {
      Seasons::IsNew = "True";
      co_await Seasons::Fetch();
      Seasons::Known = AppState::SeasonID();
      ShownStanding().Save();  // all begin it lower, which is no fall
    }
    co_await VersusClaims::FetchMails();
  }

  void Complain(std::exception_ptr failure) {
    ReportError(failure);
    const bool old = TroubleOf(failure) == Trouble::OldVersion;
    notice->Say(WhyNoSeason(failure), I18N::Text(old ? TextKey("vs_update") : TextKey("retry")), [=, this] {
      if (old) BaseUtilities::JumpToAppStore();
      else Reload();
    });
  }

  static bool Begun(const VSSeasonModel& season) {
    return season.IsOpen() && !AppConfigManager::Plain() && season.StartTs < AppState::ServerTime();
  }

  void ShowSeason() {
    const VSSeasonModel& season = *AppState::Season;
    if (!season.IsOpen()) return AskForSongs(*season.OpenCondition);
    if (AppConfigManager::Plain()) return notice->Say(I18N::Text("vs_come_soon"));
    if (season.StartTs >= AppState::ServerTime()) return AwaitStart(season.StartTs);
    if (const auto& last = season.PrevSeason; last && Seasons::EndShown(last->PrevSeasonID) != 1)
      return last_season->Show(*last, StandingIn(season), [this, id = last->PrevSeasonID] {
        Seasons::EndShown(id) = 1;
        last_season->object.SetActive(false);
        ShowHome();
      });
    ShowHome();
  }

  void AskForSongs(const VSSeasonOpenCondition& open) {
    constexpr auto kPage = "v2_battle_mode_prepare_page";
    Tracker::Send(kPage, "enter");
    const int missing = open.NeedRound - open.CurrentRound;
    notice->Say(missing == 1 ? I18N::Text("leaderboard_unlock_1")
                             : I18N::TextWithArgs("leaderboard_unlock_more", {std::to_string(missing)}),
                I18N::Text("vs_to_songs"), [] {
                  Tracker::Send(kPage, "click_go_to_play");
                  Eventbus::Instance().SendEvent({.Code = BusEventCode::JumpToMain});
                });
    notice->ShowSongs(open.CurrentRound, open.NeedRound);
  }

  void AwaitStart(int64_t start) {
    notice->Say(I18N::Text("vs_come_soon"));
    if (start > 0) notice->CountDown(start, [this] { load = LoadNext(); });
  }

  void ShowHome() {
    Track("enter");
    const VSSeasonModel& season = *AppState::Season;
    title = SeasonText(season.SeasonID, season.Title);
    left.Until(season.EndTs, TextKey("vs_season_in"), TextKey("vs_season_over"), [this] { load = LoadNext(); });
    TeamRoles::Instance().TellFirst();
    team->Show(OwnTeam());
    rooms.SetActive(season.PrivateRoom);
    relics->Offer("battle_1v1_entry");
    float width = battle.Parent().Size().x;
    for (const Object& beside : {Object(rooms), relics->object})
      if (beside.Active()) width -= beside.Size().x + kBeside;
    battle.SetWidth(width);
    panel.DestroyChildren();
    SeasonHotfixManager::Draw("seasonPanelOverride", "panel", panel);
    home.SetActive(true);
    home.SetAlpha(0);
    FadeTo(home, 1, 0.2, Ease::OutCubic);
    rank->Refresh([this] { return HoldButtons({battle}); });
  }

  // --- a match that was entered, and never reported ---

  Task<> SettleLastMatch() {
    std::optional<Json> settled;
    while (!settled) {
      {
        const Scope mask = LoadingDialogDisplayScope();
        settled = co_await MatchReports::SettleLast();
      }
      if (!settled && !co_await Prompt::Retry(nullptr)) co_return;
    }
    if (settled->IsObject()) co_await ShowGains(*settled);
    Reload();
  }
  static Task<> ShowGains(Json reply) {  // as its result's page would have
    Credit(reply);
    const auto result = FromJson<ReportResultModel>(reply);
    Rewards won = MergeByQuantityIgnoreRefer(result.ExtraRewards);
    std::erase_if(won, [](const RewardModel& reward) { return !reward.IsValid(); });
    if (result.gainDiamond > 0) won.insert(won.begin(), RewardModel::CreateDiamond(*result.gainDiamond));
    co_await ShowRewardsTogether(won);
    co_await ShowSummonRewards(result.SummonRewards);
  }
};
const MainRoomPage kVersus{NavigationType::Versus, [](Object parent) { return Open<VersusPage>(parent); }};

}  // namespace
}  // namespace game
