#include "versus/ranked/rank_bar.h"

#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "platform/tree/tween.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/widgets/rank_text.h"
#include "telemetry/tracker.h"
#include "versus/hub/last_match.h"
#include "versus/ranked/booster.h"
#include "versus/ranked/claims.h"
#include "versus/ranked/rank_dialogs.h"

namespace game {
namespace {

constexpr int kMostDrawn = 6;  // stars; more are a number
constexpr double kFullBonusSeconds = 2;

Ladder SeasonLadder() { return AppState::Season ? Ladder(AppState::Season->RankRewards) : Ladder(); }

// How far a Master is on the way to Legend, and a Legend on the one to the top. Their stars are counted on.
float WayUp(const Ladder& ladder, const VSRankModel& at) {
  const auto holds = [&](Ranks rank) {
    return static_cast<float>(std::max(ladder.Stars({.Rank = static_cast<int>(rank)}), 1));
  };
  const float stars = static_cast<float>(at.Star), master = holds(Ranks::Master);
  const float legend = std::max(holds(Ranks::Legend) - master, 1.f);
  switch (at.GetRank()) {
    case Ranks::Master: return stars / (master + 1);
    case Ranks::Legend: return (stars - legend) / legend;
    default: return 1;
  }
}

// Another place on the board of the best. One that the server doesn't know is none.
bool MovesOnTheBoard(const VSRankModel& from, const VSRankModel& to) {
  const int before = from.RankNum.value_or(0), after = to.RankNum.value_or(0);
  return to.GetRank() == Ranks::Vantarch && before > 0 && after > 0 && before != after;
}

// The server counts the places of the best; the steps of a match know none.
VSRankModel WithPlace(VSRankModel reached) {
  const VSRankModel now = StandingIn(*AppState::Season);
  if (reached.GetRank() < Ranks::Legend || reached.Rank != now.Rank) return reached;
  reached.RankNum = now.RankNum;
  reached.UpdateTs = now.UpdateTs;
  return reached;
}

Task<> Cheer(Ref<LineUp> team) {
  team->SetAct(LineUp::Act::Cheer);
  co_await Delay(1500);
  if (team) team->SetAct(LineUp::Act::Idle);
}

bool IsLastMatch(const VSSeasonModel& season) {
  return season.RankDiff && !season.LastMatchID().empty() && season.LastMatchID() == LastMatch::ID.Get();
}

}  // namespace

void RankBar::Created() {
  Button(object).OnClick([] { ShowSeasonRewards(); });
  Seasons::Changed.Subscribe(this, [this] {  // a lost one waits for its step
    const int shown = ShownStanding::Load().shields;
    if (AppState::Season->StarShield >= shown) DrawShields(shown);
  });
}

void RankBar::Refresh(std::function<Scope()> busy) {
  again_ = true;
  if (run_.Ended()) run_ = Run(std::move(busy));
}

Task<> RankBar::Run(std::function<Scope()> busy) {
  const Scope held = busy();
  while (std::exchange(again_, false)) {
    if (co_await ShowWay()) co_await OfferBooster();
    co_await VersusClaims::HandOut(object);
    co_await ShowPopups(*this, {Popup::Versus});
    PlayerPrefsSaveManager::Save();
  }
}

Task<> RankBar::UntilSeen() {
  co_await Until([this] { return object.ActiveInTree(); });
}

// Saved when all of it was seen: whoever leaves before sees it again. False: there was no match to tell of.
Task<bool> RankBar::ShowWay() {
  const auto season = AppState::Season;
  const ShownStanding before = ShownStanding::Load(), now{StandingIn(*season), season->StarShield};
  const bool replays = before.Known() && IsLastMatch(*season);
  if (replays) {
    Draw(before.rank, before.shields);
    co_await Delay(1000);
    for (const RankStep& step : Replay(before, *season, SeasonLadder())) co_await Show(step);
  } else {
    shown_ = before.rank;
  }
  co_await UntilSeen();
  const auto runs = [&] { return AppState::SeasonID() == season->SeasonID; };
  if (runs()) {
    const VSRankModel seen = shown_;
    Draw(now.rank, now.shields);
    const bool tells = before.Known() || now.rank.GetRank() >= Ranks::Legend;  // the best hear it on a new device, too
    if (tells && (ChangesLevel(seen, now.rank) || MovesOnTheBoard(seen, now.rank)))
      co_await ShowRankChange(seen, now.rank);
  }
  if (!runs()) co_return co_await ShowWay();  // a new one has begun meanwhile
  now.Save();
  LastMatch::ID = "";
  PlayerPrefsSaveManager::Save();  // the game may end at any time
  co_return replays;
}

Task<> RankBar::OfferBooster() {
  co_await UntilSeen();
  if (!StarBooster::Offered() || !co_await StarBooster::Boost()) co_return;
  const auto season = AppState::Season;
  ShownStanding shown = ShownStanding::Load();
  VSSeasonModel extra = *season;
  if (extra.RankDiff) extra.RankDiff->Star = 0;  // these were shown with the match
  extra.Record = VSRecordModel{.RankInfo = shown.rank};
  for (const RankStep& step : Replay(shown, extra, SeasonLadder())) co_await Show(step);
  if (AppState::SeasonID() != season->SeasonID) {  // a new one has begun meanwhile
    co_await ShowWay();
    co_return;
  }
  shown.rank = shown_;
  shown.Save();
}

// --- one step ---

Task<> RankBar::Show(RankStep step) {
  co_await UntilSeen();
  const VSRankModel before = shown_;
  switch (step.kind) {
    case RankStep::Revived:
      Tracker::Send("v2_battle_mode_rank_revive", "revive_success");
      co_await ShowRevival();
      break;
    case RankStep::Fallen:
      Tracker::Send("v2_battle_mode_rank_revive", "revive_fail");
      co_await ShowLostHeart(0, before.MaxHeart.value_or(3));
      break;
    case RankStep::HeartLost: co_await ShowLostHeart(*step.after.CurrentHeart, step.after.MaxHeart.value_or(3)); break;
    case RankStep::ShieldSpent: co_await Guard(before.Star); break;
    case RankStep::Star:
      if (ChangesLevel(before, step.after)) step.after = WithPlace(step.after);
      co_await ChangeStars(before, step.after);
      break;
    case RankStep::Bonus: {
      const float to = static_cast<float>(step.after.BonusPoint) / 100,
                  from = static_cast<float>(before.BonusPoint % 100) / 100;
      bonus.SetAmount(from);
      co_await FillTo(bonus, to, kFullBonusSeconds * std::max(to - from, 0.05f), Ease::Linear);
      if (to >= 1) bonus.SetAmount(0);
      break;
    }
  }
  shown_ = step.after;
}

Task<> RankBar::ChangeStars(VSRankModel before, VSRankModel after) {
  const bool up = after.IsAbove(before);
  const bool drawn = stars.Active() && !ChangesLevel(before, after);
  SoundManager::Instance().Play(up ? SoundType::UpStar : SoundType::DownStar);
  if (drawn) {
    const Object star = stars.Child(std::max(before.Star, after.Star) - 1).Find("lit");
    star.SetActive(true);
    if (up && team) co_await FlyFromTheTeam(star);
    co_await ScaleTo(star, 1.5f, 0.2).Next(ScaleTo(star, up ? 1 : 0, 0.2));
    star.SetScale(1);
  }
  const int shields_left = AppState::Season->StarShield;
  Draw(after, shields_left);
  if (!ChangesLevel(before, after)) co_return co_await Delay(400);
  co_await UntilSeen();
  co_await ShowRankChange(before, after);
}

// It was won by those who stand above.
Task<> RankBar::FlyFromTheTeam(Object star) {
  const Vec2 home = star.Position(), chest{0, team->object.Size().y * 0.32f};
  star.SetWorldPosition(team->object.ToWorld() * (Vec2{0, team->object.LocalRect().y} + chest));
  star.SetScale(3.4f);
  co_await MoveTo(star, home, 0.35, Ease::InOutQuad).With(ScaleTo(star, 1, 0.35, Ease::InOutQuad)).After(0.25);
  Cheer(team);
}

Task<> RankBar::Guard(int star) {  // a shield holds the star that would go out
  name = I18N::Text("vs_shield_held");
  SoundManager::Instance().Play(SoundType::DownStar);
  const bool drawn = stars.Active() && star > 0;
  guard.SetWorldPosition((drawn              ? stars.Child(star - 1)
                          : counted.Active() ? counted.Child(0)
                                             : stars.Child(0))
                             .WorldPosition());
  guard.SetActive(true);
  guard.SetAlpha(1);
  guard.SetScale(0);
  co_await ScaleTo(guard, 0.9f, 0.2, Ease::OutCubic).Next(ScaleTo(guard, 0.7f, 0.15)).Hold(0.9);
  DrawShields(AppState::Season->StarShield);
  co_await FadeTo(guard, 0, 0.3).With(ScaleTo(guard, 1.1f, 0.3));
  guard.SetActive(false);
  name = RankText(shown_);
}

// --- a standing as it is ---

void RankBar::Draw(const VSRankModel& standing, int shields_left) {
  shown_ = standing;
  rank->Show(standing);
  name = RankText(standing);
  const VSRecordModel played = AppState::Season->Record.value_or(VSRecordModel());
  record = I18N::TextWithArgs("vs_record", {std::to_string(played.Wins), std::to_string(played.Fails)});
  record.SetActive(played.Wins + played.Fails > 0);
  const Ladder ladder = SeasonLadder();
  const int of = ladder.Stars(standing);
  const bool drawn = of > 0 && of <= kMostDrawn;
  stars.SetActive(drawn);
  counted.SetActive(!drawn);
  count = std::to_string(std::max(standing.Star, 0));
  if (drawn) DrawStars(standing.Star, of);
  bonus.SetAmount(static_cast<float>(standing.BonusPoint) / 100);
  way.SetAmount(WayUp(ladder, standing));
  DrawShields(shields_left);
  heart.SetActive(standing.CurrentHeart.value_or(0) > 0);
  hearts = "×" + std::to_string(standing.CurrentHeart.value_or(0));
}

void RankBar::DrawShields(int left) {
  shield.SetActive(left > 0);
  shields = "×" + std::to_string(left);
}

void RankBar::DrawStars(int lit, int of) {
  while (stars.ChildCount() < of) MakeLayout("RankStar", stars);
  for (int i = 0; i < stars.ChildCount(); ++i) {
    const Object star = stars.Child(i);
    star.SetActive(i < of);
    star.Find("lit").SetActive(i < lit);
  }
}

}  // namespace game
