// The page after a match of two: who won, how, and what it brought.

#include <algorithm>
#include <cmath>

#include "battle/match.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "models/report_result.h"
#include "net/app_config_manager.h"
#include "online/room.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "playroom/core/timeline.h"
#include "shell/widgets/items.h"
#include "shell/widgets/rewards.h"
#include "solo/difficulty.h"
#include "solo/results/diamonds.h"
#include "social/emoticons/bubble.h"
#include "social/emoticons/likes.h"
#include "social/emoticons/emoticons.h"
#include "telemetry/tracker.h"
#include "versus/hub/player_card.h"

namespace game {
namespace {

constexpr ConfigKey<int> kNarrowGap{"narrow_win_score_gap", 100};
constexpr double kCountSeconds = 1.1;
constexpr InnerHitResult kKinds[] = {InnerHitResult::Perfect, InnerHitResult::Great, InnerHitResult::Good,
                                     InnerHitResult::Miss};

struct Verdict {
  int lead;  // of the player, in whole points
  bool narrow;
  const char* text;
};
Verdict VerdictOf(const Fighter& self, const Fighter& rival) {
  const int lead = self.tally.Points() - rival.tally.Points();
  const bool narrow = std::abs(self.tally.score - rival.tally.score) <= kNarrowGap();
  if (lead == 0) return {lead, narrow, TextKey("vs_draw")};
  if (lead > 0) return {lead, narrow, narrow ? TextKey("vs_narrow_win") : TextKey("vs_you_win")};
  return {lead, narrow, narrow ? TextKey("vs_narrow_lose") : TextKey("vs_you_lose")};
}

std::string OneDecimal(double number) {
  char text[32];
  std::snprintf(text, sizeof text, "%.1f", std::round(number * 10) / 10 + 0.0);  // never "-0"
  const std::string shown = text;
  return shown.ends_with(".0") ? shown.substr(0, shown.size() - 2) : shown;
}

class VersusPlayRoomEnd : public View {
  const std::shared_ptr<Match> match = Match::Current;
  Text verdict = ui("verdict"), song = ui("song");
  PlayerCard *left = Open<PlayerCard>(ui("left")), *right = Open<PlayerCard>(ui("right"));
  Text left_score = ui("leftScore"), right_score = ui("rightScore");
  Image share = ui("share");
  Object lines = ui("lines"), gains = ui("gains"), offer = ui("offerPlace");
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
  ResultDiamondPart* diamonds = object.Add<ResultDiamondPart>();
  Button ok = ui("ok"), like = ui("like");
  EmoticonBubble *left_says = Open<EmoticonBubble>(ui("leftSays")), *right_says = Open<EmoticonBubble>(ui("rightSays"));

  Task<> Start() override {
    SoundManager::Instance().PlayBGM();
    ok.OnClick([this] { Leave(); });
    if (!match || match->fighters.size() < 2) co_return;
    Tracker::Send("battle_mode_end_page", "enter");
    const Fighter &self = match->Self(), &rival = match->fighters[match->shown];
    const Verdict outcome = VerdictOf(self, rival);
    verdict = I18N::Text(outcome.text);
    verdict.SetColor(StyleColor(outcome.lead < 0 ? "ink" : "accent"));
    song = match->stage.Title;
    difficulty->Refresh(match->stage.CurrentDifficulty());
    const bool on_right = self.side != PlayType::Boss;
    const Fighter &at_left = on_right ? rival : self, &at_right = on_right ? self : rival;
    right->team->LookLeft();
    for (EmoticonBubble* bubble : {left_says, right_says}) bubble->Hide();
    NotificationCenter::ShowEmojiMulti.Subscribe(this, [=, this, me = self.id](const EmoticonInfoModel& emoticon, const std::string& by) {
      ((by == me) == on_right ? right_says : left_says)->Show(emoticon);
    });
    PlayerRow::Beside(ui("besideSelf"), self.card, "end_page");
    PlayerRow::Beside(ui("besideRival"), rival.card, "end_page");
    like.OnClick([this, me = self.id, whom = rival.id, live = rival.live] { Like(me, whom, live); });
    Scope likes = HoldLikes();
    Show(at_left, *left, left_score);
    Show(at_right, *right, right_score);
    const double sum = at_left.tally.score + at_right.tally.score;
    share.SetAmount(0.5f);
    if (sum > 0) FillTo(share, static_cast<float>(at_left.tally.score / sum), kCountSeconds, Ease::OutCubic);
    if (outcome.narrow) ShowPoints(at_left, at_right);
    else ShowShares(at_left, at_right);
    SoundManager::Instance().Play(outcome.lead < 0 ? SoundType::Loss : SoundType::UpLevel);
    co_await Delay(kCountSeconds * 1000);
    likes.Close();
    if (outcome.lead != 0) (on_right == outcome.lead > 0 ? left : right)->team->SetAct(LineUp::Act::Fail);
    co_await ShowGains();
  }

