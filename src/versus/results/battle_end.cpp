#include "versus/results/battle_end.h"

#include <algorithm>

#include "battle/player_card.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "models/report_result.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "shell/widgets/items.h"
#include "shell/widgets/rewards.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr size_t kCards = 3;
constexpr float kRowHeight = 152, kSpacing = 12;

const BattleEndRow kOthers{PlayMode::Stage, "battle_end", {"battle_reward"}};

std::string Line(const Tally& tally) {
  return std::to_string(tally.Points()) + "   " + std::to_string(tally.Count(InnerHitResult::Perfect)) + " / " +
         std::to_string(tally.Count(InnerHitResult::Great)) + " / " +
         std::to_string(tally.Count(InnerHitResult::Good)) + " / " + std::to_string(tally.Count(InnerHitResult::Miss));
}

class BattleEnd : public View {
  const std::shared_ptr<Match> match = Match::Current;
  const BattleEndRow& row = BattleEndRow::Find(match->mode) ? *BattleEndRow::Find(match->mode) : kOthers;
  Text verdict = ui("verdict"), song = ui("song");
  Object players = ui("players"), reasons = ui("reasons"), more = ui("more");
  Button ok = ui("ok");

  Task<> Start() override {
    SoundManager::Instance().PlayBGM();
    Tracker::Send(row.page, "enter");
    ok.OnClick([this] {
      Tracker::Send(row.page, "click_OK");
      match->Leave();
    });
    const bool won = row.won ? row.won(*match) : match->result["result"].Int() != 0;
    song = match->stage.Title;
    verdict = I18N::Text(won ? "vs_you_win" : "vs_you_lose");
    verdict.SetColor(StyleColor(won ? "accent" : "ink"));
    auto standing = Standing(*match);
    std::erase_if(standing, [](const Fighter* fighter) { return fighter->id.empty(); });  // the computer
    if (standing.size() <= kCards) ShowCards(standing);
    else ShowRows(standing);
    ShowReasons();
    if (row.add) row.add(more, *match);
    const auto result = FromJson<ReportResultModel>(match->result.IsObject() ? match->result : Json(Json::Object{}));
    for (const SummonRewardModel& summoned : result.SummonRewards) co_await ShowRewardsTogether(summoned.Rewards);
  }

  void ShowCards(const std::vector<const Fighter*>& standing) {
    const float width = players.Size().x / float(standing.size());
    for (size_t i = 0; i < standing.size(); ++i) {
      const Object place = Object::Make("place", players);
      place.SetSize({500, 820});
      place.SetScale(std::min(1.f, width / 500));
      place.SetPosition({(float(i) + 0.5f) * width - players.Size().x / 2, 0});
      Open<PlayerCard>(place)->Show(*standing[i], *match);
      const Text score(Object::Make("score", place));
      score.SetSize({500, 60});
      score.SetPosition({0, -440});
      score = Line(standing[i]->tally);
    }
  }
  // Nine fit when they are a little smaller.
  void ShowRows(const std::vector<const Fighter*>& standing) {
    const float all = float(standing.size()) * (kRowHeight + kSpacing), scale = std::min(1.f, players.Size().y / all);
    for (size_t i = 0; i < standing.size(); ++i) {
      const Object place = Object::Make("place", players);
      place.SetSize({players.Size().x / scale, kRowHeight});
      place.SetScale(scale);
      place.SetPosition({0, players.Size().y / 2 - scale * (float(i) + 0.5f) * (kRowHeight + kSpacing)});
      const Fighter& fighter = *standing[i];
      PlayerInfoModel card = fighter.card;
      if (!card.User) card.User = UserModel{.ScreenName = fighter.name};
      Open<PlayerRow>(place)->Show(card, std::to_string(i + 1) + ".   " + Line(fighter.tally));
    }
  }
  // {"type", "diamond", "reward", "args"}
  void ShowReasons() {
    for (const Json& line : match->result["rewards"].Items()) {
      if (line["reward"].IsNull() && line["diamond"].Int() == 0) continue;
      ItemLook look = LookOf(line["reward"].IsObject() ? FromJson<RewardModel>(line["reward"])
                                                       : RewardModel::CreateDiamond(int(line["diamond"].Int())));
      const auto args = FromJson<std::vector<std::string>>(line["args"].IsArray() ? line["args"] : Json(Json::Array{}));
      look.name = row.reasons(int(line["type"].Int()), args).value_or(look.name);
      auto* slot = Open<ItemSlot>(reasons);
      slot->object.SetSize({100, 120});
      slot->Show(look);
    }
  }
};
const SceneType<BattleEnd> kBattleEnd;

}  // namespace
}  // namespace game
