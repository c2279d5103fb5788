#pragma once
// The dialogs that every screen uses. What is made here is not yet shown; it is the shared dialog of its kind, so a
// second call while one is open fills that one anew. Whatever its buttons are for, it closes first.

#include "foundation/dialog.h"
#include "models/ws_error.h"

namespace game {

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
  std::string doneText = "";  // without one the alert stays up through loading screens
  std::function<void()> doneAction = {};
  bool showCancel = false, showClose = false;
  std::string cancelText = "";
  std::function<void()> cancelAction = {};
};

struct ErrorOptions {
  std::optional<std::string> title, doneText;  // none: the common title; "Try again" if there is an action, else "OK"
  std::function<void()> doneAction = {};
  std::string cancelText = "";
  // Of the close button, too. The cancel button shows when there is a text or an action.
  std::function<void()> cancelAction = {};
};

struct DialogTool {
  static SimpleAlertDialog* CreateAlertDialog(AlertOptions options);
  static void ShowRules(std::string rules);      // how a mode or a board works
  static Task<bool> Ask(AlertOptions question);  // shows it; true when the player agreed, by its first button
  static ErrorDialog* CreateErrorDialog(const std::string& message, ErrorOptions options = {});
  static ErrorDialog* CreateErrorDialog(std::exception_ptr error, ErrorOptions options = {});
  static std::string ErrorText(std::exception_ptr error, bool asksToRetry = false);
  // The server's, for the player, when it refused; else ours.
  static std::string WordsOf(std::exception_ptr error, std::string ours = "");
  static void ShowSimpleErrorDialog(std::exception_ptr error);  // nothing for a cancellation
  static PlainDialog* CreateDialog();                           // the caller fills it

  static void ShowDiamondNotEnoughDialog(std::function<void()> lead_to_more, int missing,  // 0: nobody knows how many
                                         std::string event = "v2_market_diamond_window");
  static ConfirmPurchaseDialog* ShowConfirmPurchaseDialog(int price, const std::string& title,
                                                          std::function<void()> confirm,
                                                          std::function<void()> cancel = {});
  static PlainDialog* CreateObtainedAllBoardRewardHintDialog();
};

}  // namespace game
