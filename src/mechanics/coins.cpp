#include "mechanics/coins.h"

#include <algorithm>

#include "battle/holiday_coins.h"
#include "battle/load.h"
#include "foundation/exceptions.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/gods.h"
#include "platform/tree/tween.h"
#include "shell/purse.h"

namespace game {
namespace {

constexpr int kSeason = 16;  // whose matches of two end with a round
constexpr int kGlideSeason = 8;
constexpr double kInSight = 2100, kFlight = 5.8;  // ms before its note; s that a coin flies which was seen so early
constexpr Vec2 kFrom{4, 1.9f};                    // on the stage
constexpr float kTo = -1.8f;
constexpr int kDamaged = 50;              // the server: this can't be
enum Shown { Nobody, Own, Rival, Both };  // "fever_hit"

std::string FestivalOf(const Match& match) {
  return match.season ? match.season->Told["activity"]["activity_id"].String() : "";
}

struct HolidayLook {
  std::optional<HolidayCoins> coins;
};
Task<> LoadLook(std::shared_ptr<Match> match) {
  auto& look = match->loaded.Of<HolidayLook>();
  if (look || FestivalOf(*match).empty()) co_return;
  look = std::make_shared<HolidayLook>();
  look->coins = co_await HolidayCoins::Load();
}
const MatchLoad kLook(LoadLook);

class CoinCounter : public View {
 public:
  void Show(int coins) {
    count = std::to_string(coins);
    KillTweens(coin);
    coin.SetScale(1.35f);
    ScaleTo(coin, 1, 0.2, Ease::OutCubic);
  }

 private:
  Object coin = ui("coin");
  Text count = ui("count");
};

class Coins : public Mechanic {
 public:
  explicit Coins(BattleRoom& room) : room_(room), charts_(room.match->loaded.Of<BonusCharts>()) {
    const auto look = match_.loaded.Of<HolidayLook>();
    if (look && look->coins) festival_ = *look->coins;
    const Object kept = Object::Make("coins", room.object);  // never shown itself
    kept.SetActive(false);
    const auto make = [&](const TemplatePtr& of_festival, const char* own) {
      return of_festival ? of_festival->Make(kept) : MakeLayout(own, kept);
    };
    room.field->SetCoins(make(festival_.light, "Coin"), make(festival_.dark, "RivalCoin"));
    for (Note& note : room.battle.timeline.notes)
      note.coin = charts_->coins.contains({int(note.ts), note.lane}) && (two_ || !note.IsCPUCell());
  }

  void Judged(Fighter& by, const Hit& hit, const Note*) override {
    if (charts_->coins.contains({hit.ts, hit.lane})) Take(by, hit, &Pouch::song);
  }
  void Frame(double now) override {
    now_ = now;
    if (fly_) Throw();
  }

  // What the rival took meanwhile he tells himself.
  void Returned() override {
    if (!match_.live || !two_) return;
    asked_ = CoinSync{.type = kQuestion, .start = int(now_), .end = int(room_.field->Now())};
    if (asked_->start < asked_->end) match_.live->Send(*asked_);
  }
  void Asked(Fighter& by, const CoinSync& sync) override {
    const auto in = [](const std::vector<int>& times, const CoinSync& window) {
      return int(std::ranges::count_if(times, [&](int ts) { return window.start <= ts && ts <= window.end; }));
    };
    if (sync.type == kQuestion)
      return match_.live->Send(CoinSync{.type = kAnswer, .count = in(PouchOf(match_.Self()).times, sync)});
    if (sync.type != kAnswer || !asked_) return;
    const CoinSync window = *std::exchange(asked_, std::nullopt);
    std::vector<int> all;  // no more than there were
    for (const Note& note : room_.battle.timeline.notes)
      if (note.coin && note.IsCPUCell()) all.push_back(int(note.ts));
    Pouch& his = PouchOf(by);
    his.song += std::clamp(sync.count - in(his.times, window), 0, in(all, window));
  }