  void Show(const Fighter& fighter, PlayerCard& card, Text score) const {
    card.Show(fighter.card, &fighter == &match->Self());
    CountUp(score, fighter.tally.Points(), kCountSeconds);
  }

  void Like(const std::string& me, const std::string& whom, bool live) {
    Tracker::Send("v2_battle_mode_end_page", "click_like");
    SEPlayer::Instance().PlayOneShot("SE_Like_Tap");
    Emoticons::Instance().Like(whom, live ? std::vector{me, whom} : std::vector{me});
    like.SetClickable(false);
  }

  // How often each judgement came.
  void ShowShares(const Fighter& at_left, const Fighter& at_right) {
    const auto text = [](const Tally& tally, InnerHitResult kind) {
      int all = 0;
      for (const InnerHitResult one : kKinds) all += tally.Count(one);
      return all ? OneDecimal(100. * tally.Count(kind) / all) + "%" : "0%";
    };
    for (size_t i = 0; i < std::size(kKinds); ++i)
      Fill(lines.Child(static_cast<int>(i)), text(at_left.tally, kKinds[i]), text(at_right.tally, kKinds[i]));
  }
  // What each was worth: a close match may have hung on one note.
  void ShowPoints(const Fighter& at_left, const Fighter& at_right) {
    // Notes of both sides are the player's at each screen, and nobody's in a record.
    const auto steps_of = [&](const Fighter& by) {
      const PlayType seen_by = by.live ? by.side : match->Self().side;
      return Timeline(match->assets ? match->assets->chart : BeatmapModel(), seen_by).Steps(by.side);
    };
    const auto text = [&](const Fighter& by, InnerHitResult kind) {
      const int64_t steps = steps_of(by);
      const float step = steps > 0 ? static_cast<float>(match->FullScore()) / static_cast<float>(steps) : 0;
      return OneDecimal(step * ScoreShare(kind) * static_cast<float>(by.tally.Count(kind)));
    };
    for (size_t i = 0; i < std::size(kKinds); ++i)
      Fill(lines.Child(static_cast<int>(i)), text(at_left, kKinds[i]), text(at_right, kKinds[i]));
  }
  static void Fill(Object line, const std::string& at_left, const std::string& at_right) {
    Text(line.Find("left")) = at_left;
    Text(line.Find("right")) = at_right;
  }

  Task<> ShowGains() {
    const auto result = FromJson<ReportResultModel>(match->result.IsObject() ? match->result : Json(Json::Object{}));
    offer.SetActive(ResultDiamondPart::Offered(result.gainDiamond.value_or(0), result.MultipleFactors));
    diamonds->Show(result.gainDiamond.value_or(0), result.MultipleFactors, 0,
                   Json::Object{{"client_id", match->id}, {"sid", match->stage.Sid}, {"aid", match->stage.Aid}});
    for (const RewardModel& reward : result.ExtraRewards) {
      auto* slot = Open<ItemSlot>(gains);
      slot->object.SetSize({100, 120});
      slot->Show(reward);
    }
    for (const SummonRewardModel& summoned : result.SummonRewards) co_await ShowRewardsTogether(summoned.Rewards);
  }

  void Leave() {
    Tracker::Send("battle_mode_end_page", "click_OK");
    SoundManager::Instance().Play(SoundType::Next);
    ok.SetClickable(false);
    if (Room* room = Rooms::Instance().Current()) room->Next();
    else Rooms::Instance().BackToTab();
  }
};
const SceneType<VersusPlayRoomEnd> kResult;

}  // namespace
}  // namespace game
