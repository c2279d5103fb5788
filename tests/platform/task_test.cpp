#include "platform/run/task.h"

#include <gtest/gtest.h>

#include <string>
#include <thread>

#include "platform/run/value.h"

using namespace platform;

namespace {

void Frame(double seconds = 0.016) {
  AdvanceTime(seconds);
  RunPosted();
  RunWaits();
  RunEndOfFrameWaits();
  FreeTheDead();
}

std::string trace;
struct Trace {
  std::string text;
  explicit Trace(std::string end) : text(std::move(end)) {}
  ~Trace() { trace += text; }
};

struct Screen : Owner {
  Task<int> Load(std::string word, double ms) {
    Trace closing("~" + word);
    co_await Delay(ms);
    trace += word;
    co_return static_cast<int>(word.size());
  }
  Task<> Show() {
    const int size = co_await Load("abc", 20);
    trace += std::to_string(size);
  }
};

Task<> Watch(Task<int> watched) {
  try {
    co_await watched;
  } catch (const Cancelled&) {
    trace += "cancelled";
  }
}

Task<> Plain(std::string word) {
  Trace closing("~" + word);
  co_await Delay(20);
  trace += word;
}

struct Parent : Owner {
  Task<> Run() { co_await Plain("child"); }
};

class Tasks : public testing::Test {
 protected:
  void SetUp() override { trace.clear(); }
  void TearDown() override { SetErrorSink(nullptr); }
};

TEST_F(Tasks, RunAtOnceAndGoOnWithTheFrames) {
  Screen screen;
  auto task = screen.Show();
  EXPECT_EQ(trace, "");
  Frame();
  EXPECT_EQ(trace, "");
  Frame();
  EXPECT_EQ(trace, "abc~abc3");
  EXPECT_TRUE(task.Ended());
}

TEST_F(Tasks, EndWithTheirOwner) {
  auto screen = std::make_unique<Screen>();
  const Ref<Screen> seen = screen.get();
  Watch(screen->Load("x", 20));
  screen->Show();
  Bury(std::move(screen));
  EXPECT_FALSE(seen);
  EXPECT_EQ(trace, "");  // its memory and its frames stay to the end of the frame
  Frame();
  Frame();
  EXPECT_EQ(trace, "~abc~xcancelled");
}

TEST_F(Tasks, AChildWithoutOwnerEndsWithItsOnlyWaiter) {
  {
    auto parent = std::make_unique<Parent>();
    parent->Run();
    Bury(std::move(parent));
  }
  FreeTheDead();
  EXPECT_EQ(trace, "~child");
}

TEST_F(Tasks, AResultIsCopiedOnlyWhenOthersWantItToo) {
  static const char* moved_text;  // a long text keeps its memory when it is moved
  const auto make = []() -> Task<std::string> {
    co_await NextFrame();
    std::string text(100, 'x');
    moved_text = text.data();
    co_return text;
  };
  const auto take = [](Task<std::string> task, bool* same) -> Task<> {
    const std::string text = co_await std::move(task);
    *same = text.data() == moved_text;
  };
  bool alone = false, together = true;
  take(make(), &alone);
  Frame();
  EXPECT_TRUE(alone);
  const auto shared = make();
  take(shared, &together);
  Frame();
  EXPECT_FALSE(together);
}

TEST_F(Tasks, WaitsAreTestedInOrderOncePerFrame) {
  bool open = true;
  const auto enter = [](bool* door, char name) -> Task<> {
    co_await Until([&] { return *door; });
    *door = false;  // the first waiter shuts the door for the next
    trace += name;
  };
  enter(&open, 'a');
  enter(&open, 'b');
  RunWaits();
  EXPECT_EQ(trace, "");  // not in the frame of the call
  Frame();
  EXPECT_EQ(trace, "a");
  open = true;
  Frame();
  EXPECT_EQ(trace, "ab");
}

TEST_F(Tasks, ScaledWaitsStandStillWhilePaused) {
  SetTimeScale(0);
  Plain("scaled");
  const auto unscaled = []() -> Task<> {
    co_await UnscaledDelay(20);
    trace += "unscaled";
  };
  unscaled();
  for (int i = 0; i < 5; ++i) Frame();
  EXPECT_EQ(trace, "unscaled");
  SetTimeScale(1);
  for (int i = 0; i < 2; ++i) Frame();
  EXPECT_EQ(trace, "unscaledscaled~scaled");
}

TEST_F(Tasks, ErrorsReachTheWaiterOrElseTheSink) {
  int reported = 0;
  SetErrorSink([&](std::exception_ptr) { ++reported; });
  const auto fail = []() -> Task<int> {
    co_await NextFrame();
    throw std::runtime_error("no");
  };
  const auto handle = [](Task<int> task) -> Task<> {
    try {
      co_await task;
    } catch (const std::runtime_error&) {
      trace += "caught";
    }
  };
  const auto ask = []() -> Task<int> {
    co_await Until([]() -> bool { throw std::runtime_error("the condition itself"); });
    co_return 0;
  };
  handle(fail());
  handle(ask());
  fail();
  Frame();
  EXPECT_EQ(trace, "caughtcaught");
  EXPECT_EQ(reported, 1);
}

TEST_F(Tasks, WorkersBringResultsAndErrorsBack) {
  const auto run = []() -> Task<std::string> {
    const auto text = co_await OnWorker([] { return std::string("done"); });
    try {
      co_await OnWorker([]() -> int { throw std::runtime_error("worker"); });
    } catch (const std::runtime_error& error) {
      co_return text + error.what();
    }
    co_return "";
  };
  std::string result;
  const auto keep = [](Task<std::string> task, std::string* to) -> Task<> { *to = co_await std::move(task); };
  keep(run(), &result);
  for (int i = 0; i < 5000 && result.empty(); ++i) {
    Frame();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  EXPECT_EQ(result, "doneworker");
}

TEST_F(Tasks, StoppedAndTimedOutWaits) {
  std::stop_source source;
  const auto wait = [](std::stop_token stop) -> Task<> {
    try {
      co_await Delay(1e6, stop);
    } catch (const Cancelled&) {
      trace += "stopped";
    }
    try {
      co_await UntilWithin(20, [] { return false; });
    } catch (const TimeoutError&) {
      trace += "late";
    }
  };
  wait(source.get_token());
  Frame();
  source.request_stop();
  EXPECT_EQ(trace, "");
  for (int i = 0; i < 4; ++i) Frame();
  EXPECT_EQ(trace, "stoppedlate");
}

Task<> AskAndWait(std::function<void(Completion<>)> ask) {
  Trace closing("end");
  Completion<> answer;
  ask(answer);
  co_await std::move(answer);
}

TEST_F(Tasks, EndWhenNobodyIsLeftWhoCouldAnswer) {
  std::optional<Completion<>> kept;
  AskAndWait([&](const Completion<>& answer) { kept = answer; });
  Frame();
  EXPECT_EQ(trace, "");
  kept.reset();
  Frame();
  EXPECT_EQ(trace, "end");
  AskAndWait([](auto) {});
  Frame();
  EXPECT_EQ(trace, "endend");
}

TEST_F(Tasks, IntervalsTickWhilePausedUntilTheirScopeOrOwnerEnds) {
  SetTimeScale(0);
  auto owner = std::make_unique<Owner>();
  Every(owner.get(), 0.05, [] { trace += "o"; });
  Scope scope = Every(0.03, [] { trace += "s"; });
  const Scope twice = Every(0.03, [] { trace += "2"; }, 2, [] { trace += "end"; });
  for (int i = 0; i < 5; ++i) Frame(0.015);
  EXPECT_EQ(trace, "s2os2end");
  scope.Close();
  Bury(std::move(owner));
  for (int i = 0; i < 9; ++i) Frame(0.015);
  EXPECT_EQ(trace, "s2os2end");
  SetTimeScale(1);
}

TEST(Values, TellThePresentValueThenChangesToWhoIsStillThere) {
  Value<int> value(1);
  std::string seen;
  auto scope = value.Subscribe([&](int now) { seen += "a" + std::to_string(now); });
  {
    Owner owner;
    value.Subscribe(&owner, [&](int now) {
      seen += "b" + std::to_string(now);
      if (now == 2) scope.Close();
    });
    value = 1;
    value = 2;
    value = 3;
  }
  value = 4;
  EXPECT_EQ(seen, "a1b1a2b2b3");
}

TEST(Values, EndWithTheNewestAlthoughAnObserverSetsAnother) {
  Value<int> value(0);
  std::string seen;
  const Scope limit = value.Subscribe([&](int now) {
    if (now > 5) value = 5;
  });
  const Scope show = value.Subscribe([&](int now) { seen += std::to_string(now) + " "; });
  value = 9;
  value = 3;
  EXPECT_EQ(seen, "0 5 3 ");
}

}  // namespace
