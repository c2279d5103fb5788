#include "versus/results/battle_end.h"

#include <algorithm>

#include "battle/goal.h"
#include "battle/player_card.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "models/report_result.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "shell/widgets/items.h"
#include "shell/widgets/rewards.h"
#include "social/emoticons/likes.h"
#include "solo/results/diamonds.h"
#include "telemetry/tracker.h"
#include "versus/results/result_likes.h"
#include "versus/results/verdict.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

constexpr size_t kCards = 3;
constexpr float kRow = 104, kHighRow = 176;                 // with the space below it
constexpr double kOpening = 600;                            // ms, of the curtain
constexpr double kCount = 0.8, kSlide = 0.4;                // s, of a score, of a row
constexpr float kAside = 1.2f;                              // widths, from where rows come
constexpr float kLowest = 380, kStep = 44, kTallest = 430;  // of the steps, and of who stands on them

constexpr float kLike = 150;  // how far down a like reaches

bool StandsWithPlayer(int reason) { return reason == 8 || reason == 12; }  // and has no line of its own

const BattleEndRow kOthers{PlayMode::Stage, "battle_end_page", {"battle_reward"}};

// Small, with its number beside it.
void Give(Object row, const RewardModel& reward) {
  const Object gift = MakeLayout("EndGift", row);
  ItemLook look = LookOf(reward);
  const Text count(gift.FindBelow("count"));
  count.SetActive(look.count.has_value());
  if (look.count) count = std::to_string(*std::exchange(look.count, std::nullopt));
  look.name = "";
  Open<ItemSlot>(gift.FindBelow("slot"))->Show(look);
}

// One who was there: a card on a step while they are few, else a row. Both have the same widgets.
class Singer : public View {
 public:
  void Show(std::shared_ptr<Match> match, const Fighter& fighter, int number, const char* page) {
    made = fighter.tally;
    card->Show(fighter.card, &fighter == &match->Self(), 1);
    place = std::to_string(number);
    place.Parent().SetGraphicColor(StyleColor(number == 1 ? "accent" : "pressed"));
    place.SetColor(StyleColor(number == 1 ? "on_accent" : "ink"));
    side.SetColor(ColorOf(*match, fighter.side));
    score = "0";
    for (const auto& [text, judged] :
         {std::pair(perfect, InnerHitResult::Perfect), std::pair(great, InnerHitResult::Great),
          std::pair(good, InnerHitResult::Good), std::pair(miss, InnerHitResult::Miss)})
      text.SetText(std::to_string(made.Count(judged)));
    LetLike(like, match, fighter, page);
    PlayerRow::Beside(beside, fighter.card, page);
  }
  void Count() const { CountUp(score, made.Points(), kCount); }
  void Say(const EmoticonInfoModel& emoticon) const { card->Say(emoticon); }
  void Cheer(bool won) const { card->team->SetAct(won ? LineUp::Act::Cheer : LineUp::Act::Fail); }
  void Take(const RewardModel& reward) const { Give(gifts, reward); }

 private:
  PlayerCard* card = object.Add<PlayerCard>();
  Text place = ui("place"), score = ui("score");
  Text perfect = ui_if("perfect"), great = ui_if("great"), good = ui_if("good"), miss = ui_if("miss");  // not in rows
  Image side = ui("side");
  Object beside = ui("beside"), gifts = ui("gifts");
  Button like = ui("like");
  Tally made;
};

class BattleEnd : public View {
  const std::shared_ptr<Match> match = Match::Current;
  const BattleEndRow& row = BattleEndRow::Find(match->mode) ? *BattleEndRow::Find(match->mode) : kOthers;
  const char* const page = row.against_player && PlayerIsBoss() ? row.against_player : row.page;
  Text verdict = ui("verdict"), song = ui("song");
  Object players = ui("players"), conditions = ui("conditions"), reasons = ui("reasons"), more = ui("more"),
         winner = ui("winner");
  Button ok = ui("ok");
  std::map<std::string, Singer*> singers;  // by player
  bool steps = false;                      // they stand there; else in rows

  bool PlayerIsBoss() const {
    return std::ranges::any_of(match->fighters,
                               [](const Fighter& f) { return f.side == PlayType::Boss && !f.id.empty(); });
  }

