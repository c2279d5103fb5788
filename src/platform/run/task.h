#pragma once
// Coroutines on the frame loop. A task runs at once up to its first real wait and goes on when the wait ends.
//
//   Task<int> Shop::Count() { co_await Delay(200); co_return 3; }
//
// A task whose function is a member of an Owner (or takes a reference to one) ends with that owner, quietly:
// the frame is destroyed, its scopes close, and whoever awaits it gets Cancelled. A task without an owner ends when
// the only task that awaited it has ended. A task nobody awaits goes on by itself; its error goes to the error sink.
//
// Its arguments outlive a wait only as copies, so every reference among them must be to an Owner; the compiler sees to
// it. For the same reason a coroutine can't be a lambda with captures.

#include <concepts>
#include <coroutine>
#include <list>
#include <optional>
#include <stdexcept>
#include <stop_token>
#include <vector>

#include "platform/run/life.h"
#include "platform/run/time.h"

namespace platform {

struct Cancelled {};  // not a std::exception, so that no handler of errors takes it for one
struct TimeoutError : std::runtime_error {
  TimeoutError() : std::runtime_error("timed out") {}
};

class TaskState;

// A place in a list of waits. Lives in the waiting coroutine's frame and leaves the list with it.
struct WaitNode {
  WaitNode *previous = this, *next = this;
  TaskState* task = nullptr;
  WaitNode() = default;
  WaitNode(const WaitNode&) = delete;
  ~WaitNode() { Unlink(); }
  void Unlink() {
    previous->next = next;
    next->previous = previous;
    previous = next = this;
  }
  void Append(WaitNode& node) {  // this is the list's head
    node.Unlink();
    node.previous = previous;
    node.next = this;
    previous->next = &node;
    previous = &node;
  }
  bool Empty() const { return next == this; }
};

// Something that ends once, and that any number of tasks can await.
class Pending {
 public:
  enum class End { None, Done, Failed, Cancelled };
  bool Ended() const { return end_ != End::None; }
  void AddWaiter(WaitNode& node) { waiters_.Append(node); }
  void Check();  // throws the error or Cancelled

 protected:
  ~Pending() {
    if (error_ && !seen_) ReportError(error_);
  }
  void WakeAll();
  End end_ = End::None;
  std::exception_ptr error_;
  bool seen_ = false;

 private:
  WaitNode waiters_;
};

// What stands before a coroutine's frame in memory. It outlives the frame while someone holds the task.
class alignas(16) TaskState : public Pending {
 public:
  void Tie(Owner* owner);
  void Resume();  // does nothing when the task's owner has ended
  void Cancel();  // acts at the end of this frame
  void Hold() { ++holders_; }
  void Release();
  void Abandon() {
    if (holders_ == 1 && !tied_ && !Ended()) Cancel();
  }  // its only waiter has ended
  bool Shared() const { return holders_ - waking_ > 1; }

 private:
  friend struct PromiseBase;
  friend class Owner;
  friend void FreeTheDead();
  void Finish();
  void Kill();
  void Untie();
  bool Doomed() const { return cancelled_ || (tied_ && !owner_.Get()); }

  std::coroutine_handle<> frame_;
  int holders_ = 0;
  int waking_ = 0;  // 1 while it holds itself to tell its waiters
  bool tied_ = false, cancelled_ = false;
  LifeId owner_;
  TaskState *previous_ = nullptr, *next_ = nullptr;  // among its owner's tasks
  TaskState** first_ = nullptr;
};

struct PromiseBase {
  static void* operator new(size_t size);
  static void operator delete(void* frame);
  TaskState& State() { return state; }
  void SetFrame(std::coroutine_handle<> frame) { state.frame_ = frame; }
  TaskState& state = NewState();  // the one that operator new has just made

