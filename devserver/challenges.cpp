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
  if (challenge == std::end(kChallenges)) return;
  const Json& left = play.report["role_challenge"]["rpg_mode"]["boss_hp"];
  const bool attack = challenge->mode == RoleChallengeMode::Attack;  // only the helmet counts, not the song's end
  const bool won = attack ? left.Int(1) <= 0 : play.won;
  reply.Set("result", won ? 1 : 0);
  if (!won) return;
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
