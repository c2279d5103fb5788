#include "platform/run/task.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <new>
#include <thread>

namespace platform {
namespace {

// Not destroyed: who still waits when the program ends isn't lost.
[[clang::no_destroy]] WaitNode frame_waits, end_of_frame_waits;
TaskState* new_state = nullptr;

void MoveAll(WaitNode& from, WaitNode& to) {
  if (from.Empty()) return;
  from.next->previous = to.previous;
  to.previous->next = from.next;
  from.previous->next = &to;
  to.previous = from.previous;
  from.previous = from.next = &from;
}

void ResumeFirst(WaitNode& list) {
  WaitNode& first = *list.next;
  first.Unlink();
  first.task->Resume();
}

}  // namespace

void Pending::Check() {
  seen_ = true;
  if (end_ == End::Cancelled) throw Cancelled();
  if (error_) std::rethrow_exception(error_);
}

void Pending::WakeAll() {
  WaitNode waking;
  MoveAll(waiters_, waking);
  while (!waking.Empty()) ResumeFirst(waking);
}

void* PromiseBase::operator new(size_t size) {
  void* memory = ::operator new(sizeof(TaskState) + size, std::align_val_t(alignof(TaskState)));
  new_state = new (memory) TaskState();
  return new_state + 1;
}

TaskState& PromiseBase::NewState() { return *std::exchange(new_state, nullptr); }

// The state frees the memory, unless the coroutine never came to be.
void PromiseBase::operator delete(void* frame) {
  TaskState& state = static_cast<TaskState*>(frame)[-1];
  if (state.frame_) return;
  state.~TaskState();
  ::operator delete(&state, std::align_val_t(alignof(TaskState)));
}

void PromiseBase::unhandled_exception() {
  try {
    throw;
  } catch (const Cancelled&) {
    state.end_ = Pending::End::Cancelled;
  } catch (...) {
    state.end_ = Pending::End::Failed;
    state.error_ = std::current_exception();
  }
}

void TaskState::Tie(Owner* owner) {
  if (!owner || !owner->Alive()) return;
  tied_ = true;
  owner_ = owner->Life();
  first_ = &owner->tasks_;
  next_ = *first_;
  if (next_) next_->previous_ = this;
  *first_ = this;
}

void TaskState::Untie() {
  if (!first_) return;
  (previous_ ? previous_->next_ : *first_) = next_;
  if (next_) next_->previous_ = previous_;
  first_ = nullptr;
}

void TaskState::Resume() {
  if (!Doomed()) frame_.resume();
}

void TaskState::Finish() {
  if (end_ == End::None) end_ = End::Done;
  Untie();
  Hold();
  waking_ = 1;
  WakeAll();
  waking_ = 0;
  Release();
}

void TaskState::Kill() {
  if (Ended()) return;
  end_ = End::Cancelled;
  Untie();
  Hold();
  const auto frame = std::exchange(frame_, std::noop_coroutine());
  frame.destroy();
  WakeAll();
  Release();
}

void TaskState::Release() {
  if (--holders_ > 0 || !Ended()) return;
  const auto frame = std::exchange(frame_, std::noop_coroutine());
  frame.destroy();  // nothing when the task was killed
  this->~TaskState();
  ::operator delete(this, std::align_val_t(alignof(TaskState)));
}

void FrameWait::Begin(TaskState& waiting) {
  task = &waiting;
  since = FrameCount();
  frame_waits.Append(*this);
}

void EndOfFrame::Begin(TaskState& waiting) {
  task = &waiting;
  end_of_frame_waits.Append(*this);
}

void RunWaits() {
  WaitNode testing, kept;
  MoveAll(frame_waits, testing);
  while (!testing.Empty()) {
    auto& wait = static_cast<FrameWait&>(*testing.next);
    bool over = false;
    if (wait.since != FrameCount()) try {
        over = wait.stop.stop_requested() || wait.Over();
      } catch (...) {  // the condition's error is its task's
        wait.error = std::current_exception();
        over = true;
      }
    if (over) ResumeFirst(testing);
    else kept.Append(wait);
  }
  MoveAll(frame_waits, kept);  // older waits stay before those that began just now
  MoveAll(kept, frame_waits);
}

static Task<> Tick(double seconds, std::function<void()> tick, int times, std::function<void()> end) {
  double next = UnscaledRunningTime();
  for (; times != 0; times -= times > 0) {
    const double now = UnscaledRunningTime();
    next = (now - next < seconds ? next : now) + seconds;  // what fell into a long gap is not made up for
    co_await Until([&] { return UnscaledRunningTime() >= next - 1e-9; });
    Guarded(tick);
  }
  if (end) end();
}
static Task<> TickFor(Owner&, Task<> ticks) { co_await std::move(ticks); }

Scope Every(double seconds, std::function<void()> tick, int times, std::function<void()> end) {
  return Scope([ticks = Tick(seconds, std::move(tick), times, std::move(end))]() mutable { ticks.Cancel(); });
}
void Every(Owner* owner, double seconds, std::function<void()> tick, int times, std::function<void()> end) {
  if (owner) TickFor(*owner, Tick(seconds, std::move(tick), times, std::move(end)));
}

void RunEndOfFrameWaits() {
  WaitNode ending;
  MoveAll(end_of_frame_waits, ending);
  while (!ending.Empty()) ResumeFirst(ending);
}

// --- lives ---

namespace {

struct Slot {
  Owner* owner = nullptr;
  uint32_t generation = 0, next_free = 0;
};
struct Lives {
  std::vector<Slot> slots{1};
  uint32_t free = 0;
};
Lives& AllLives() {
  static auto* lives = new Lives;  // objects with static lifetime may end after everything else
  return *lives;
}

std::vector<std::unique_ptr<Owner>> the_dead;
std::vector<TaskState*> cancelled_tasks;
std::function<void(std::exception_ptr)> error_sink;
const std::thread::id main_thread = std::this_thread::get_id();

}  // namespace

Owner* LifeId::Get() const {
  const Slot& found = AllLives().slots[slot];
  return found.generation == generation ? found.owner : nullptr;
}

Owner::Owner() {
  Lives& lives = AllLives();
  if (!lives.free) {
    lives.free = static_cast<uint32_t>(lives.slots.size());
    lives.slots.emplace_back();
  }
  life_.slot = lives.free;
  Slot& slot = lives.slots[life_.slot];
  lives.free = slot.next_free;
  slot.owner = this;
  life_.generation = ++slot.generation;
}

void EndLife(Owner& owner) {
  if (!owner.Alive()) return;
  Lives& lives = AllLives();
  Slot& slot = lives.slots[owner.life_.slot];
  slot.owner = nullptr;
  slot.next_free = lives.free;
  lives.free = owner.life_.slot;
}

void Owner::EndTasks() {
  EndLife(*this);
  while (tasks_) tasks_->Kill();
}

Owner::~Owner() {
  if (tasks_ && Alive())
    ReportError(std::make_exception_ptr(std::logic_error("a member's destructor lacks EndTasks()")));
  EndTasks();
}

void Owner::operator delete(Owner* owner, std::destroying_delete_t) {
  owner->EndTasks();
  void* const memory = dynamic_cast<void*>(owner);
  owner->~Owner();
  ::operator delete(memory);
}

void Bury(std::unique_ptr<Owner> owner) {
  if (!owner) return;
  EndLife(*owner);
  the_dead.push_back(std::move(owner));
}

void TaskState::Cancel() {
  if (Ended() || cancelled_) return;
  cancelled_ = true;
  Hold();
  cancelled_tasks.push_back(this);
}

// A dying thing may end others, and a closing scope may cancel more: go on until all is quiet.
void FreeTheDead() {
  while (!the_dead.empty() || !cancelled_tasks.empty()) {
    for (TaskState* task : std::exchange(cancelled_tasks, {})) {
      task->Kill();
      task->Release();
    }
    auto dead = std::exchange(the_dead, {});
    for (auto& owner : dead)
      while (owner->tasks_) owner->tasks_->Kill();
  }
}

void ReportError(std::exception_ptr error) {
  if (std::this_thread::get_id() != main_thread) return Post([error] { ReportError(error); });
  if (error_sink) return error_sink(error);
  try {
    std::rethrow_exception(error);
  } catch (const std::exception& known) {
    std::fprintf(stderr, "error: %s\n", known.what());
  } catch (const Cancelled&) {
  } catch (...) {
    std::fprintf(stderr, "error of an unknown kind\n");
  }
}

void SetErrorSink(std::function<void(std::exception_ptr)> sink) { error_sink = std::move(sink); }

// --- threads ---

namespace {

struct Inbox {
  std::mutex lock;
  std::vector<std::function<void()>> actions;
};
Inbox& MainInbox() {
  static auto* inbox = new Inbox;  // threads may still post while the program ends
  return *inbox;
}

class Workers {
 public:
  Workers() {
    const unsigned count = std::max(2u, std::thread::hardware_concurrency());
    for (unsigned i = 0; i < count; ++i) threads_.emplace_back([this](std::stop_token stop) { Work(stop); });
  }
  void Start(std::function<void()> action) {
    {
      std::lock_guard hold(lock_);
      actions_.push_back(std::move(action));
    }
    wake_.notify_one();
  }

 private:
  void Work(std::stop_token stop) {
    while (true) {
      std::function<void()> action;
      {
        std::unique_lock hold(lock_);
        wake_.wait(hold, stop, [&] { return !actions_.empty(); });
        if (stop.stop_requested()) return;  // the program ends: nobody takes the results any more
        action = std::move(actions_.front());
        actions_.pop_front();
      }
      Guarded(action);
    }
  }
  std::mutex lock_;
  std::condition_variable_any wake_;
  std::deque<std::function<void()>>& actions_ =
      *new std::deque<std::function<void()>>;  // tasks may still await the last
  std::vector<std::jthread> threads_;          // last: they use all of the above
};

}  // namespace

void Post(std::function<void()> action) {
  std::lock_guard hold(MainInbox().lock);
  MainInbox().actions.push_back(std::move(action));
}

void StartOnWorker(std::function<void()> action) {
  static Workers workers;
  workers.Start(std::move(action));
}

void RunPosted() {
  std::vector<std::function<void()>> actions;
  {
    std::lock_guard hold(MainInbox().lock);
    actions.swap(MainInbox().actions);
  }
  for (auto& action : actions) Guarded(action);
}

}  // namespace platform
