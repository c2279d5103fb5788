#include "devserver/challenges.h"

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"

namespace game::devserver {
namespace {

constexpr int kBossHp = 40, kCharge = 12;  // strikes until the helmet is open; good hits for each burst

struct Beaten {
  static constexpr const char* kKept = "challenges";
  std::map<std::string, bool> singers;  // by rid
  void Json(JsonFields& f) { f("singers", singers); }
};

const PlayListener count([](const Request& request, const CountedPlay& play, Json& reply) {
  const auto* challenge = std::ranges::find(kChallenges, play.sid, SidOf);
  if (challenge == std::end(kChallenges) || !play.won) return;
  const Json& told = play.report["role_challenge"];
  if (challenge->mode == RoleChallengeMode::Attack && told["rpg_mode"]["boss_hp"].Int() > 0) {
    reply.Set("result", 0);  // he sang to the end, and the helmet is still shut
    return;
  }
  if (request.Mine<Beaten>().singers.emplace(challenge->rid, true).second)
    AddTo(reply, "rewards", Give(request, {PrizeFor(request, challenge->prize)}));
});

}  // namespace

std::optional<RoleChallengePreviewModel> ChallengeOf(const Request& request, const RoleModel& role) {
  const auto* challenge =
      std::ranges::find(kChallenges, role.Rid, [](const Challenge& c) { return std::string(c.rid); });
  if (challenge == std::end(kChallenges)) return std::nullopt;
  constexpr int kSlain = 4, kToTheEnd = 5;
  const bool attack = challenge->mode == RoleChallengeMode::Attack;
  RoleChallengePreviewModel preview{.Role = std::make_shared<RoleModel>(role)};
  if (request.Mine<Beaten>().singers.contains(role.Rid)) preview.State = RoleChallengeState::Complete;
  preview.Challenge = RoleChallengeModel{
      .Sid = SidOf(*challenge),
      .Title = challenge->title,
      .Mode = challenge->mode,
      .WinCondition = Json::Object{{"type", attack ? kSlain : kToTheEnd}, {"value", attack ? kBossHp : 0}}};
  if (attack) preview.Challenge->RPG = std::make_shared<RoleChallengeModel::RPGMode>(kBossHp, kCharge);
  return preview;
}

}  // namespace game::devserver
