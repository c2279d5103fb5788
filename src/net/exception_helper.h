#pragma once
// What to do with an error: drop it, report it, tell the player, or let the player decide to try again.
//
//   const auto guild = ExceptionHelper::NullIfFail(co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(
//       [=] { return ExceptionHelper::FilterHTTPServerException(NetworkHelper::SimpleGetRequestAsync<GuildModel>(...)); }));

#include "foundation/hooks.h"
#include "net/response.h"

namespace game {

template <class T>
T ResultOf(Task<T> task);  // names the type only
template <class T>
using Retried = std::conditional_t<std::is_void_v<T>, bool, std::optional<T>>;

struct ExceptionHelper {
  static constexpr int kRetryDelay = 3000;  // ms
  using MaskFactory = std::function<Scope()>;

  // Where caught errors end. What must be expected of a network and a server is dropped, the rest reported.
  static void Handle(std::exception_ptr error);

  // The data of a reply, which may lack; a refusal throws ServerException or DiamondException.
  template <class T>
  static Task<std::optional<T>> FilterHTTPServerException(Task<Response<T>> request) {
    Response<T> response = co_await std::move(request);
    response.ThrowIfRefused();
    co_return std::move(response.Data);
  }

  // Shows the server's message when the server refused; false for any other error.
  static bool HandleServerException(std::exception_ptr error);
  static std::string ToTruncatedLogString(std::exception_ptr error, size_t length = 500);

  // Each is true when the player gave up. The second waits before it lets the caller try again.
  static Task<bool> ShowErrorDialogWaitForUserChoice(std::exception_ptr error);
  static Task<bool> ShowErrorDialogWaitForUserChoiceWithRetryTimeout(std::exception_ptr error,
                                                                     MaskFactory mask = Prompt::LoadingMask,
                                                                     int delay = kRetryDelay);

  // Attempts until one succeeds or the player gives up: then none, or false for attempts without a value. Also none, at
  // once, for a cancelled attempt and for an error that ends it all.
  template <class Attempt, class T = decltype(ResultOf(std::declval<Attempt>()()))>
  static Task<Retried<T>> ManualRetry(Attempt attempt, MaskFactory mask = Prompt::LoadingMask,
                                      std::function<bool(std::exception_ptr)> ends = {}, int delay = kRetryDelay) {
    while (true) {
      std::exception_ptr error;
      try {
        const Scope shown = mask ? mask() : Scope();
        if constexpr (std::is_void_v<T>) {
          co_await attempt();
          co_return true;
        } else {
          co_return co_await attempt();
        }
      } catch (const Cancelled&) {
        co_return Retried<T>();
      } catch (...) {
        error = std::current_exception();
      }
      if (ends && ends(error)) co_return Retried<T>();
      if (co_await ShowErrorDialogWaitForUserChoiceWithRetryTimeout(error, mask, delay)) co_return Retried<T>();
    }
  }
  // The server's refusals are shown and end it.
  template <class Attempt>
  static auto ManualRetryWithServerExceptionHandling(Attempt attempt, MaskFactory mask = Prompt::LoadingMask,
                                                     int delay = kRetryDelay) {
    return ManualRetry(std::move(attempt), std::move(mask), HandleServerException, delay);
  }

  template <class T>
  static std::optional<T> NullIfFail(std::optional<std::optional<T>> result) {
    return result ? std::move(*result) : std::nullopt;
  }
};

}  // namespace game