  template <class First, class... Rest>
  static Owner* OwnerAmong(First& first, Rest&... rest) {
    if constexpr (std::derived_from<First, Owner>) return const_cast<Owner*>(static_cast<const Owner*>(&first));
    else return OwnerAmong(rest...);
  }
  static Owner* OwnerAmong() { return nullptr; }

  struct AtEnd {
    bool await_ready() noexcept { return false; }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> frame) noexcept {
      frame.promise().state.Finish();
    }
    void await_resume() noexcept {}
  };
  std::suspend_never initial_suspend() noexcept { return {}; }
  AtEnd final_suspend() noexcept { return {}; }
  void unhandled_exception();

 private:
  static TaskState& NewState();
};

template <class T>
struct PromiseResult : PromiseBase {
  std::optional<T> value;
  template <class U>
  void return_value(U&& result) {
    value.emplace(std::forward<U>(result));
  }
};
template <>
struct PromiseResult<void> : PromiseBase {
  void return_void() {}
};

template <class T = void>
class Task {
 public:
  struct promise_type : PromiseResult<T> {
    template <class... Args>
    promise_type(Args&... args) {
      this->state.Tie(PromiseBase::OwnerAmong(args...));
    }
    Task get_return_object() {
      const auto frame = std::coroutine_handle<promise_type>::from_promise(*this);
      this->SetFrame(frame);
      return Task(frame);
    }
  };

  Task() = default;  // finished
  Task(const Task& other) : frame_(other.frame_), state_(other.state_) {
    if (state_) state_->Hold();
  }
  Task(Task&& other) noexcept : frame_(other.frame_), state_(std::exchange(other.state_, nullptr)) {}
  Task& operator=(Task other) noexcept {
    std::swap(frame_, other.frame_);
    std::swap(state_, other.state_);
    return *this;
  }
  ~Task() {
    if (state_) state_->Release();
  }  // the task itself goes on

  bool Ended() const { return !state_ || state_->Ended(); }
  void Cancel() {
    if (state_) state_->Cancel();
  }

  struct Awaiter : WaitNode {
    Task awaited;
    explicit Awaiter(Task task) : awaited(std::move(task)) {}
    ~Awaiter() {
      if (!awaited.Ended()) awaited.state_->Abandon();
    }
    bool await_ready() const { return awaited.Ended(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> frame) {
      task = &frame.promise().State();
      awaited.state_->AddWaiter(*this);
    }
    T await_resume() {
      if (awaited.state_) awaited.state_->Check();
      if constexpr (!std::is_void_v<T>) {
        auto& value = awaited.frame_.promise().value;
        if constexpr (std::copy_constructible<T>) {
          if (awaited.state_->Shared()) return *value;
        }
        return std::move(*value);
      }
    }
  };
  Awaiter operator co_await() const& { return Awaiter(*this); }
  Awaiter operator co_await() && { return Awaiter(std::move(*this)); }

 private:
  explicit Task(std::coroutine_handle<promise_type> frame) : frame_(frame), state_(&frame.promise().state) {
    state_->Hold();
  }
  std::coroutine_handle<promise_type> frame_;  // gone when the task was cancelled; the state is still there
  TaskState* state_ = nullptr;
};

// Holds every coroutine to that, `this` included. Looks when all is compiled: a lambda is unknown inside its own body.
template <class... Args>
void CheckCoroutineArguments() {
  const auto lives_on = []<class Arg>(std::type_identity<Arg>) {
    using Value = std::remove_reference_t<Arg>;
    return !std::is_reference_v<Arg> || std::derived_from<Value, Owner> || std::is_empty_v<Value>;
  };
  static_assert((lives_on(std::type_identity<Args>()) && ...), "a reference here may not outlive the first wait");
}
template <class T, void (*)()>
struct CheckedCoroutine {
  using promise_type = typename Task<T>::promise_type;
};

}  // namespace platform

template <class T, class... Args>
struct std::coroutine_traits<platform::Task<T>, Args...>
    : platform::CheckedCoroutine<T, &platform::CheckCoroutineArguments<Args...>> {};

