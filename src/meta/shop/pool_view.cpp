#include "meta/shop/pool_view.h"

#include <algorithm>
#include <array>

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "meta/shop/draw_button.h"
#include "net/app_config_manager.h"
#include "roles/own_roles_manager.h"
#include "shell/widgets/diamond_bar.h"
#include "shell/widgets/rewards.h"
#include "songs/pictures.h"
#include "telemetry/ad_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

using Type = LotteryModelV2::LotteryType;

constexpr const char* kBadges[] = {"warn", "super", "good"};  // of raised chances, by their style

struct PoolFace {  // where the pool has no title or no picture of its own, its best prizes lend theirs
  std::string title;
  CoverModel cover;
  std::string stars;
};
PoolFace FaceOf(const LotteryModelV2& pool) {
  PoolFace face{pool.Title, pool.CoverImage.value_or(CoverModel())};
  if (pool.CoverImage && !face.title.empty()) return face;
  for (const ProbabilitiesModel& prize : pool.Probabilities) {
    const auto best = std::ranges::find_if(prize.Rewards, [](const RewardModel& reward) {
      const auto rarity = reward.Role ? reward.Role->RarityV2() : std::nullopt;
      return rarity == RarityV2Type::Super || rarity == RarityV2Type::Ultra;
    });
    if (best == prize.Rewards.end()) continue;
    const RoleModel role = OwnRolesManager::Instance().ConstructRewardedRoleForDisplay(*best).value_or(*best->Role);
    if (face.title.empty())
      face.title = AppConfigManager::Plain() ? I18N::Text("raffle_title")
                   : role.Title.empty()      ? I18N::Text("rare_bf")
                                             : role.Title;
    if (!pool.CoverImage) face.cover = role.Icon;
    face.stars = role.RarityV2() == RarityV2Type::Ultra ? "★★★" : "★★";
  }
  return face;
}

void Paint(Object object, const std::string& color) {  // a wrong one leaves the panel's own
  try {
    if (!color.empty()) object.SetGraphicColor(LayoutValue{color}.ToColor());
  } catch (const std::invalid_argument&) {}
}

bool OffersAd(const LotteryModelV2& pool) {
  const int64_t since = UnixTimeMs() - HintTagHelper::LastLotteryADTs(pool.ID);
  return ADHelper::IsReady(ADPlacement::manual) &&
         (pool.AdInterval == 0 || (pool.AdInterval > 0 && since > pool.AdInterval));
}

bool HasAll(const LotteryModelV2& pool) {
  return pool.Rotate ? pool.Rotate->HasObtainedAll() : !pool.Probabilities.empty() && pool.CheckHasAll();
}

// One view for each entry, made when it is first needed.
template <class V>
void Fill(Object parent, size_t count, auto show) {
  if (!parent) return;  // the layout doesn't show them
  for (int i = 0; i < std::max(parent.ChildCount(), static_cast<int>(count)); ++i) {
    V* view = i < parent.ChildCount() ? parent.Child(i).Get<V>() : Open<V>(parent);
    view->object.SetActive(i < static_cast<int>(count));
    if (view->object.Active()) show(*view, i);
  }
}

}  // namespace

Task<> Showcase::Reveal(std::vector<Won> won) {
  SEPlayer::Instance().PlayOneShot("SE_Draw");
  return OpenGifts(RewardsOf(won));
}

Rewards RewardsOf(const std::vector<Won>& won) {
  Rewards rewards;
  for (const Won& one : won) rewards.push_back(one.reward);
  return rewards;
}

bool IsOwned(const RoleModel& role) {
  return std::ranges::any_of(std::array{AniTypes::BF, AniTypes::Gf, AniTypes::Death}, [&](AniTypes type) {
    const auto owned = OwnRolesManager::Instance().GetAniListByType(type);
    return std::ranges::any_of(owned, [&](const OwnRole& own) { return own->Role.Rid == role.Rid; });
  });
}

void PoolView::Created() {
  const std::vector<Showcase*> own = object.AllBelow<Showcase>();  // still hidden with its dialog
  showcase_ = own.empty() ? object.Add<Showcase>() : own.front();
  adButton.SetTask([this] { return DrawForAd(); });
  oddsButton.OnClick([this] {
    Trace(&PoolKind::odds);
    if (const auto* pool = source_->Pool(pool_)) ShowOdds(pool->Probabilities);
  });
  allButton.OnClick([this] {
    Trace(&PoolKind::all);
    if (const auto* pool = source_->Pool(pool_)) ShowPrizesOf(*pool);
  });
  openButton.OnClick([this] { ShowPool(pool_); });
  if (diamonds) Open<DiamondBar>(diamonds);
}

void PoolView::Show(std::string pool, PoolSource& source) {
  pool_ = std::move(pool);
  source_ = &source;
  Refresh();
}