  Task<> Start() override {
    const auto result = FromJson<ReportResultModel>(match->result.IsObject() ? match->result : Json(Json::Object{}));
    Scope likes = HoldLikes();
    SoundManager::Instance().PlayBGM();
    Track("enter");
    ok.OnClick([this] {
      if (!match->leave) return;  // he is on his way; it may come back, when he can't go
      Track("click_OK");
      SoundManager::Instance().Play(SoundType::Next);
      match->Leave();
    });
    const bool won = row.won ? row.won(*match) : match->result["result"].Int() != 0;
    song = match->stage.Title;
    const std::string own_words = row.verdict ? row.verdict(*match, won) : "";
    verdict = own_words.empty() ? I18N::Text(won ? "vs_you_win" : "vs_next_time") : own_words;
    verdict.SetColor(StyleColor(won ? "accent" : "ink"));
    verdict.SetAlpha(0);
    ShowConditions();
    if (row.add) row.add(more, *match);
    const Rewards own = ShowReasons();
    GiveRoom();
    const bool asks = won && row.ask;
    Scope held;
    if (asks || !result.ExtraRewards.empty() || !result.SummonRewards.empty()) held = HoldButtons({ok, more});
    ShowPlayers(own);
    NotificationCenter::ShowEmojiMulti.Subscribe(this,
                                                 [this](const EmoticonInfoModel& emoticon, const std::string& by) {
                                                   if (const auto singer = singers.find(by); singer != singers.end())
                                                     singer->second->Say(emoticon);
                                                 });

    co_await Delay(kOpening);
    if (match->mode == PlayMode::BossFight && !PlayerIsBoss()) SEPlayer::Instance().PlayOneShot("SE_BossFight_End");
    const Task<> others_like = ShowLikesOf(match);
    if (!steps) co_await SlideIn();
    else
      for (const auto& [id, singer] : singers) singer->Count();
    co_await Delay(1000 * kCount);
    co_await Reveal(won);
    co_await Delay(kVerdict);  // which no like may cover
    likes.Close();
    co_await ShowRewardsTogether(MergeByQuantityIgnoreRefer(result.ExtraRewards));
    co_await ShowSummonRewards(result.SummonRewards);
    if (asks) co_await row.ask(more);
    held.Close();
    co_await others_like;
  }
  void Track(const char* label) const { Tracker::Send(std::string("v2_battle_mode_") + page, label); }

  void ShowConditions() const {
    for (const auto& [text, met] : Reached(*match)) {
      const Object line = MakeLayout("EndCondition", conditions);
      Text(line.FindBelow("what")) = text;
      line.FindBelow("met").SetActive(met);
      line.FindBelow("missed").SetActive(!met);
    }
  }

  // {"type", "diamond", "reward", "args"}: a line for each reason. Brings what stands with the player instead.
  Rewards ShowReasons() const {
    Rewards own;
    std::vector<std::pair<std::string, Rewards>> lines;
    for (const Json& given : match->result["rewards"].Items()) {
      const auto type = static_cast<int>(given["type"].Int()), diamonds = static_cast<int>(given["diamond"].Int());
      if (!given["reward"].IsObject() && diamonds == 0) continue;
      const auto reward = diamonds ? RewardModel::CreateDiamond(diamonds) : FromJson<RewardModel>(given["reward"]);
      if (StandsWithPlayer(type)) {
        own.push_back(reward);
        continue;
      }
      const Json& args = given["args"];
      const std::string text =
          row.reasons(type, args.IsArray() ? FromJson<std::vector<std::string>>(args) : std::vector<std::string>())
              .value_or(LookOf(reward).name);
      const auto known = std::ranges::find(lines, text, &std::pair<std::string, Rewards>::first);
      if (known == lines.end()) lines.push_back({text, {reward}});
      else known->second.push_back(reward);
    }
    for (const auto& [text, rewards] : lines) {
      const Object line = MakeLayout("EndReason", reasons);
      Text(line.FindBelow("what")) = text;
      for (const RewardModel& reward : MergeByQuantityIgnoreRefer(rewards)) Give(line.FindBelow("gifts"), reward);
    }
    return own;
  }

