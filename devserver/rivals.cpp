#include "devserver/rivals.h"

#include <cmath>

#include "devserver/content.h"
#include "devserver/factions.h"
#include "devserver/favorites.h"
#include "devserver/guild.h"
#include "devserver/ladder.h"
#include "devserver/names.h"
#include "devserver/people.h"
#include "devserver/prizes.h"

namespace game::devserver {

Rival SingerAt(const Request& request, int height, double skill, const std::string& sid, PlayType side) {
  constexpr int kShowsOff = 10;  // stars from which on singers have name boxes and arrive with an effect
  static std::mt19937 dice{std::random_device{}()};
  const std::string name = kBots[dice() % std::size(kBots)];
  Json user = BotUser(request, name);
  if (height >= kShowsOff) {
    const auto one_of = [&](const char* kind) {
      const std::vector<std::string> all = BundleNames(kind);
      return all[std::hash<std::string>()(name) % all.size()];
    };
    user.Set("name_box", platform::WriteJson(BoxReward(request, one_of("borders")).Box));
    user.Set("entry_effects", Json::Array{platform::WriteJson(EntryEffect(request, one_of("effects"))), Json()});
  }
  return {user, AtHeight(height), Sing(sid, side, skill, dice)};
}

Json Describe(const Request& request, const std::string& match, const Rival& rival) {
  const std::string& sid = rival.performance.sid;
  const PlayType his = rival.performance.role == HitType::BOSS ? PlayType::Boss : PlayType::Bf, side = Other(his);
  const auto guild = GuildOf(request, rival.user["player_id"].String());
  StageMetaModel stage = StageOf(request, sid);
  stage.PlayTypeValue = static_cast<int>(side);
  return MatchPart::AddAll(request, {.sid = sid},
                           Json::Object{{"type", 0},
                                        {"match_id", match},
                                        {"rival_info_v2", Json::Object{{"user", rival.user},
                                                                       {"rank_info", platform::WriteJson(rival.rank)},
                                                                       {"guild", platform::WriteJson(guild)},
                                                                       {"relation", 0},
                                                                       {"world_faction", FactionOf(his)}}},
                                        {"world_faction", FactionOf(side)},
                                        {"player_info", UserOf(request)},
                                        {"stage", platform::WriteJson(stage)},
                                        {"play_type", static_cast<int>(side)},
                                        {"favorite_ts", FavoriteSince(request, sid)},
                                        {"stoken", match},
                                        {"delay", 1000},
                                        {"dummy", Json::Object{{"result_delay", 500}}}});
}

Verdict Compare(int64_t own, int64_t his) {
  if (own == his) return Verdict::Drawn;
  return own > his ? Verdict::Won : Verdict::Lost;
}

Verdict Judge(const Performance& rival, const Json& play) {
  constexpr float kDoubt = 0.05f;  // share of the full score by which two counts of a rival may differ
  const Json& battle = play["battle"];
  if (battle["result_status"].Int() != 0) return Verdict::Lost;  // left in the middle
  const PlayType his_side = rival.role == HitType::BOSS ? PlayType::Boss : PlayType::Bf;
  const Total total = ScoreOf(ChartOf(rival.sid, Other(his_side)), his_side, rival);
  int64_t his = battle["rival_score"].Int();
  const float full = 1000.f * static_cast<float>(DifficultyOf(rival.sid));
  if (std::abs(static_cast<float>(his) - total.score) > kDoubt * full) his = std::lround(total.score);
  return Compare(play["score"].Int(), his);
}

}  // namespace game::devserver
