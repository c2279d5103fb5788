#include "stage/role_animators.h"

#include <gtest/gtest.h>

#include "tests/stage/figures.h"

namespace game {
namespace {

// What a new figure does next.
template <class T>
struct Dancer {
  Object object = Template::Take(Figures(), "BF_A")->Make();
  T* animator = object.Add<T>();
  ~Dancer() { object.Destroy(); }
  std::string operator()(auto act) {
    Animator(object).Play("Idle");
    act(*animator);
    return Move(object);
  }
};

struct Played {
  BeatmapActionModel action;
  Note note;
  Played(int key, HitType side, InnerHitResult result = InnerHitResult::Perfect)
      : action{.keyValue = key, .hitType = int(side)}, note(action, PlayType::Normal) {
    note.head = note.result = {result};
  }
};

class RoleAnimators : public testing::Test {
 protected:
  void TearDown() override { ClearWorld(); }
};

TEST_F(RoleAnimators, NotesBecomeMovesOfTheirLane) {
  Dancer<SingerAnimator> bf;
  Dancer<OtherAnimator> other;
  const struct {
    int key;
    InnerHitResult result;
    const char *plain, *turned;
  } cases[] = {{0, InnerHitResult::Perfect, "leftSuccess", "rightSuccess"},
               {1, InnerHitResult::Good, "downSuccess", "downSuccess"},
               {2, InnerHitResult::None, "upSuccess", "upSuccess"},
               {3, InnerHitResult::Miss, "rightFail", "leftFail"},
               {1, InnerHitResult::Miss, "downFail", "downFail"},
               {4, InnerHitResult::Perfect, "Idle", "Idle"},
               {-1, InnerHitResult::Perfect, "Idle", "Idle"}};
  for (const auto& c : cases) {
    const Played played(c.key, HitType::BF, c.result);
    bf.animator->SetHorizontalKeyRevers(false);
    EXPECT_EQ(bf([&](auto& a) { a.Sing(c.key, c.result != InnerHitResult::Miss); }), c.plain) << c.key;
    bf.animator->SetHorizontalKeyRevers(true);
    EXPECT_EQ(bf([&](auto& a) { a.Sing(c.key, c.result != InnerHitResult::Miss); }), c.turned) << c.key;
    EXPECT_EQ(other([&](auto& a) { a.SetAnimatorInfo(played.note); }),
              c.result == InnerHitResult::None ? "Idle" : c.plain)
        << "only judged notes";
  }
}

TEST_F(RoleAnimators, IdlesAgainWhenAMoveIsOver) {
  const auto bundle = Figures({{"Looping.txt", "object Looping"},
                               {"Looping.moves.txt", "Idle loop\n . x 0:0 0.1:0\nleftSuccess 0.1"},
                               {"Swaying.txt", "object Swaying"},
                               {"Swaying.moves.txt", "IdleLeft 0.1\nIdleRight 0.1\nleftSuccess 0.1"}});
  auto* bf = Template::Take(bundle, "Looping")->Make().Add<SingerAnimator>();
  bf->Sing(0, true);
  StepFrame(0.05), StepFrame(0.03);
  bf->PlayIdleIfNeed();
  EXPECT_EQ(Move(bf->object), "leftSuccess");
  StepFrame(0.05), StepFrame(0.05);
  bf->PlayIdleIfNeed();
  EXPECT_EQ(Move(bf->object), "Idle");
  StepFrame(0.15);
  const float time = Animator(bf->object).Time();
  bf->PlayIdleIfNeed();
  EXPECT_EQ(Animator(bf->object).Time(), time) << "a loop goes on by itself";

  auto* gf = Template::Take(bundle, "Swaying")->Make().Add<PartnerAnimator>();
  std::string sway;
  for (int i = 0; i < 3; ++i) gf->PlayIdleIfNeed(), sway += Move(gf->object) + ' ';
  gf->useMove = true;
  gf->PlayIdleIfNeed(), sway += Move(gf->object);
  EXPECT_EQ(sway, "IdleLeft IdleRight IdleLeft IdleLeft") << "and waits for the end of a move of its own";
}

}  // namespace
}  // namespace game