  Task<> Ended(Json result) override {
    if (const auto round = CoinRound(match_, result)) co_await Sing(room_, *round, std::make_unique<Collecting>(*this));
    const int granted = co_await Tell();
    if (granted > 0) ShowGain(granted);
  }

 private:
  struct Pouch {
    int song = 0, round = 0;
    std::vector<int> times;  // of the notes
  };
  struct Collecting : Mechanic {  // in the round
    explicit Collecting(Coins& coins) : coins(coins) {}
    void Judged(Fighter& by, const Hit& hit, const Note*) override { coins.Take(by, hit, &Pouch::round); }
    Coins& coins;
  };
  static constexpr int kQuestion = 0, kAnswer = 1;

  // In the season in which singers glide coins fly towards the singers. Whoever misses one leaves it to the other.
  void Throw() {
    auto& notes = room_.battle.timeline.notes;
    for (; next_ < notes.size() && double(notes[next_].ts) - kInSight <= now_; ++next_)
      if (const double ms = double(notes[next_].ts) - now_; notes[next_].coin && ms > 0) Fly(notes[next_], ms);
    std::erase_if(flying_, [](const auto& flight) {
      const auto& [note, coin] = flight;
      if ((note->IsHold() ? note->head : note->result).IsValidScore()) coin.Destroy();
      return !coin;
    });
  }
  void Fly(const Note& note, double ms) {
    const Object coin = Object::Make("coin");
    MakeLayout("Coin", coin);
    coin.SetScale(kOnStage);
    coin.SetPosition(kFrom);
    flying_.emplace_back(&note, coin);
    MoveXTo(coin, kTo, kFlight * ms / kInSight, Ease::Linear).OnEnd([this, &note, coin] {
      SEPlayer::Instance().PlayOneShot("SE_Coin");
      const Fighter& rival = match_.fighters[1 - match_.self];
      if (note.result.IsMiss()) ++PouchOf(note.IsCPUCell() ? match_.Self() : rival).song;
      coin.Destroy();
    });
  }

  Pouch& PouchOf(const Fighter& by) { return pouches_[by.id]; }

  // Of a hold its head brings the coin.
  void Take(Fighter& by, const Hit& hit, int Pouch::* where) {
    if (hit.kind == Hit::Touch || hit.check > 0 || !IsValidScore(hit.result)) return;
    Pouch& pouch = PouchOf(by);
    ++(pouch.*where);
    pouch.times.push_back(hit.ts);
    if (&by != &match_.Self()) return;
    counter_->Show(pouch.song + pouch.round);
    if (festival_.sound) return SEPlayer::Instance().PlaySpecifiedClip(festival_.sound);
    const std::string festival = FestivalOf(match_);
    const char* sound = festival == "winter_2023"      ? "SE_Winter"
                        : festival == "christmas_2023" ? "SE_Xmas"
                                                       : "SE_Coin_New";
    SEPlayer::Instance().PlayOneShot(sound);
  }

  // How many the server grants.
  Task<int> Tell() {
    Json coins = Json::Object{};
    for (const Fighter& fighter : match_.fighters)
      if (!fighter.id.empty() && (two_ || &fighter == &match_.Self())) {
        const Pouch& pouch = PouchOf(fighter);
        coins.Set(fighter.id, Json::Object{{"game_coin", pouch.song}, {"fever_coin", pouch.round}});
      }
    Json body = Json::Object{{"client_id", NetworkHelper::GetNewClientID()},
                             {"id", charts_->First()},
                             {"season_id", match_.season->SeasonID},
                             {"coins", coins},
                             {"activity_id", FestivalOf(match_)}};
    if (!match_.detail["match_id"].IsNull()) body.Set("match_id", match_.detail["match_id"]);
    try {
      const Json reply = co_await NetworkHelper::TrySimplePostRequestAsync<Json>("/korvandel/battle/report/fever", {},
                                                                                 std::move(body));
      co_return int(reply["coin"].Int());
    } catch (const ServerException& refused) {
      if (refused.ErrorCode == kDamaged) Prompt::Alert(I18N::Text("server_error_invalid_data"));
    } catch (const std::exception&) {
      ReportError(std::current_exception());
    }
    co_return 0;
  }