  // The players get what all else leaves.
  void GiveRoom() const {
    const auto height = [](const Object& column) {
      float all = 0;
      for (const Object& line : column.Children()) all += line.Size().y + 8;
      return all;
    };
    const float below = height(more), last = height(reasons);
    reasons.SetEdges(0, 0, 0, -last);
    more.SetEdges(0, last, 0, -last - below);
    players.SetEdges(0, last + below + 16, 0, height(conditions) + 16);
  }

  // By the server's word, else by points. Some share a place.
  std::vector<std::pair<int, const Fighter*>> Places() const {
    std::vector<std::pair<int, const Fighter*>> places;
    for (const Fighter* fighter : Standing(*match)) {
      if (fighter->id.empty()) continue;  // the computer
      const bool shared = !places.empty() && places.back().second->tally.Points() == fighter->tally.Points();
      int place = shared ? places.back().first : static_cast<int>(places.size()) + 1;
      for (const Json& made : match->result["scores"].Items())
        if (made["player_id"].String() == fighter->id) place = static_cast<int>(made["rank"].Int(place));
      places.emplace_back(place, fighter);
    }
    std::ranges::stable_sort(places, {}, &std::pair<int, const Fighter*>::first);
    return places;
  }

  // The best in the middle, on the highest step. More than three stand in rows.
  void ShowPlayers(const Rewards& own) {
    const auto standing = Places();
    steps = standing.size() <= kCards;
    const Vec2 all = players.Size();
    const float high = std::clamp(all.y / float(standing.size()), kRow, kHighRow);
    const float scale = std::min(1.f, all.y / (high * float(standing.size())));
    for (size_t i = 0; i < standing.size(); ++i) {
      const auto& [number, fighter] = standing[i];
      const Object place = MakeLayout(steps ? "EndCard" : "EndRow", players);
      if (steps) {
        constexpr float kPlaces[] = {0, -1, 1};
        const float step = kLowest + kStep * float(std::clamp(int(kCards) + 1 - number, 1, int(kCards))),
                    shift = standing.size() == 2 ? 0.5f : 0;
        place.SetPosition({(kPlaces[i] + shift) * all.x / float(kCards), 0});
        place.Find("step").SetHeight(step);
        const float above = std::max(64.f, all.y - step - kTallest);  // their heads
        place.Find("team").SetEdges(0, step - 28, 0, above);
        place.Find("you").SetPosition({0, 28 - above});
      } else {
        place.SetSize({all.x / scale, high - 8});
        place.SetScale(scale);
        place.SetPosition({all.x * kAside, scale * high * (float(standing.size() - 1) / 2 - float(i))});
      }
      auto* singer = place.Add<Singer>();
      singer->Show(match, *fighter, number, page);
      if (fighter == &match->Self())
        for (const RewardModel& reward : own) singer->Take(reward);
      singers[fighter->id] = singer;
    }
    if (!steps) return;
    const float free = all.y - (kLowest + kStep * float(kCards)) - kTallest - 64;  // above all heads
    conditions.SetPosition(conditions.Position() - Vec2{0, std::clamp(free, 0.f, kLike)});
  }

  // From the last to the first, and the best take their time.
  Task<> SlideIn() const {
    const auto rows = players.Children();
    for (size_t i = rows.size(); i-- > 0;) {
      SEPlayer::Instance().PlayOneShot("SE_Worldboss_Rank");
      MoveXTo(rows[i], 0, kSlide, Ease::OutCubic);
      rows[i].Get<Singer>()->Count();
      co_await Delay(i < kCards ? 400 : 160);
    }
  }

  Task<> Reveal(bool won) {
    SoundManager::Instance().Play(won ? SoundType::UpLevel : SoundType::Loss);
    ShowVerdict(verdict);
    winner.SetActive(won);
    winner.SetScale(0.3f);
    ScaleTo(winner, 1, 0.4, Ease::OutCubic);
    for (const Fighter& fighter : match->fighters)
      if (const auto singer = singers.find(fighter.id); singer != singers.end())
        singer->second->Cheer(won == (fighter.side == match->Self().side));
    for (const Object& line : reasons.Children()) {
      line.SetAlpha(0);
      FadeTo(line, 1, 0.2);
    }
    co_await Delay(400);
  }
};
const SceneType<BattleEnd> kBattleEnd;

}  // namespace
}  // namespace game
