#include <gtest/gtest.h>

#include "foundation/app_state.h"
#include "foundation/exceptions.h"
#include "foundation/result.h"
#include "foundation/shake.h"
#include "foundation/singleton_mono.h"
#include "platform/tree/scene.h"

namespace game {
namespace {

std::string disposed;

struct Careful : Singleton<Careful> {
  int visits = 0;
  void Dispose() { disposed += "careful "; }
};
struct Failing : Singleton<Failing> {
  void Dispose() { throw std::runtime_error("can't go"); }
};
struct Ticking : SingletonMono<Ticking> {
  int frames = 0;
  void Frame() override { ++frames; }
};

TEST(Singletons, LiveThroughScenesAndAreMadeAnewAfterARestart) {
  ClearWorld();
  int errors = 0;
  SetErrorSink([&](auto) { ++errors; });
  Failing::Instance();
  Careful::Instance().visits = 3;
  EXPECT_EQ(Careful::Instance().visits, 3);
  const Ref<Careful> old = &Careful::Instance();
  Ticking::Instance();
  StepFrame(0.016);
  EXPECT_EQ(Ticking::Instance().frames, 1);
  EXPECT_TRUE(FindObject("(singleton) Ticking"));

  SingletonHelper::DestroyAllInstance();
  SingletonMonoHelper::DestroyAllInstance();
  EXPECT_EQ(disposed, "careful ");
  EXPECT_EQ(errors, 1);
  EXPECT_FALSE(old);
  EXPECT_EQ(Careful::Instance().visits, 0);
  EXPECT_EQ(Ticking::Instance().frames, 0);

  SingletonHelper::DestroyAllInstance();
  SetErrorSink(nullptr);
  ClearWorld();
}

TEST(ServerExceptions, KeepWhatTheReplySaid) {
  const ServerException refused(Json::Parse(R"({"status":0,"err_code":0,"message":"wait","retry_after":9000000000})"));
  EXPECT_EQ(refused.ErrorCode, 0);
  EXPECT_EQ(refused.ErrorMsg, "wait");
  EXPECT_EQ(refused.RetryAfterTimeStamp, 9000000000);
  EXPECT_EQ(refused.Response["status"].Int(), 0);
  EXPECT_FALSE(ServerException(Json::Parse("{}")).ErrorCode);
  EXPECT_EQ(DiamondException("more").ErrorCode, 19);
}

TEST(Results, CarryAValueOrItsError) {
  EXPECT_EQ(Result(8).OrThrow(), 8);
  const Result<int> failed(std::invalid_argument("odd"));
  EXPECT_EQ(failed.OrDefault(1), 1);
  EXPECT_FALSE(failed.DropError());
  EXPECT_THROW(failed.OrThrow(), std::invalid_argument);

  const auto fail = []() -> Task<int> {
    co_await NextFrame();
    throw std::out_of_range("far");
  };
  const auto caught = Caught(fail());
  StepFrame(0.016);
  ASSERT_TRUE(caught.Ended());
}

TEST(AppEvents, ReachListenersInTheOrderOfTheirPlaces) {
  std::string heard;
  SetErrorSink([](auto) {});
  const Scope second = AppEvents::Pause.On(20, [&] { heard += "second "; });
  const Scope failing = AppEvents::Pause.On(15, [] { throw std::runtime_error("broken"); });
  Scope gone = AppEvents::Pause.On(20, [&] { heard += "gone "; });
  Scope first = AppEvents::Pause.On(10, [&] { heard += "first ", first.Close(), gone.Close(); });
  AppEvents::Pause();
  AppEvents::Pause();
  SetErrorSink(nullptr);
  EXPECT_EQ(heard, "first second second ");
}

TEST(Shakes, AreSuddenChangesOfTheAcceleration) {
  for (const auto& [jump, shake] : {std::pair(2.f, false), {2.1f, true}}) {
    ShakeFilter filter({0, 1, 0});
    EXPECT_FALSE(filter.IsShake({0, 1, 0}));
    EXPECT_EQ(filter.IsShake({0, 1 + jump, 0}), shake) << jump;
  }
}

}  // namespace
}  // namespace game
