#pragma once
// The dialogs that every screen uses. What is made here is not yet shown; it is the shared dialog of its kind, so a
// second call while one is open fills that one anew. An action that is added to a button afterwards finds it gone.

#include "foundation/dialog.h"
#include "models/ws_error.h"

namespace game {

using DialogAction = std::function<void(BaseDialog& dialog)>;  // it dismisses the dialog itself

class ErrorDialog : public BaseDialog {};
class SimpleAlertDialog : public BaseDialog {
 public:
  Object ADIcon = ui_if("ADIcon");
};
class PlainDialog : public BaseDialog {};

// One button to go on, and a way out of it. The caller wires them.
class ConfirmTipsDialog : public BaseDialog {
 public:
  void ShowWithClose(std::string_view confirm);
  void ShowWithCancel(std::string_view confirm, std::string_view cancel);
};

// Its buttons run the actions and leave it open.
class ConfirmPurchaseDialog : public BaseDialog {
 public:
  void Init(std::string_view tips, std::function<void()> confirm, std::function<void()> cancel = {});
};

class DiamondNotEnoughDialog : public BaseDialog {};

struct AlertOptions {
  std::string title = "", message = "";
  std::string doneText = "";     // without one the alert stays up through loading screens
  DialogAction doneAction = {};  // none: dismissed
  bool showCancel = false, showClose = false;
  std::string cancelText = "";
  DialogAction cancelAction = {};
};

struct ErrorOptions {
  std::optional<std::string> title, doneText;  // none: the common title; "Try again" if there is an action, else "OK"
  DialogAction doneAction = {};
  std::string cancelText = "";
  DialogAction cancelAction =
      {};  // of the close button, too; the cancel button shows when there is a text or an action
};

struct DialogTool {
  static SimpleAlertDialog* CreateAlertDialog(AlertOptions options);
  static Task<bool> Ask(AlertOptions question);  // shows it; true when the player agreed, by its first button
  static ErrorDialog* CreateErrorDialog(const std::string& message, ErrorOptions options = {});
  static ErrorDialog* CreateErrorDialog(std::exception_ptr error, ErrorOptions options = {});
  static std::string ErrorText(std::exception_ptr error, bool asksToRetry = false);
  static std::string WordsOf(std::exception_ptr error);  // the server's, for the player, when it refused; may be ""
  static void ShowSimpleErrorDialog(std::exception_ptr error);  // nothing for a cancellation
  static PlainDialog* CreateDialog();                           // the caller fills it

  static void ShowDiamondNotEnoughDialog(std::function<void()> confirm = {}, std::function<void()> cancel = {},
                                         int missing = 0);  // 0: nobody knows how many
  static ConfirmPurchaseDialog* ShowConfirmPurchaseDialog(int price, const std::string& title,
                                                          std::function<void()> confirm,
                                                          std::function<void()> cancel = {});
  static PlainDialog* CreateObtainedAllBoardRewardHintDialog();
};

}  // namespace game
