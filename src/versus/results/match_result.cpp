// The page after a match of two: who won, how, and what it brought.

#include <algorithm>
#include <array>
#include <cmath>

#include "battle/match.h"
#include "battle/player_card.h"
#include "battle/report.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "models/report_result.h"
#include "net/app_config_manager.h"
#include "online/room.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "playroom/core/timeline.h"
#include "shell/widgets/difficulty.h"
#include "shell/widgets/items.h"
#include "shell/widgets/rewards.h"
#include "social/emoticons/bubble.h"
#include "social/emoticons/likes.h"
#include "solo/favorite_button.h"
#include "solo/results/diamonds.h"
#include "telemetry/tracker.h"
#include "versus/results/result_likes.h"
#include "versus/results/verdict.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

constexpr ConfigKey<int> kNarrowGap{"narrow_win_score_gap", 100};
constexpr float kLowStage = 530, kLowTeam = 0.55f;  // where an advertisement is offered below it
constexpr float kLongestTitle = 700;
constexpr int kArenaSeconds = 20;                             // until a run goes on by itself: others wait
constexpr double kOpeningSeconds = 0.6, kCountSeconds = 1.1;  // of the curtain; of the scores
constexpr InnerHitResult kKinds[] = {InnerHitResult::Perfect, InnerHitResult::Great, InnerHitResult::Good,
                                     InnerHitResult::Miss};

struct Verdict {
  int lead;  // of the player, in whole points
  bool narrow;
  const char* text;
};
Verdict VerdictOf(const Fighter& self, const Fighter& rival) {
  const int lead = LeadOver(rival, self);
  const bool given_up = rival.presence == Presence::Left;
  const bool narrow = !given_up && std::abs(self.tally.score - rival.tally.score) <= kNarrowGap();
  if (lead == 0) return {lead, narrow, TextKey("vs_draw")};
  if (lead > 0) return {lead, narrow, narrow ? TextKey("vs_narrow_win") : TextKey("vs_you_win")};
  return {lead, narrow, narrow ? TextKey("vs_narrow_lose") : TextKey("vs_you_lose")};
}

// By judgement, and what holds that were let go would have brought. No score falls below 0, so misses may have cost
// less than they do; whoever has no points at all reads what he has missed.
using Points = std::array<double, std::size(kKinds) + 1>;
Points PointsOf(const Tally& tally, int full_score, int64_t steps) {
  Points points{};
  const double step = steps > 0 ? static_cast<double>(full_score) / static_cast<double>(steps) : 0;
  double rest = tally.score;
  int judged = 0;
  for (size_t i = 0; i < std::size(kKinds); ++i) {
    points[i] = step * ScoreShare(kKinds[i]) * tally.Count(kKinds[i]);
    judged += tally.Count(kKinds[i]);
    if (kKinds[i] != InnerHitResult::Miss) rest -= points[i];
    else if (tally.score > 0) points[i] = std::clamp(rest, points[i], 0.0);
  }
  points.back() = step * static_cast<double>(std::max<int64_t>(steps - judged, 0));
  return points;
}
// Like the score, without marks between thousands.
std::string InTenths(double points) {
  const long tenths = std::lround(10 * std::abs(points));
  const std::string rest = tenths % 10 ? I18N::Number(static_cast<double>(tenths % 10) / 10, 1).substr(1) : "";
  return (points < 0 && tenths ? "-" : "") + std::to_string(tenths / 10) + rest;
}

class VersusPlayRoomEnd : public View {
  const std::shared_ptr<Match> match = Match::Current;
  Text verdict = ui("verdict"), song = ui("song");
  PlayerCard *left = Open<PlayerCard>(ui("left")), *right = Open<PlayerCard>(ui("right"));
  Text left_score = ui("leftScore"), right_score = ui("rightScore");
  Image share = ui("share");  // the left one's of both scores
  Object stage = ui("stage"), winner = ui("winner"), lines = ui("lines"), lost = ui("lost"), gains = ui("gains"),
         offer = ui("offerPlace");
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
  FavoriteButton* heart = Object(ui("FavoriteButton")).Add<FavoriteButton>();
  ResultDiamondPart* diamonds = object.Add<ResultDiamondPart>();
  Button ok = ui("ok"), like = ui("like");
  EmoticonBubble *left_says = Open<EmoticonBubble>(ui("leftSays")), *right_says = Open<EmoticonBubble>(ui("rightSays"));

