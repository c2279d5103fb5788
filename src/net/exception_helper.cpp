#include "net/exception_helper.h"

#include <cxxabi.h>

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "platform/data/files.h"
#include "platform/net/http.h"

namespace game {
namespace {

template <class... Kinds>
bool IsOneOf(const std::exception_ptr& error) {
  const auto is = [&]<class Kind>(std::in_place_type_t<Kind>) {
    try {
      std::rethrow_exception(error);
    } catch (const Kind&) {
      return true;
    } catch (...) {
      return false;
    }
  };
  return error && (is(std::in_place_type<Kinds>) || ...);
}

}  // namespace

void ExceptionHelper::Handle(std::exception_ptr error) {
  static bool told = false;
  if (IsOneOf<DiskFullError, DiskSpaceNotEnoughException>(error) && !std::exchange(told, true))
    Prompt::Alert(I18N::Text("disk_space_not_enough_hint"));
  if (!IsOneOf<HttpError, TimeoutError, Cancelled, ServerException, TimeSyncException>(error)) Report::Exception(error);
}

bool ExceptionHelper::HandleServerException(std::exception_ptr error) {
  try {
    if (error) std::rethrow_exception(error);
  } catch (const ServerException& refused) {
    const auto code = static_cast<ResponseErrorCode>(refused.ErrorCode.value_or(-1));
    // A refused log-in has a dialog of its own.
    if (code == ResponseErrorCode::LOGIN_INVALID || code == ResponseErrorCode::AUID_INVALID) return true;
    Prompt::Alert(DialogTool::WordsOf(error, DialogTool::ErrorText(error)));
    return true;
  } catch (...) {}
  return false;
}

std::string ExceptionHelper::ToTruncatedLogString(std::exception_ptr error, size_t length) {
  std::string text;
  try {
    if (error) std::rethrow_exception(error);
  } catch (const std::exception& known) {
    char* kind = abi::__cxa_demangle(typeid(known).name(), nullptr, nullptr, nullptr);
    text = std::string(kind ? kind : "error") + ": " + known.what();
    std::free(kind);
  } catch (...) {
    text = "cancelled";
  }
  if (text.size() <= length) return text;
  while (length > 0 && (text[length] & 0xC0) == 0x80) --length;  // whole letters
  return text.substr(0, length);
}

Task<bool> ExceptionHelper::ShowErrorDialogWaitForUserChoice(std::exception_ptr error) {
  const bool retry = co_await Prompt::Retry(error);
  co_return !retry;
}

Task<bool> ExceptionHelper::ShowErrorDialogWaitForUserChoiceWithRetryTimeout(std::exception_ptr error, MaskFactory mask,
                                                                             int delay) {
  if (co_await ShowErrorDialogWaitForUserChoice(error)) co_return true;
  const Scope shown = mask ? mask() : Scope();
  co_await UnscaledDelay(delay);  // a paused song may wait for it
  co_return false;
}

}  // namespace game
