#pragma once
// The dialogs that carry another player's request.

#include <optional>

#include "foundation/dialog.h"
#include "models/locations.h"

namespace game {

class BasePlayerMessageDialog : public BaseDialog {
 public:
  BasePlayerMessageDialog();
  void Show() override;
  static std::string GetLocationStr(std::optional<AppLocation> location);  // where the sender is; "" for most places

 protected:
  virtual void OnCancel() = 0;  // the dialog leaves afterwards
  virtual Task<> OnApply() = 0;
};

}  // namespace game