namespace platform {

// Awaits all; the results in order, or the first error in that order. All are awaited from the beginning, so that none goes
// on when whoever awaits them here has ended.
template <class T>
Task<std::vector<T>> All(std::vector<Task<T>> tasks) {
  std::list<typename Task<T>::Awaiter> waits;
  for (auto& task : tasks) waits.emplace_back(std::move(task));
  std::vector<T> results;
  for (auto& wait : waits) results.push_back(co_await wait);
  co_return results;
}
inline Task<> All(std::vector<Task<>> tasks) {
  std::list<Task<>::Awaiter> waits;
  for (auto& task : tasks) waits.emplace_back(std::move(task));
  for (auto& wait : waits) co_await wait;
}

// Waits of the frame loop: tested once a frame, in the order in which they began, never in the frame of the call.
// A stop token ends the wait with Cancelled at its next test.
struct FrameWait : WaitNode {
  int64_t since = 0;
  std::stop_token stop;
  std::exception_ptr error;
  virtual bool Over() = 0;
  void Begin(TaskState& waiting);
  bool await_ready() const { return false; }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> frame) {
    Begin(frame.promise().State());
  }
  void await_resume() const {
    if (error) std::rethrow_exception(error);
    if (stop.stop_requested()) throw Cancelled();
  }

 protected:
  ~FrameWait() = default;
};

struct NextFrame final : FrameWait {
  explicit NextFrame(std::stop_token token = {}) { stop = std::move(token); }
  bool Over() override { return true; }
};

// Scaled time: stands still while the time scale is 0.
struct Delay final : FrameWait {
  explicit Delay(double ms, std::stop_token token = {}) : until(RunningTime() + ms / 1000) { stop = std::move(token); }
  bool Over() override { return RunningTime() >= until - 1e-9; }
  double until;
};
struct UnscaledDelay final : FrameWait {
  explicit UnscaledDelay(double ms, std::stop_token token = {}) : until(UnscaledRunningTime() + ms / 1000) {
    stop = std::move(token);
  }
  bool Over() override { return UnscaledRunningTime() >= until - 1e-9; }
  double until;
};

template <std::predicate Condition>
struct Until final : FrameWait {
  explicit Until(Condition holds, std::stop_token token = {}) : condition(std::move(holds)) { stop = std::move(token); }
  bool Over() override { return condition(); }
  Condition condition;
};

// Raises TimeoutError when the condition does not hold within so many ms of scaled time.
template <std::predicate Condition>
Task<> UntilWithin(double ms, Condition condition, std::stop_token stop = {}) {
  const double limit = RunningTime() + ms / 1000;
  bool held = false;
  co_await Until([&] { return (held = condition()) || RunningTime() >= limit; }, std::move(stop));
  if (!held) throw TimeoutError();
}

// Ticks every so many seconds of unscaled time, the first after one interval; then the end action runs. Ends with the
// scope, or with the owner.
[[nodiscard]] Scope Every(double seconds, std::function<void()> tick, int times = -1, std::function<void()> end = {});
void Every(Owner* owner, double seconds, std::function<void()> tick, int times = -1, std::function<void()> end = {});

// A source that also stops when one of the tokens does.
class LinkedStop : public std::stop_source {
 public:
  explicit LinkedStop(const std::vector<std::stop_token>& tokens) {
    const auto stop = [source = std::stop_source(*this)]() mutable { source.request_stop(); };
    for (const auto& token : tokens) links_.push_back(std::make_unique<Link>(token, stop));
  }

 private:
  using Link = std::stop_callback<std::function<void()>>;
  std::vector<std::unique_ptr<Link>> links_;
};

struct EndOfFrame final : WaitNode {  // this one ends in the frame of the call, after the drawing
  bool await_ready() const { return false; }
  template <class Promise>
  void await_suspend(std::coroutine_handle<Promise> frame) {
    Begin(frame.promise().State());
  }
  void await_resume() const {}
  void Begin(TaskState& waiting);
};

