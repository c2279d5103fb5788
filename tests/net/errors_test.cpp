/*
 * Checks what becomes of an error: whether it is reported, shown to the player or answered with
 * another attempt. The first test hands errors straight to ExceptionHelper. The others run a
 * scripted request through its retry loop, with the prompts replaced by counters, and compare the
 * attempts, dialogs and masks.
 */
#include "local_game.h"
#include "net/exception_helper.h"
#include "platform/net/http.h"

namespace game {
namespace {

// Takes the error by its own type, since make_exception_ptr stores the static type and a base
// would cut the rest off.
template <class E>
std::exception_ptr Error(E error) {
  return std::make_exception_ptr(std::move(error));
}

TEST(Errors, AreReportedOnlyWhenNobodyExpectsThem) {
  int reported = 0;
  // The hook is shared and the lambda refers to a local, so the old one is put back below.
  const auto before = std::exchange(Report::Exception, [&](auto) { ++reported; });
  for (const auto& expected : {Error(HttpError({})), Error(TimeoutError()), Error(Cancelled()),
                               Error(ServerException(3, "")), Error(DiamondException("")), Error(TimeSyncException())})
    ExceptionHelper::Handle(expected);
  EXPECT_EQ(reported, 0);
  ExceptionHelper::Handle(Error(NoResponseException()));
  ExceptionHelper::Handle(Error(DiskSpaceNotEnoughException()));
  EXPECT_EQ(reported, 2);
  Report::Exception = before;
  // The limit includes the type's name: "std::out_of_range" has 17 characters and ": " fills the
  // 19, which leaves no room for the message.
  EXPECT_EQ(ExceptionHelper::ToTruncatedLogString(Error(std::out_of_range("far")), 19), "std::out_of_range: ");
}

// A request whose attempts end as told, and a player who gives up at the last error.
class Retries : public testing::Test, public Owner {
 protected:
  void SetUp() override {
    Prompt::Retry = [this](auto) -> Task<bool> { return Answer(); };
    Prompt::Alert = [this](std::string message) { alerts += message; };
  }
  void TearDown() override { Prompt::Retry = retry, Prompt::Alert = alert; }
  // Agrees to retry until the dialogs reach the patience: with 2, the first is accepted and the
  // second declined.
  Task<bool> Answer() {
    ++dialogs;
    co_return dialogs < patience;
  }
  Task<int> Attempt() {
    // An attempt beyond the planned ones throws from at(). The frame awaited next makes the
    // outcome arrive later, as a real answer would.
    const auto outcome = outcomes.at(attempts++);
    co_await NextFrame();
    if (outcome) std::rethrow_exception(outcome);
    co_return 7;
  }
  std::optional<int> Run() {
    // Counts the masks put up in all and those still up. The returned scope takes its mask down,
    // so shown has to be back at 0 after a run, however it ends.
    const auto mask = [this] {
      ++masks, ++shown;
      return Scope([this] { --shown; });
    };
    return Await(ExceptionHelper::ManualRetryWithServerExceptionHandling([this] { return Attempt(); }, mask));
  }

  const std::function<Task<bool>(std::exception_ptr)> retry = Prompt::Retry;
  const std::function<void(std::string)> alert = Prompt::Alert;
  std::vector<std::exception_ptr> outcomes;
  size_t attempts = 0;
  int dialogs = 0, patience = 9, masks = 0, shown = 0;
  std::string alerts;
};

TEST_F(Retries, GoOnUntilOneSucceeds) {
  outcomes = {Error(HttpError({})), Error(NoResponseException()), nullptr};
  const double start = RunningTime();
  EXPECT_EQ(Run(), 7);
  EXPECT_GE(RunningTime() - start, 6);
  EXPECT_EQ(dialogs, 2);
  EXPECT_EQ(masks, 5);
  EXPECT_EQ(shown, 0);
}

TEST_F(Retries, EndWhenThePlayerGivesUp) {
  // The third outcome would succeed but is never reached, because the player declines at the
  // second dialog.
  outcomes = {Error(HttpError({})), Error(HttpError({})), nullptr};
  patience = 2;
  EXPECT_FALSE(Run());
  EXPECT_EQ(attempts, 2u);
  EXPECT_EQ(shown, 0);
}

TEST_F(Retries, EndAtOnceWhenTheServerRefusesOrTheRequestIsCancelled) {
  outcomes = {Error(ServerException(Json::Parse(R"({"err_code":61,"message":"Wait for _$name$_.","name":"Ada"})"))),
              Error(Cancelled())};
  // Each run uses up one outcome, as attempts goes on counting. The alert is checked between the
  // runs and takes the name from the server's reply.
  EXPECT_FALSE(Run());
  EXPECT_EQ(alerts, "Wait for Ada.");
  EXPECT_FALSE(Run());
  EXPECT_EQ(dialogs, 0);
}

}  // namespace
}  // namespace game
