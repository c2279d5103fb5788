// Both players of a match while it loads: the latest one, which leads to its song. Rooms with more players have "LoadingRoom".

#include "battle/load.h"
#include "battle/match.h"
#include "battle/player_card.h"
#include "foundation/dialog.h"
#include "net/app_config_manager.h"
#include "platform/run/within.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "shell/iris.h"
#include "shell/widgets/difficulty.h"
#include "songs/pictures.h"

namespace game {
namespace {

constexpr ConfigKey<int> kLoadLimit{"vs_load_asset_duration", 120, 120, 1, 600};  // s

class MatchLoading : public View {
  const std::shared_ptr<Match> match = Match::Current;
  Text title = ui("title"), artist = ui("artist");
  Image cover = ui("cover"), left_bar = ui("leftBar"), right_bar = ui("rightBar"), flash = ui("flash");
  Object more = ui("more");
  PlayerCard *left = Open<PlayerCard>(ui("left")), *right = Open<PlayerCard>(ui("right"));
  DifficultyBadge* difficulty = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();

  Task<> Start() override {
    Reveal();
    co_await Delay(900);
    std::exception_ptr failure;
    try {
      const Task<> rival_loads = PretendToLoad(match);
      const auto progress = [self = Ref(this)](float share) {
        if (self) self->match->Self().loaded = 0.95f * share;
      };
      co_await Within(1000 * kLoadLimit(), match->load ? match->load(more, progress) : LoadMatch(match, progress));
      match->Self().loaded = 1;
      co_await rival_loads;
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    if (failure) co_return match->Leave(failure);
    if (match->wait) co_await match->wait(more);
    if (!match->leave) co_return;  // he has left, and the next scene is coming
    GoThroughIris("BattleRoom");
  }
  void Frame() override {
    if (match->fighters.size() < 2) return;
    (OnRight() ? right_bar : left_bar).SetAmount(match->Self().loaded);
    (OnRight() ? left_bar : right_bar).SetAmount(match->fighters[match->shown].loaded);
  }
  bool OnRight() const { return match->Self().side != PlayType::Boss; }

  void Reveal() {
    const Fighter& rival = match->fighters[match->shown];
    (OnRight() ? right : left)->Show(match->Self(), *match);
    (OnRight() ? left : right)->Show(rival, *match);
    right->team->LookLeft();
    title = match->stage.Title;
    artist = match->stage.Artist;
    difficulty->Refresh(match->stage.CurrentDifficulty());
    Pictures::Show(cover, match->stage.Cover);
    flash.SetAlpha(1);
    FadeTo(flash, 0, 0.5);
    for (const auto& [card, from] : {std::pair(left, -700.f), std::pair(right, 700.f)}) {
      const Vec2 place = card->object.Position();
      card->object.SetPosition({place.x + from, place.y});
      MoveTo(card->object, place, 0.35, Ease::OutCubic);
    }
  }
};
const SceneType<MatchLoading> kMatchLoading;

}  // namespace

Task<std::exception_ptr> PlayThrough(std::shared_ptr<Match> match) {
  Completion<std::exception_ptr> left;
  match->leave = [left](std::exception_ptr why) mutable { left.Set(why); };
  Match::Current = match;
  DialogManager::DismissAllDialog();  // they are about what was before
  GoThroughIris("MatchLoading", true);
  co_return co_await std::move(left);
}

}  // namespace game
