#include "net/polled.h"

namespace game {
namespace {
constexpr int64_t kLeastPause = 5000;  // ms

bool ServerIsBroken(const std::exception& error) {
  const auto* failed = dynamic_cast<const HttpError*>(&error);
  return failed && failed->result.status == 500;
}
}  // namespace

Scope PollLoop::Watch() {
  ++watchers_;
  if (loop_.Ended() && refresh_.Ended()) Begin(0);
  return Scope([loop = Ref(this)] {
    if (loop && --loop->watchers_ == 0) std::exchange(loop->loop_, {}).Cancel();
  });
}

void PollLoop::Hurry() {
  if (!loop_.Ended()) Begin(0);
}

void PollLoop::Begin(int64_t wait) {
  loop_.Cancel();
  loop_ = Run(wait);
}

// A question is asked when the pause since the last one is over, and that one has ended.
Task<> PollLoop::Run(int64_t wait) {
  co_await Delay(static_cast<double>(wait));
  while (true) {
    const double asked = RunningTime();
    std::exception_ptr refusal;
    bool there = true;
    try {
      there = co_await Ask();
    } catch (const ServerException&) {
      refusal = std::current_exception();
    } catch (const std::exception& error) {  // the next one may arrive
      if (ServerIsBroken(error)) {
        Refresh();  // the player decides
        co_return;
      }
    }
    if (refusal) explain(refusal);
    if (refusal || !there) {
      Refused();
      co_return;
    }
    if (Pause() <= 0) co_return;
    const double next = asked + static_cast<double>(std::max(Pause(), kLeastPause)) / 1000;
    co_await Until([next] { return RunningTime() >= next; });
  }
}

// One at a time, however many wait for it.
Task<bool> PollLoop::Refresh() {
  if (refresh_.Ended()) refresh_ = AskWithMask();
  return refresh_;
}

Task<bool> PollLoop::AskWithMask() {
  std::exchange(loop_, {}).Cancel();
  const auto refused = [this](std::exception_ptr error) {
    try {
      std::rethrow_exception(error);
    } catch (const ServerException&) {
      explain(error);
      return true;
    } catch (...) {
      return false;
    }
  };
  const std::optional<bool> there =
      co_await ExceptionHelper::ManualRetry([this] { return Ask(); }, Prompt::LoadingMask, refused);
  if (!there.value_or(false)) {
    Refused();
    co_return false;
  }
  if (watchers_ > 0 && Pause() > 0) Begin(std::max(Pause(), kLeastPause));
  co_return true;
}

}  // namespace game
