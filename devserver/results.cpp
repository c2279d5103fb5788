// What a song played alone brings.

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/free_song.h"
#include "devserver/plays.h"
#include "devserver/shop.h"
#include "devserver/songs.h"
#include "models/report.h"

namespace game::devserver {
namespace {

constexpr float kFactors[] = {1.5f, 2, 2.5f, 4, 2.5f, 2, 1.5f};  // of the seven zones under the sliding cursor
constexpr int kFullComboDiamonds = 5;
constexpr int kLoserDiamonds = 1;  // of a match that was sung to its end

const Route report("POST", "/korvandel/result/report", [](const Request& request) {
  const Json& body = request.body;
  const std::string sid = body["sid"].String(), round = body["client_id"].String();
  if (request.Query("rjm") !=
      ReportMark(body["score"].Int(), request.Query("unique_device_id"), request.account, round, sid))
    return Refuse(50, "The report is not sound.");
  if (sid.empty() || round.empty()) return Refuse(50, "The report names no play.");
  const int progress = static_cast<int>(body["progress"].Int());
  Json reply = Count(request, {.round = round,
                               .sid = sid,
                               .mode = body["game_mode"].String(),
                               .score = static_cast<int>(body["score"].Int()),
                               .progress = progress,
                               .won = body["blood"].Int() > 0 && progress >= 100,
                               .full_combo = body["has_full_combo"].Bool(),
                               .report = body});
  return Ok(reply.Set("free", platform::WriteJson(FreeSong(request))));
});

const PlayListener diamonds([](const Request& request, const CountedPlay& play, Json& reply) {
  int won = play.won ? 2 * DifficultyOf(play.sid) + (play.full_combo ? kFullComboDiamonds : 0) : 0;
  if (play.mode == kVersus && !play.won && play.progress == 100) won = kLoserDiamonds;
  Give(request, {RewardModel::CreateDiamond(won)});
  reply.Set("gain_diamond", won);
  Json factors = Json::Array{};
  for (const float factor : kFactors) factors.Add(factor);
  reply.Set("multiple_factors", factors);
});

// The first songs won bring a start to what one owns.
const char* const kFirstGifts[] = {"role midnight_cook", "decor paper_friend", "role deep_diver", "decor boombox"};

struct Gifts {
  static constexpr const char* kKept = "gifts";
  std::map<std::string, bool> songs;  // that have brought one
  size_t given = 0;
  void Json(JsonFields& f) { f("songs", songs)("given", given); }
};

const PlayListener gifts([](const Request& request, const CountedPlay& play, Json& reply) {
  Gifts& mine = request.Mine<Gifts>();
  if (!play.won || play.mode == "adventure" || play.mode == kVersus) return;
  while (mine.given < std::size(kFirstGifts) && Has(request, kFirstGifts[mine.given])) ++mine.given;
  if (mine.given == std::size(kFirstGifts) || !mine.songs.emplace(play.sid, true).second) return;
  AddTo(reply, "rewards", Give(request, {Prize(request, kFirstGifts[mine.given++])}));
});

const Route reward("POST", "/korvandel/result/reward", [](const Request& request) {
  Reported* play = FindPlay(request, request.body["client_id"].String(), request.body["sid"].String());
  const int64_t zone = request.body["factor_index"].Int(-1), won = play ? play->reply["gain_diamond"].Int() : 0;
  if (won == 0 || zone < 0 || zone >= std::ssize(kFactors)) return Refuse(29, "Nothing to multiply.");
  if (play->bonus.IsNull()) {
    const int bonus = static_cast<int>(kFactors[zone] * static_cast<float>(won));
    Give(request, {RewardModel::CreateDiamond(bonus)});
    play->bonus = Json::Object{{"gain_diamond", bonus}};
  }
  return Ok(play->bonus);
});

}  // namespace

bool ComesAsAGift(const Request& request, const std::string& thing) {
  const auto gift = std::ranges::find(kFirstGifts, thing, [](const char* name) { return std::string(name); });
  return gift != std::end(kFirstGifts) && static_cast<size_t>(gift - kFirstGifts) >= request.Mine<Gifts>().given &&
         !Has(request, thing);
}

}  // namespace game::devserver
