#pragma once
// Something that takes time to change and may be wished otherwise meanwhile: who stands in front, how large somebody is,
// which background shows. The latest wish wins, one change at a time.
//
//   Follower<int> place{0, [this](int wish) { return Slide(wish); }};   // a member; Slide is a task
//   place.Want(2);

#include "platform/run/task.h"

namespace platform {

template <class T>
class Follower : public Owner {
 public:
  Follower(T shown, std::function<Task<>(T)> change) : shown_(shown), wish_(shown), change_(std::move(change)) {}
  ~Follower() override { EndTasks(); }
  void Want(T wish) {
    wish_ = std::move(wish);
    if (running_.Ended()) running_ = Run();
  }
  void Begin(T shown) {  // as if there had been no wish before
    running_.Cancel();
    running_ = {};
    shown_ = wish_ = std::move(shown);
  }
  const T& Shown() const { return shown_; }

 private:
  Task<> Run() {
    while (!(shown_ == wish_)) {
      const T next = wish_;
      try {
        co_await change_(next);
      } catch (const std::exception&) {
        ReportError(std::current_exception());
      }
      shown_ = next;
    }
  }
  T shown_, wish_;
  std::function<Task<>(T)> change_;
  Task<> running_;
};

}  // namespace platform
