#include "mechanics/coins.h"

#include <algorithm>

#include "battle/holiday_coins.h"
#include "battle/load.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "mechanics/flying_coins.h"
#include "mechanics/gods.h"
#include "models/season.h"
#include "net/network_helper.h"
#include "platform/tree/tween.h"
#include "shell/purse.h"

namespace game {
namespace {

constexpr int kSeason = 16;      // whose matches of two end with a round, in which coins fly
constexpr int kGlideSeason = 8;  // in which singers glide, and whoever misses a coin leaves it to the other
constexpr FlyingCoins::Way kFall{1.9f, 0}, kGlide{1, 1.8f};
constexpr int kDamaged = 50;              // the server: this can't be
enum Shown { Nobody, Own, Rival, Both };  // "fever_hit"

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

struct Pouch {
  int song = 0, round = 0;
};

// What all have gathered so far.
class Pouches {
 public:
  explicit Pouches(BattleRoom& room) : match_(*room.match) {
    if (const auto look = match_.loaded.Of<HolidayLook>(); look && look->coins) festival = *look->coins;
    counter_ = Open<CoinCounter>(room.object.FindBelow("hud"));
  }
  void Add(const Fighter& to, int Pouch::* where, int coins = 1) {
    Pouch& pouch = pouches_[&to];
    pouch.*where += coins;
    if (&to == &match_.Self()) counter_->Show(pouch.song + pouch.round);
  }
  const Pouch& Of(const Fighter& fighter) { return pouches_[&fighter]; }
  void Ring() const {
    if (festival.sound) return SEPlayer::Instance().PlaySpecifiedClip(festival.sound);
    const std::string name = FestivalOf(match_);
    const char* sound = name == "winter_2023" ? "SE_Winter" : name == "christmas_2023" ? "SE_Xmas" : "SE_Coin_New";
    SEPlayer::Instance().PlayOneShot(sound);
  }
  HolidayCoins festival;

 private:
  Match& match_;
  CoinCounter* counter_;
  std::map<const Fighter*, Pouch> pouches_;
};

// Who takes what in a song, or in the round after it.
class Gathering : public Mechanic {
 public:
  struct Where {
    int Pouch::* kept;
    const Fighter* heard;                   // whose coins ring
    std::optional<FlyingCoins::Way> flies;  // none: they are only on the lanes
  };
  Gathering(BattleRoom& room, Pouches& pouches, std::vector<ComingCoin> coming, const Where& where)
      : room_(room), pouches_(pouches), coming_(std::move(coming)), where_(where) {
    std::ranges::stable_sort(coming_, {}, &ComingCoin::ts);
    if (where.flies) flying_.emplace(*where.flies, pouches.festival.light);
  }

  // Of a hold its head brings the coin.
  void Counted(Fighter& by, const Hit& hit) override {
    if (hit.check > 0 || !IsValidScore(hit.result)) return;
    const auto his = [&](const ComingCoin& coin) { return coin.to == &by && coin.lane == hit.lane; };
    if (!std::ranges::any_of(std::ranges::equal_range(coming_, hit.ts, {}, &ComingCoin::ts), his)) return;
    taken_[&by].push_back(hit.ts);
    if (flying_) flying_->Take(by, hit);
    pouches_.Add(by, where_.kept);
    if (&by == where_.heard) pouches_.Ring();
  }
  void Frame(double now) override {
    now_ = now;
    if (!flying_) return;
    flying_->Send(coming_, now);
    for (const ComingCoin& coin : flying_->Move(now)) {
      if (match_.season->SeasonID != kGlideSeason) continue;
      SEPlayer::Instance().PlayOneShot("SE_Coin");
      pouches_.Add(match_.fighters[coin.to == &match_.fighters[0]], where_.kept);
    }
  }

  // What the rival took meanwhile he tells himself.
  void Returned() override {
    if (!match_.live || match_.fighters.size() != 2) return;
    asked_ = CoinSync{.type = kQuestion, .start = int(now_), .end = int(room_.field->Now())};
    if (asked_->start < asked_->end) match_.live->Send(*asked_);
  }
  void Asked(Fighter& by, const CoinSync& sync) override {
    const auto in = [](const CoinSync& window, int ts) { return window.start <= ts && ts <= window.end; };
    const auto taken = [&](const Fighter& who, const CoinSync& window) {
      return int(std::ranges::count_if(taken_[&who], [&](int ts) { return in(window, ts); }));
    };
    if (sync.type == kQuestion)
      return match_.live->Send(CoinSync{.type = kAnswer, .count = taken(match_.Self(), sync)});
    if (sync.type != kAnswer || !asked_) return;
    const CoinSync window = *std::exchange(asked_, std::nullopt);
    const auto all = std::ranges::count_if(  // no more than there were
        coming_, [&](const ComingCoin& coin) { return coin.to == &by && in(window, coin.ts); });
    pouches_.Add(by, where_.kept, std::clamp(sync.count - taken(by, window), 0, int(all) - taken(by, window)));
  }

 private:
  static constexpr int kQuestion = 0, kAnswer = 1;

