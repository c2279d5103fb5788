#include "foundation/ask.h"

#include "foundation/dialog_tool.h"

namespace game {

Task<bool> Ask(std::string question, std::string yes, std::string no) {
  const auto agreed = std::make_shared<bool>(false);
  auto* dialog = DialogTool::CreateAlertDialog({.message = question,
                                                .doneText = yes,
                                                .doneAction =
                                                    [agreed](BaseDialog& dialog) {
                                                      *agreed = true;
                                                      dialog.DismissWithOKSE();
                                                    },
                                                .showCancel = true,
                                                .cancelText = no});
  dialog->Show();
  co_await dialog->WaitForDismiss();
  co_return *agreed;
}

}  // namespace game