// A result that something else brings: a callback, a socket, the player's choice. Copies share it. Main thread only.
// Who waits for `std::move(done)` is cancelled when no copy is left that could end it.
template <class T = void>
class Completion {
  using Stored = std::conditional_t<std::is_void_v<T>, bool, T>;
  struct State : Pending {
    std::optional<Stored> value;
    long awaited = 0;  // by so many
    void Finish(End how, std::exception_ptr error = nullptr) {
      end_ = how;
      error_ = std::move(error);
      seen_ = true;  // who asked may have lost interest
      WakeAll();
    }
  };

 public:
  Completion() = default;
  Completion(const Completion&) = default;
  Completion(Completion&&) = default;
  Completion& operator=(Completion other) noexcept {
    std::swap(state_, other.state_);
    return *this;
  }
  ~Completion() {
    if (state_ && IsLast()) Cancel();
  }
  bool Ended() const { return state_->Ended(); }
  void Set(Stored value = {}) {  // the first end counts
    if (Ended()) return;
    state_->value = std::move(value);
    auto keep = state_;
    keep->Finish(Pending::End::Done);
  }
  void Fail(std::exception_ptr error) {
    if (auto keep = state_; !Ended()) keep->Finish(Pending::End::Failed, error);
  }
  void Cancel() {
    if (auto keep = state_; !Ended()) keep->Finish(Pending::End::Cancelled);
  }

  struct Awaiter : WaitNode {
    std::shared_ptr<State> state;
    explicit Awaiter(std::shared_ptr<State> awaited) : state(std::move(awaited)) { ++state->awaited; }
    ~Awaiter() { --state->awaited; }
    bool await_ready() const { return state->Ended(); }
    template <class Promise>
    void await_suspend(std::coroutine_handle<Promise> frame) {
      task = &frame.promise().State();
      state->AddWaiter(*this);
    }
    T await_resume() {
      state->Check();
      if constexpr (!std::is_void_v<T>) return *state->value;
    }
  };
  Awaiter operator co_await() const& { return Awaiter(state_); }
  Awaiter operator co_await() && {
    if (IsLast()) Cancel();
    return Awaiter(std::move(state_));
  }

 private:
  bool IsLast() const { return state_.use_count() == state_->awaited + 1; }  // nobody else could end it
  std::shared_ptr<State> state_ = std::make_shared<State>();
};

// Runs the action on the main thread, in its next frame. From any thread.
void Post(std::function<void()> action);
// Runs the action on a worker thread.
void StartOnWorker(std::function<void()> action);

// Runs a function on a worker thread and brings its result back:  auto song = co_await OnWorker([=] { return Decode(bytes); });
template <std::invocable Work>
Task<std::invoke_result_t<Work>> OnWorker(Work work) {
  using T = std::invoke_result_t<Work>;
  struct Job {
    explicit Job(Work&& todo) : work(std::move(todo)) {}
    Work work;
    std::optional<std::conditional_t<std::is_void_v<T>, bool, T>> result;
    std::exception_ptr error;
    Completion<> done;
  };
  auto job = std::make_shared<Job>(std::move(work));
  StartOnWorker([job]() mutable {
    try {
      if constexpr (std::is_void_v<T>) job->work(), job->result = true;
      else job->result.emplace(job->work());
    } catch (...) {
      job->error = std::current_exception();
    }
    Post([job = std::move(job)] { job->done.Set(); });  // the job's last holder is the main thread
  });
  co_await job->done;
  if (job->error) std::rethrow_exception(job->error);
  if constexpr (!std::is_void_v<T>) co_return std::move(*job->result);
}

// The phases of a frame, called by the frame loop.
void RunPosted();
void RunWaits();
void RunEndOfFrameWaits();

}  // namespace platform