  // On the result page, whichever it is.
  void ShowGain(int coins) {
    const RewardModel points = *RewardModel::CreateByQuantity(RewardType::EventActivePoint, coins);
    game::Take({points});
    if (!match_.result.IsObject()) return;
    const auto add = [&](const char* list, const Json& what) {
      Json all = match_.result[list].IsArray() ? match_.result[list] : Json(Json::Array{});
      match_.result.Set(list, all.Add(what));
    };
    add("extra_rewards", WriteJson(points));
    add("rewards", Json::Object{{"type", 0}, {"reward", WriteJson(points)}});
  }

  BattleRoom& room_;
  Match& match_ = *room_.match;
  const std::shared_ptr<BonusCharts> charts_;
  const bool two_ = match_.fighters.size() == 2;
  HolidayCoins festival_;
  std::map<std::string, Pouch> pouches_;  // by player
  std::optional<CoinSync> asked_;
  double now_ = 0;
  const bool fly_ = two_ && match_.season->SeasonID == kGlideSeason;
  std::vector<std::pair<const Note*, Object>> flying_;
  size_t next_ = 0;  // of the song's notes
  CoinCounter* const counter_ = Open<CoinCounter>(room_.object.FindBelow("hud"));
};
const MechanicKind kCoins{"coins",
                          [](const Match& match) {
                            return !FestivalOf(match).empty() && match.mode != PlayMode::WorldBoss &&
                                   !AgainstGod(match) && match.stage.GameConfig &&
                                   match.stage.GameConfig->RaceCoinModel.IsObject();
                          },
                          [](BattleRoom& room) { return std::make_unique<Coins>(room); }};

// Of six: the player, if he is among those who earned it, else the best who is.
std::optional<BonusRound> OfTeam(const Match& match, const Json& earned) {
  BonusRound round{.chart = earned["fever_id"].String()};
  std::vector<const Fighter*> standing = Standing(match);
  for (const Fighter* fighter : standing)
    if (std::ranges::find(earned["player_ids"].Items(), Json(fighter->id)) != earned["player_ids"].Items().end())
      round.singers.push_back(size_t(fighter - match.fighters.data()));
  if (round.singers.empty()) return std::nullopt;
  const bool joins = std::ranges::find(round.singers, match.self) != round.singers.end();
  round.shown = joins ? match.self : round.singers.front();
  return round;
}

// Of all else: whom the result names.
std::optional<BonusRound> OfPair(const Match& match, int64_t whose) {
  const Fighter* rival = InFront(match, Opposite(match.fighters[match.self].side));
  if (whose == Nobody || !rival) return std::nullopt;
  const size_t other = size_t(rival - match.fighters.data());
  BonusRound round{.shown = whose == Rival ? other : match.self};
  if (whose != Rival) round.singers.push_back(match.self);
  if (whose != Own) round.singers.push_back(other);
  return round;
}

}  // namespace

std::optional<BonusRound> CoinRound(const Match& match, const Json& result) {
  const bool two = match.fighters.size() == 2;
  if (two && (!match.season || match.season->SeasonID != kSeason)) return std::nullopt;
  auto round = match.mode == PlayMode::TeamVS ? OfTeam(match, result["fever_hits"][size_t(0)])
                                              : OfPair(match, result["fever_hit"].Int());
  if (!round) return round;
  round->coins = true;
  round->start = result["fever_start_ts"].Int(match.clock());
  const Fighter& shown = match.fighters[round->shown];
  round->title =
      round->shown == match.self ? I18N::Text("coin_round") : I18N::TextWithArgs("coin_round_of", {shown.name});
  return round;
}

}  // namespace game
