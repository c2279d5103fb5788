// Who has sung best against the world boss: players, and their guilds.

#include "battle/player_card.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/time_left.h"
#include "modes/worldboss/periods.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/ui/controls.h"
#include "platform/ui/list.h"
#include "shell/widgets/leaders.h"
#include "social/guild/guild.h"

namespace game {
namespace {

constexpr int kUsualScore = 4000;  // that it takes, where no board says so

struct Leader : LeaderModel {  // a player, or a guild
  std::string guild_name;
  int guild_level = 0;
  void Json(JsonFields& f) {
    LeaderModel::Json(f);
    f("guild_name", guild_name)("guild_level", guild_level);
    if (!User && !guild_name.empty())
      User = UserModel{.ScreenName = I18N::TextWithArgs("world_boss_guild", {guild_name, std::to_string(guild_level)})};
  }
  bool operator==(const Leader& other) const {
    return PlayerID() == other.PlayerID() && guild_name == other.guild_name;
  }
};
struct Board {
  std::string about;
  std::optional<Leader> me;
  std::vector<Leader> leaders;
  int needed = kUsualScore;
  int64_t updated = 0;
  double timezone = 0;
  void Json(JsonFields& f) {
    f("description", about)("me", me)("items", leaders)("min_required_score", needed);
    f("update_time", updated)("timezone", timezone);
  }
};

class WorldBossBoardsDialog : public BaseDialog {
 public:
  void Open(const WorldBossPeriod* shown, bool guilds) {
    if (shown) period = *shown;
    tabs[guilds].SetQuietly(true);
    Load(guilds);
  }

 private:
  Toggle tabs[2] = {ui("players"), ui("guilds")};
  Text updated = ui("updated"), needed = ui("needed");
  Button rules = ui("rules"), join = ui("join");
  List leaders = ui("leaders");
  Object self = ui("self"), nobody = ui("nobody");
  LeaderRow* own = game::Open<LeaderRow>(self);
  WorldBossPeriod period;
  Board board;
  Task<> load;

  void Created() override {
    for (const bool guilds : {false, true})
      tabs[guilds].OnChange([=, this](bool on) {
        if (on) Load(guilds);
      });
    closeButton.SetClick([this] { DismissWithCancelSE(); });
    tabs[0].Parent().SetActive(Guild::Open());
    join.OnClick([this] {
      Dismiss();
      Guild::Instance().Show();
    });
    rules.OnClick([this] { DialogTool::ShowRules(board.about); });
    leaders.SetSource({[this] { return static_cast<int>(board.leaders.size()); }, [](int) { return kLeaderRowHeight; },
                       [this](int row) { return Fill(row); }});
  }

  // A tab that is left while it loads is forgotten.
  void Load(bool guilds) {
    load.Cancel();
    load = Fetch(guilds);
  }
  Task<> Fetch(bool guilds) {
    board = {};
    if (!period.id.empty()) {
      const std::string path = "/korvandel/battle/worldboss/leaderboard" + std::string(guilds ? "/guild" : "");
      const Params query{{"id", period.boss}, {"period_id", period.id}};
      auto got = co_await ExceptionHelper::ManualRetry(
          [=]() -> Task<Board> { return NetworkHelper::TrySimpleGetRequestAsync<Board>(path, query); });
      if (!got) co_return Dismiss();
      board = std::move(*got);
    }
    if (period.id.empty() && !guilds) static_cast<PlayerInfoModel&>(board.me.emplace()) = Self();
    nobody.SetActive(board.leaders.empty());
    updated = LastReset(board.updated, board.timezone);
    rules.SetActive(!board.about.empty());
    self.SetActive(board.me.has_value());
    join.SetActive(guilds && !board.me && Guild::Open() && Guild::Id().empty());
    if (board.me) own->Show(board.me->place.rank.value_or(0), &*board.me, true);
    needed = I18N::TextWithArgs("world_boss_ranking_desc", {std::to_string(board.needed)});
    leaders.Reload();
  }

  View* Fill(int row) {
    auto* view = leaders.Take<LeaderRow>();
    const Leader& leader = board.leaders[static_cast<size_t>(row)];
    view->Show(leader.place.rank.value_or(row + 1), &leader, board.me && leader == *board.me);
    return view;
  }
};

}  // namespace

void ShowWorldBossBoards(const WorldBossPeriod* period, bool guilds) {
  auto* dialog = DialogManager::GetDialog<WorldBossBoardsDialog>();
  dialog->ShowWithOKSE();
  dialog->Open(period, guilds);
}

}  // namespace game
