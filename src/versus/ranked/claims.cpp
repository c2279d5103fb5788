#include "versus/ranked/claims.h"

#include <algorithm>
#include <vector>

#include "models/season.h"
#include "net/network_helper.h"
#include "shell/places.h"
#include "shell/purse.h"
#include "shell/season.h"
#include "shell/widgets/rewards.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

constexpr auto kMailbox = "/korvandel/battle/mailbox/mail";

struct Mail {
  enum Look : int { Plain, Season, TopRank };
  std::string id, text;
  game::Rewards rewards;  // that it announces
  Look look = Plain;
  void Json(JsonFields& f) { f.Vital("mail_id", id)("description", text)("rewards", rewards)("display_type", look); }
};
struct Mails {
  std::vector<Mail> mails;
  void Json(JsonFields& f) { f("mails", mails); }
};
std::vector<Mail> waiting;  // as fetched last, which may be while one of them is shown

// What was shown is shown again only if something else comes. None: it waits.
Task<std::optional<Rewards>> Claim(Rewards announced, Order order) {
  const auto got = co_await Purse::Instance().Post(std::move(order));
  if (!got) co_return std::nullopt;
  if (!PiecewiseSame(got->rewards, announced)) co_await ShowRewards(got->rewards);
  co_return got->rewards;
}

Task<> ClaimMails(Object tab) {
  while (!waiting.empty() && AtATab(tab)) {
    const Mail mail = waiting.front();
    const bool announces = mail.look == Mail::Season || mail.look == Mail::TopRank;  // there may be others one day
    const Rewards announced = announces ? mail.rewards : Rewards();
    if (mail.look == Mail::TopRank) co_await ShowSummonRewards({{.Rewards = announced, .Description = mail.text}});
    else if (!announced.empty()) co_await ShowRewardsTogether(announced);
    if (!AtATab(tab)) co_return;
    if (!co_await Claim(announced, {.path = kMailbox, .body = Json::Object{{"mail_id", mail.id}}})) co_return;
    std::erase_if(waiting, [&](const Mail& same) { return same.id == mail.id; });
  }
}

// The first claim settles all that belong to one standing.
void Settle(std::vector<VSRankRewardModel>& rewards, VSRankModel at) {
  for (VSRankRewardModel& same : rewards)
    if (same.RankInfo.Rank == at.Rank && same.RankInfo.Level == at.Level && same.RankInfo.Star == at.Star)
      same.Status = VSRankRewardModel::RewardStatus::Received;
}

Task<> ClaimRanks(Object tab) {
  if (!AppState::Season) co_return;
  const int season = AppState::SeasonID();
  // What is left of a season that ends comes by mail.
  const auto there = [=] { return AtATab(tab) && AppState::SeasonID() == season; };
  std::vector<VSRankRewardModel> rewards = AppState::Season->RankRewards;
  for (const VSRankRewardModel& reward : rewards) {
    const VSRankModel& at = reward.RankInfo;
    if (reward.Status != VSRankRewardModel::RewardStatus::Unreceived || at.Rank <= 0) continue;
    if (!there()) co_return;
    co_await ShowRewardsTogether(reward.Rewards);
    if (!there()) co_return;
    const Json body = Json::Object{{"season_id", season}, {"type", 0}, {"rank", at.Rank}, {"level", at.Level}};
    const auto got = co_await Claim(reward.Rewards, {.path = "/korvandel/battle/reward", .body = body});
    if (!got || got->empty()) co_return;
    Settle(rewards, at);
    Seasons::Change([&](VSSeasonModel& now) {
      if (now.SeasonID == season) Settle(now.RankRewards, at);
    });
  }
}

}  // namespace

Task<> VersusClaims::FetchMails() {
  Mails fetched = co_await NetworkHelper::TrySimpleGetRequestAsync<Mails>(kMailbox);
  std::ranges::stable_sort(fetched.mails, {}, &Mail::look);
  waiting = std::move(fetched.mails);
}

Task<> VersusClaims::HandOut(Object tab) {
  co_await ClaimMails(tab);
  co_await ClaimRanks(tab);
}

}  // namespace game
