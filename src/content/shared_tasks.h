#pragma once
// Work that several may want at once, and work that must take turns.

#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string>

#include "platform/run/task.h"

namespace game {

// One task for all who want the same thing. It ends with the last of those who hold the job.
template <class T = void>
class SharedTasks {
 public:
  struct Job : Owner {
    float progress = 0;
    Task<T> task;
  };

  // `start` is a coroutine that takes the job first, and so ends with it.
  template <class Start>
  std::shared_ptr<Job> Join(const std::string& name, Start start) {
    std::erase_if(running_, [](const auto& entry) { return entry.second.expired(); });
    std::shared_ptr<Job> job = running_[name].lock();
    if (!job || job->task.Ended()) {
      job.reset(new Job, [](Job* ended) { Bury(std::unique_ptr<Owner>(ended)); });
      running_[name] = job;
      job->task = start(*job);
    }
    return job;
  }

 private:
  std::map<std::string, std::weak_ptr<Job>> running_;
};

// So many at once; the others wait in line.
//   TaskLimiter::Turn turn(transfers);
//   co_await turn.begun;
class TaskLimiter {
 public:
  explicit TaskLimiter(int capacity) : Capacity(capacity) {}
  int Capacity;

  class Turn {  // ends with the scope, begun or not
   public:
    explicit Turn(TaskLimiter& limiter) : limiter_(limiter) {
      limiter_.waiting_.push_back(this);
      limiter_.Next();
    }
    Turn(const Turn&) = delete;
    ~Turn() {
      if (begun.Ended()) --limiter_.working_;
      else std::erase(limiter_.waiting_, this);
      limiter_.Next();
    }
    Completion<> begun;

   private:
    TaskLimiter& limiter_;
  };

 private:
  void Next() {
    while (working_ < Capacity && !waiting_.empty()) {
      Turn* next = waiting_.front();
      waiting_.pop_front();
      ++working_;
      next->begun.Set();
    }
  }
  int working_ = 0;
  std::deque<Turn*> waiting_;
};

}  // namespace game
