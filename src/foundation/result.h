#pragma once
// The outcome of a load as a value: what was loaded, or the error that ended it. "Perhaps a value" is std::optional.

#include <exception>
#include <optional>
#include <variant>

#include "platform/run/task.h"

namespace game {

template <class T>
class Result {
 public:
  Result(T value) : outcome_(std::move(value)) {}
  Result(std::exception_ptr error) : outcome_(std::move(error)) {}
  template <class E>
    requires std::derived_from<E, std::exception>
  Result(E error) : outcome_(std::make_exception_ptr(std::move(error))) {}

  explicit operator bool() const { return outcome_.index() == 0; }
  const T& operator*() const { return std::get<0>(outcome_); }
  const T* operator->() const { return &std::get<0>(outcome_); }
  std::exception_ptr Error() const { return *this ? nullptr : std::get<1>(outcome_); }
  bool operator==(const Result&) const = default;

  std::optional<T> DropError() const { return *this ? std::optional<T>(**this) : std::nullopt; }
  T OrDefault(T otherwise = {}) const { return *this ? **this : std::move(otherwise); }
  T OrThrow() const {
    if (!*this) std::rethrow_exception(Error());
    return **this;
  }

 private:
  std::variant<T, std::exception_ptr> outcome_;
};

// Awaits a task and keeps its error as the result, a cancellation too.
template <class T>
platform::Task<Result<T>> Caught(platform::Task<T> task) {
  std::exception_ptr error;
  try {
    co_return co_await std::move(task);
  } catch (...) {
    error = std::current_exception();
  }
  co_return error;
}

}  // namespace game