  Task<> Start() override {
    SoundManager::Instance().PlayBGM();
    ok.OnClick([this] { Leave(); });
    if (!match || match->fighters.size() < 2) co_return;
    if (match->room.IsNull()) Tracker::Send("battle_mode_game_room", "finished");  // against a record
    Tracker::Send("battle_mode_end_page", "enter");
    Tracker::Send("battle_mode_result_end_result_end_page", "enter");
    Json::Object trace = match->Trace();
    trace.emplace_back("game_result", match->played);
    Tracker::Send("sv_game_result_ending_page", "enter", trace);
    const Fighter &self = match->Self(), &rival = match->fighters[match->shown];
    const bool on_right = self.side != PlayType::Boss;
    const Fighter &at_left = on_right ? rival : self, &at_right = on_right ? self : rival;
    const Verdict outcome = VerdictOf(self, rival);
    Scope likes = HoldLikes(), held;
    if (!Brought().SummonRewards.empty()) held = HoldButtons({ok});
    ShowSong();
    left->Show(at_left, *match);
    right->Show(at_right, *match);
    right->team->LookLeft();
    MakeRoomForOffer();
    OfferFriendship(self, rival, on_right);
    if (outcome.narrow) ShowPoints(at_left, at_right);
    else ShowShares(at_left, at_right);
    verdict = I18N::Text(outcome.text);
    verdict.SetColor(StyleColor(outcome.lead < 0 ? "ink" : "accent"));
    verdict.SetAlpha(0);
    share.SetAmount(0.5f);

    co_await Delay(kOpeningSeconds * 1000);
    co_await Count(at_left.tally, at_right.tally);
    SoundManager::Instance().Play(outcome.lead < 0 ? SoundType::Loss : SoundType::UpLevel);
    ShowVerdict(verdict);
    const Task<> others_like = ShowLikesOf(match);
    if (outcome.lead != 0) Crown(on_right == outcome.lead > 0);
    const Task<> goes_on = GoOn(Brought().ArenaState);
    ShowGains();
    co_await Delay(kVerdict);  // which no like may cover
    likes.Close();
    co_await ShowSummonRewards(Brought().SummonRewards);
    held.Close();
    co_await others_like;
    co_await goes_on;
  }

  Task<> GoOn(std::optional<ArenaPendingInfoModel> arena) {
    if (!arena) co_return;
    const std::string text =
        I18N::Text(arena->Status == ArenaStatus::Continue ? TextKey("arena_round_next") : TextKey("arena_round_end"));
    auto* prize = Open<ItemSlot>(gains);
    prize->object.SetSize({100, 120});
    prize->Show(RewardModel::CreateDiamond(arena->Diamond));
    const int64_t end = AppState::ServerTime() + kArenaSeconds * 1000;
    for (int64_t left = kArenaSeconds; left > 0; left = (end - AppState::ServerTime() + 999) / 1000) {
      ok.SetCaption(text + " (" + std::to_string(left) + ")");
      co_await Delay(200);
    }
    Leave();
  }

  void ShowSong() {
    song = match->stage.Title;
    song.SetWidth(std::min(song.part()->OwnSize().x + 4, kLongestTitle));
    difficulty->Refresh(match->stage.CurrentDifficulty());
    StageModel played;
    played.MetaModel = match->stage;
    played.FavoriteTs = match->detail["favorite_ts"].Int();
    heart->Show(played, "battle_mode_end_page", true);
  }

  // Emoticons above both, a like, a request.
  void OfferFriendship(const Fighter& self, const Fighter& rival, bool on_right) {
    for (EmoticonBubble* bubble : {left_says, right_says}) bubble->Hide();
    NotificationCenter::ShowEmojiMulti.Subscribe(
        this, [=, this, me = self.id](const EmoticonInfoModel& emoticon, const std::string& by) {
          ((by == me) == on_right ? right_says : left_says)->Show(emoticon);
        });
    PlayerRow::Beside(ui("besideSelf"), self.card, "end_page");
    PlayerRow::Beside(ui("besideRival"), rival.card, "end_page");
    LetLike(like, match, rival, "end_page");
  }