void PoolView::Refresh() {
  if (drawing_ || !source_ || !showcase_) return;
  const LotteryModelV2* pool = source_->Pool(pool_);
  object.SetActive(pool && !pool->IsExpired(AppState::ServerTime()));
  if (!object.Active()) return Over();

  const PoolFace face = FaceOf(*pool);
  title = face.title;
  Pictures::Load(cover, face.cover);
  stars = face.stars;
  about = AppConfigManager::Plain() ? I18N::Text("raffle_about") : pool->Description;
  about.SetActive(!pool->Expiration || !left);
  // Where one time has room, it is that of the prizes if they change.
  const bool renews = !next && pool->Rotate && pool->Type == Type::VSLegacyPremium;
  left.SetActive(renews || pool->Expiration);
  const auto ended = [this] {  // nothing can be drawn until the next prizes are there
    payments.SetActive(false);
    adButton.SetActive(false);
    source_->Renew();
  };
  if (renews) left.Until(pool->Rotate->Expiration, TextKey("shop_next_period"), TextKey("draw_over"), ended);
  else if (left.Active()) left.Until(*pool->Expiration, TextKey("day_left_draw"), TextKey("draw_over"), ended);
  next.SetActive(pool->Rotate.has_value());
  if (next.Active()) next.Until(pool->Rotate->Expiration, TextKey("shop_next_period"), "", ended);
  badge = pool->DisplayProbabilityUp;
  badge.Parent().SetActive(!pool->DisplayProbabilityUp.empty());
  badge.Parent().SetGraphicColor(StyleColor(kBadges[std::clamp<size_t>(pool->ProbabilityUpStyle, 0, 2)]));
  const auto colors = pool->ColorConfig.value_or(LotteryModelV2::ColorsConfig());
  Paint(ground, colors.BgColor);
  Paint(rim, colors.EdgeColor);
  Paint(title, colors.TitleColor);

  showcase_->Show(*pool);
  running.SetActive(!HasAll(*pool));
  finished.SetActive(HasAll(*pool));
  ShowProgress(*pool);
  payments.SetActive(true);
  Fill<DrawButton>(payments, pool->Payments.size(), [&](DrawButton& button, int i) {
    button.Show(pool->Payments[i], pool->CanUseBFTicket, [this](PaymentModel payment) { return Draw(payment); });
  });
  adButton.SetActive(OffersAd(*pool) && !HasAll(*pool));
}

void PoolView::ShowProgress(const LotteryModelV2& pool) {
  Fill<GuaranteeBar>(progresses, pool.Progresses.size(),
                     [&](GuaranteeBar& bar, int i) { bar.Show(pool.Progresses[i]); });
  guarantees.SetTakesTouches(pool.Progresses.size() > 2);  // else the page scrolls there, too
  const ProgressModel last = pool.Progresses.empty() ? ProgressModel() : pool.Progresses.back();
  const int draws = last.Guarantee - last.Progress;
  promise = pool.Progresses.empty() || last.Status != 0
                ? ""
                : I18N::TextWithArgs(draws == 1 ? TextKey("drawX_get_sbf_onetime") : TextKey("drawX_get_sbf"),
                                     {std::to_string(draws)});
}

Task<> PoolView::DrawForAd() {
  Tracker::Send("v2_market_animation_list", "bf_ad_draw");
  if (co_await ADHelper::Watch(ADPlacement::manual)) co_await Draw({.Guess = 1, .PType = PType::AD});
}

Task<> PoolView::Draw(PaymentModel payment) {
  if (std::exchange(drawing_, true)) co_return;
  const Scope done([self = Ref<PoolView>(this)] {
    if (self) self->drawing_ = false;
  });
  const auto finished = [this] {  // a rotation goes on until all of it is won
    const LotteryModelV2* pool = source_->Pool(pool_);
    return pool && !pool->Rotate && pool->IsFinished();
  };
  const bool before = finished();
  Trace(payment.Guess > 1 ? &PoolKind::ten : &PoolKind::one);
  const std::vector<Won> won = co_await source_->Draw(pool_, payment);
  if (!won.empty()) co_await showcase_->Reveal(won);
  drawing_ = false;
  Refresh();
  if (!before && finished()) {
    auto* hint = DialogTool::CreateObtainedAllBoardRewardHintDialog();
    hint->ShowWithOKSE();
    co_await hint->WaitForDismiss();
    Over();
  }
  if (!won.empty()) source_->Revealed();
}

void PoolView::Trace(const char* PoolKind::* label) const {
  const LotteryModelV2* pool = source_->Pool(pool_);
  const PoolKind* kind = pool ? PoolKind::Of(pool->Type) : nullptr;
  if (kind && kind->*label) Tracker::Send(kind->event, kind->*label);
}

}  // namespace game