  BattleRoom& room_;
  Match& match_ = *room_.match;
  Pouches& pouches_;
  std::vector<ComingCoin> coming_;  // by time
  const Where where_;
  std::map<const Fighter*, std::vector<int>> taken_;  // times of notes
  std::optional<FlyingCoins> flying_;
  double now_ = 0;
  std::optional<CoinSync> asked_;
};

class Coins : public Mechanic {
 public:
  explicit Coins(BattleRoom& room) : room_(room), charts_(match_.loaded.Of<BonusCharts>()) {
    const Object kept = Object::Make("coins", room.object);  // never shown itself
    kept.SetActive(false);
    const auto make = [&](const TemplatePtr& of_festival, const char* own) {
      return of_festival ? of_festival->Make(kept) : MakeLayout(own, kept);
    };
    room.field->Mark(make(pouches_.festival.light, "Coin"),
                     [](const Note& note) { return note.coin && !note.IsCPUCell(); });
    room.field->Mark(make(pouches_.festival.dark, "RivalCoin"),
                     [](const Note& note) { return note.coin && note.IsCPUCell(); });
    const bool against_player = match_.mode == PlayMode::BossFight && !match_.fighters[match_.shown].id.empty();
    std::vector<ComingCoin> coming;
    for (Note& note : room.battle.timeline.notes) {
      if (!charts_->coins.contains({int(note.ts), note.lane})) continue;
      note.coin = two_ || against_player || !note.IsCPUCell();
      const HitType whose = note.action->GetHitType();
      for (const Fighter& fighter : match_.fighters)
        if (whose == NotesOf(fighter.side) || (whose == HitType::ALL && (fighter.live || &fighter == &match_.Self())))
          coming.push_back({int(note.ts), note.lane, &fighter});
    }
    Gathering::Where where{&Pouch::song, &match_.Self()};
    if (two_ && match_.season->SeasonID == kGlideSeason) where.flies = kGlide;
    room.battle.mechanics.push_back(std::make_unique<Gathering>(room, pouches_, std::move(coming), where));
  }

  Task<> Ended(Json result) override {
    if (const auto round = CoinRound(match_, result)) co_await Sing(room_, *round, InRound(*round));
    const int granted = co_await Tell();
    if (granted > 0) ShowGain(granted);
  }

 private:
  std::unique_ptr<Mechanic> InRound(const BonusRound& round) {
    std::vector<ComingCoin> coming;
    const auto chart = charts_->rounds.find(round.chart.empty() ? charts_->first : round.chart);
    if (chart != charts_->rounds.end())
      for (const BeatmapActionModel& note : chart->second.Actions)
        for (const size_t singer : round.singers) coming.push_back({note.ts, note.GetKey(), &match_.fighters[singer]});
    Gathering::Where where{&Pouch::round, &match_.fighters[round.shown]};
    if (match_.season->SeasonID == kSeason) where.flies = kFall;
    return std::make_unique<Gathering>(room_, pouches_, std::move(coming), where);
  }

  // How many the server grants.
  Task<int> Tell() {
    Json coins = Json::Object{};
    for (const Fighter& fighter : match_.fighters)
      if (!fighter.id.empty() && (two_ || &fighter == &match_.Self())) {
        const Pouch& pouch = pouches_.Of(fighter);
        coins.Set(fighter.id, Json::Object{{"game_coin", pouch.song}, {"fever_coin", pouch.round}});
      }
    Json body = Json::Object{{"client_id", NetworkHelper::GetNewClientID()},
                             {"id", charts_->first},
                             {"season_id", match_.season->SeasonID},
                             {"coins", coins},
                             {"activity_id", FestivalOf(match_)}};
    if (const Json& id = match_.detail[two_ ? "match_id" : "utoken"]; !id.IsNull()) body.Set("match_id", id);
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
  Pouches pouches_{room_};
};
const MechanicKind kCoins{"coins",
                          [](const Match& match) {
                            return !FestivalOf(match).empty() && match.mode != PlayMode::WorldBoss &&
                                   !AgainstGod(match) && match.loaded.Has<BonusCharts>();
                          },
                          [](BattleRoom& room) { return std::make_unique<Coins>(room); }};

// Of six: the player, if he is among those who earned it, else the best who is.
std::optional<BonusRound> OfTeam(const Match& match, const Json& earned) {
  BonusRound round{.chart = earned["fever_id"].String()};
  std::vector<const Fighter*> standing = Standing(match);
  for (const Fighter* fighter : standing)
    if (std::ranges::find(earned["player_ids"].Items(), Json(fighter->id)) != earned["player_ids"].Items().end())
      round.singers.push_back(size_t(fighter - match.fighters.data()));
  if (round.chart.empty() || round.singers.empty()) return std::nullopt;
  const bool joins = std::ranges::find(round.singers, match.self) != round.singers.end();
  round.shown = joins ? match.self : round.singers.front();
  return round;
}

// Of all else: the sides that the result names.
std::optional<BonusRound> OfSides(const Match& match, int64_t whose) {
  const PlayType own = match.fighters[match.self].side;
  const Fighter* rival = InFront(match, Opposite(own));
  if (whose == Nobody || !rival) return std::nullopt;
  BonusRound round{.shown = whose == Rival ? size_t(rival - match.fighters.data()) : match.self};
  for (size_t i = 0; i < match.fighters.size(); ++i)
    if (whose == Both || (match.fighters[i].side == own) == (whose == Own)) round.singers.push_back(i);
  return round;
}

}  // namespace

std::optional<BonusRound> CoinRound(const Match& match, const Json& result) {
  const bool two = match.fighters.size() == 2;
  if (two && (!match.season || match.season->SeasonID != kSeason)) return std::nullopt;
  auto round = match.mode == PlayMode::TeamVS ? OfTeam(match, result["fever_hits"][size_t(0)])
                                              : OfSides(match, result["fever_hit"].Int());
  if (!round) return round;
  round->coins = true;
  round->start = result["fever_start_ts"].Int(match.clock());
  const Fighter& shown = match.fighters[round->shown];
  round->title =
      round->shown == match.self ? I18N::Text("coin_round") : I18N::TextWithArgs("coin_round_of", {shown.name});
  return round;
}

}  // namespace game
