#include "versus/seasons/versus_pass.h"

#include "meta/tasks/pass.h"
#include "models/season.h"
#include "shell/purse.h"
#include "shell/season.h"
#include "telemetry/tracker.h"
#include "versus/hub/linked_dialog.h"

namespace game {
namespace {

struct RewardEntry {
  std::string id;
  RewardModel reward;
  TaskRewardStatus status{};
  void Json(JsonFields& f) { f.Vital("receive_id", id)("reward", reward)("status", status); }
};
struct LevelEntry {
  int number = 0, from = 0;  // from: points
  float price = 1;           // diamonds for a point while this is the present level
  std::vector<RewardEntry> free, premium;
  void Json(JsonFields& f) {
    f("level", number)("min_exp", from)("exp_by_diamond", price)("free", free)("premium", premium);
  }
};
struct PassEntry {
  int points = 0;
  std::vector<LevelEntry> levels;
  void Json(JsonFields& f) { f("exp", points)("level_tasks", levels); }
};

class VersusPass : public Singleton<VersusPass> {
 public:
  Pass pass{{.claim = ClaimOf,
             .next_level = NextLevel,
             .points = "exp",
             .dialog = "VersusPassDialog",
             .event = "v2_battle_mode_vs_pass",
             .claims_better = "click_acquire_premium_reward",
             .lacks = "v2_vs_pass_diamond_window"}};

  VersusPass() {
    Seasons::Fetched.Subscribe(this, [this] { Read(); });
    Read();
  }

 private:
  void Read() {
    const auto season = AppState::Season;
    const PassEntry now = Seasons::Told<PassEntry>("vs_pass").value_or(PassEntry());
    std::vector<PassLevel> levels;
    float price = 1;
    for (const LevelEntry& entry : now.levels) {
      PassLevel& level = levels.emplace_back(
          PassLevel{.number = entry.number, .target = entry.from, .price = std::exchange(price, entry.price)});
      for (const auto* track : {&entry.free, &entry.premium})
        for (const RewardEntry& reward : *track)
          level.rewards.push_back({.Tid = reward.id,
                                   .Target = entry.from,
                                   .Rewards = {reward.reward},
                                   .Status = reward.status,
                                   .IsPremium = track == &entry.premium});
    }
    pass.Set(std::move(levels), now.points, season ? season->EndTs : 0);
  }

  static Order ClaimOf(const TaskModel& reward) {
    return {.path = "/korvandel/battle/reward",
            .body = Json::Object{{"season_id", AppState::SeasonID()}, {"type", 1}, {"receive_id", reward.Tid}}};
  }
  static Order NextLevel(int price) {
    const Pass& pass = Instance().pass;
    return {.path = "/korvandel/battle/exchange",
            .body = Json::Object{{"season_id", AppState::SeasonID()},
                                 {"cost", price},
                                 {"exp", pass.Points()},
                                 {"exp_exchange", pass.At(pass.Points()).to - pass.Points()}}};
  }
};

const LinkedDialog kLink{"vspass", [](const BusEvent& jump) {
                           const auto singer = jump.ExtraParams.find("rid");
                           ShowPass(VersusPass::Instance().pass,
                                    singer == jump.ExtraParams.end() ? "" : singer->second);
                         }};

}  // namespace

void OpenVersusPass(Object place) {
  Pass& pass = VersusPass::Instance().pass;
  PassBar* bar = Open<PassBar>(place);
  bar->Follow(pass);
  Button(bar->object).OnClick([] {
    Tracker::Send("v2_battle_mode_home", "click_vs_pass");
    ShowPass(VersusPass::Instance().pass);
  });
}

}  // namespace game
