#pragma once
// Signals and observable values. Observers run inside the call, in the order in which they subscribed; one that ends
// or begins meanwhile does not disturb the others, and an observer's error goes to the error sink.

#include <functional>
#include <memory>
#include <utility>
#include <vector>

#include "platform/run/life.h"

namespace platform {

template <class... Args>
class Signal {
 public:
  using Observer = std::function<void(const Args&...)>;

  // Until the scope ends.
  [[nodiscard]] Scope Subscribe(Observer observer) {
    auto entry = Add(std::move(observer), {});
    return Scope([weak = std::weak_ptr(entry)] {
      if (auto ended = weak.lock()) ended->End();
    });
  }
  // Until the owner ends.
  void Subscribe(Owner* owner, Observer observer) { Add(std::move(observer), owner->Life()); }

  void operator()(const Args&... args) const {
    const auto list = list_;  // observers may destroy the signal
    if (!list) return;
    const size_t count = list->size();
    for (size_t i = 0; i < count && i < list->size(); ++i) {
      const auto entry = (*list)[i];
      if (!entry->Active()) continue;
      ++entry->running;
      Guarded([&] { entry->call(args...); });
      if (--entry->running == 0 && entry->ended) entry->call = nullptr;
    }
  }

 private:
  struct Entry {
    Observer call;
    LifeId owner;
    int running = 0;  // what is running can't be freed yet
    bool ended = false;
    bool Active() const { return !ended && (owner == LifeId{} || owner.Get()); }
    void End() {
      ended = true;
      if (running == 0) call = nullptr;
    }
  };
  std::shared_ptr<Entry> Add(Observer observer, LifeId owner) {
    auto entry = std::make_shared<Entry>(std::move(observer), owner);
    auto list = std::make_shared<std::vector<std::shared_ptr<Entry>>>();  // a running call keeps the old list
    if (list_)
      for (const auto& old : *list_)
        if (old->Active()) list->push_back(old);
    list->push_back(entry);
    list_ = std::move(list);
    return entry;
  }
  std::shared_ptr<std::vector<std::shared_ptr<Entry>>>
      list_;  // none before the first: static signals are there before all else
};

// A value that tells its observers: the present value at once, then each change. Setting an equal value is silent.
template <class T>
class Value {
 public:
  Value() = default;
  Value(T value) : value_(std::move(value)) {}
  Value(const Value&) = delete;
  Value& operator=(const Value&) = delete;

  const T& Get() const { return value_; }
  operator const T&() const { return value_; }
  const T* operator->() const { return &value_; }

  void Set(T value) {
    if constexpr (requires { value_ == value; })
      if (value_ == value) return;
    value_ = std::move(value);
    Notify();
  }
  Value& operator=(T value) {
    Set(std::move(value));
    return *this;
  }
  void Notify() { changed_(T(value_), int(++*changes_)); }  // although nothing changed

  [[nodiscard]] Scope Subscribe(std::function<void(const T&)> observer) {
    Guarded([&] { observer(value_); });
    return changed_.Subscribe(OnlyTheNewest(std::move(observer)));
  }
  void Subscribe(Owner* owner, std::function<void(const T&)> observer) {
    Guarded([&] { observer(value_); });
    changed_.Subscribe(owner, OnlyTheNewest(std::move(observer)));
  }

 private:
  // When an observer sets the next value, those after it must not hear of the old one last.
  auto OnlyTheNewest(std::function<void(const T&)> observer) const {
    return [observer = std::move(observer), changes = changes_](const T& value, int change) {
      if (change == *changes) observer(value);
    };
  }
  T value_{};
  std::shared_ptr<int> changes_ = std::make_shared<int>(0);
  Signal<T, int> changed_;
};

}  // namespace platform