  Task<> Count(Tally at_left, Tally at_right) {
    CountUp(left_score, at_left.Points(), kCountSeconds);
    CountUp(right_score, at_right.Points(), kCountSeconds);
    const double sum = at_left.score + at_right.score;
    if (sum > 0) FillTo(share, static_cast<float>(at_left.score / sum), kCountSeconds, Ease::OutCubic);
    co_await Delay(kCountSeconds * 1000);
  }

  void Crown(bool at_right) {
    (at_right ? left : right)->team->SetAct(LineUp::Act::Fail);
    const Object won = (at_right ? right : left)->object.Parent();
    winner.SetPosition({won.Position().x, winner.Position().y});
    winner.SetActive(true);
    winner.SetScale(0.3f);
    ScaleTo(winner, 1, 0.4, Ease::OutCubic);
    (at_right ? right : left)->team->SetAct(LineUp::Act::Cheer);
    const auto grow = [](LineUp* team, float by) {
      ScaleTo(team->object, team->object.Scale() * by, 0.25, Ease::OutCubic);
    };
    LineUp* best = (at_right ? right : left)->team;
    const bool alone = std::ranges::count_if(best->object.Children(), &Object::Active) == 1;
    grow(best, alone ? 1.12f : 1);  // two fill their half already
    grow((at_right ? left : right)->team, 0.88f);
  }

  // How often each judgement came.
  void ShowShares(const Fighter& at_left, const Fighter& at_right) {
    const auto text = [](const Tally& tally, InnerHitResult kind) {
      int all = 0;
      for (const InnerHitResult one : kKinds) all += tally.Count(one);
      const long tenths = all ? std::lround(1000. * tally.Count(kind) / all) : 0;
      return I18N::Number(static_cast<double>(tenths) / 10, tenths % 10 ? 1 : 0) + "%";
    };
    for (size_t i = 0; i < std::size(kKinds); ++i)
      Fill(lines.Child(static_cast<int>(i)), text(at_left.tally, kKinds[i]), text(at_right.tally, kKinds[i]));
  }
  // What each was worth: a close match may have hung on one note.
  void ShowPoints(const Fighter& at_left, const Fighter& at_right) {
    const auto points_of = [this](const Fighter& by) {
      const auto steps = Timeline(match->assets ? match->assets->chart : BeatmapModel(), by.side)
                             .Steps(by.side, by.live || &by == &match->Self());
      return PointsOf(by.tally, match->FullScore(), steps);
    };
    const Points on_left = points_of(at_left), on_right = points_of(at_right);
    for (size_t i = 0; i < on_left.size(); ++i)
      Fill(lines.Child(static_cast<int>(i)), InTenths(on_left[i]), InTenths(on_right[i]));
    lost.SetActive(on_left.back() > 0 || on_right.back() > 0);
  }
  static void Fill(Object line, const std::string& at_left, const std::string& at_right) {
    Text(line.Find("left")) = at_left;
    Text(line.Find("right")) = at_right;
  }

  ReportResultModel Brought() const {
    return FromJson<ReportResultModel>(match->result.IsObject() ? match->result : Json(Json::Object{}));
  }
  void MakeRoomForOffer() {
    const ReportResultModel result = Brought();
    if (!ResultDiamondPart::Offered(result.gainDiamond.value_or(0), result.MultipleFactors)) return;
    offer.SetActive(true);
    stage.SetHeight(kLowStage);
    for (const PlayerCard* card : {left, right}) card->team->object.SetScale(card->team->object.Scale() * kLowTeam);
  }

  void ShowGains() {
    const ReportResultModel result = Brought();
    const int won = result.gainDiamond.value_or(0);
    diamonds->Show(won, won, result.MultipleFactors, 0,
                   Json::Object{{"client_id", match->report_id}, {"sid", match->stage.Sid}, {"aid", match->stage.Aid}});
    for (const RewardModel& reward : MergeByQuantityIgnoreRefer(result.ExtraRewards)) {
      if (!reward.IsValid()) continue;
      auto* slot = Open<ItemSlot>(gains);
      slot->object.SetSize({100, 120});
      slot->Show(reward);
    }
  }

  void Leave() {
    if (!match->leave) return;  // he is on his way; it may come back, when he can't go
    Tracker::Send("battle_mode_end_page", "click_OK");
    SoundManager::Instance().Play(SoundType::Next);
    match->Leave();
  }
};
const SceneType<VersusPlayRoomEnd> kResult;

}  // namespace
}  // namespace game
