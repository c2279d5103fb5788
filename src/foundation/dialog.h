#pragma once
// Dialogs. One derives from BaseDialog and is made, hidden, by its type:
//
//   auto* dialog = DialogManager::GetDialog<FilterDialog>();
//   dialog->LoadData(filter);
//   dialog->Show();
//   co_await dialog->WaitForDismiss();
//
// Its look is the layout of its name; without one it has the common frame, DialogFrame. A layout that begins with
// "use DialogFrame" puts its own widgets between the message and the buttons.

#include "platform/tree/view.h"

namespace game {

class BaseDialog : public View, public Touchable {
 public:
  BaseDialog();

  // Any of them may be missing in a dialog's own layout.
  Text titleLabel = ui_if("titleLabel"), messageLabel = ui_if("messageLabel");
  Button doneButton = ui_if("doneButton"), cancelButton = ui_if("cancelButton"), otherButton = ui_if("otherButton");
  Button closeButton = ui_if("closeButton");

  virtual void Show();
  virtual void Dismiss();  // gone; its memory stays to the end of the frame
  void ShowWithOKSE();
  void DismissWithOKSE();
  void DismissWithCancelSE();
  bool IsShowing() const { return showing_; }
  Task<> WaitForDismiss(std::stop_token stop = {});  // also ends when the dialog is destroyed

  // One more action: after the dialog has left the screen, and after a new one of its type could be made.
  void OnDismissAction(std::function<void()> action) { on_dismiss_.push_back(std::move(action)); }
  void OnReleaseAction(std::function<void()> action) { on_release_.push_back(std::move(action)); }
  void CloseWith(BaseDialog* parent);  // once that one is dismissed, so is this one

  void SetTitle(std::string_view text);
  void SetMessage(std::string_view text);
  Object Content();  // a column below the message, for widgets made in code

  bool DoNotDismissWhenLoading = false;  // stays when all others are dismissed

 protected:
  virtual void Appear();  // its movement when it comes

 private:
  void Release(const Finger& finger, bool inside) override;  // a tap beside the panel is one on its cross
  Task<> KeepOffQuickFingers();

  Object panel_ = ui_if("panel"), content_ = panel_.Find("content");
  bool showing_ = false, dismissed_ = false;
  std::vector<std::function<void()>> on_dismiss_, on_release_;
};

struct DialogManager {
  static constexpr int SORTING_ORDER_LIMIT = 32680;  // what lies above every dialog has the orders from here to 32767

  // The one dialog of its type: the open one, or a new one above all others.
  template <class T>
  static T* GetDialog() {
    if (BaseDialog* present = Find({&kType<T>, ""})) return static_cast<T*>(present);
    return Make<T>({&kType<T>, ""}, Layout::Find(TypeName<T>()));
  }
  // A new one each time.
  template <class T>
  static T* GetIndependentDialog() {
    static int count = 0;
    return Make<T>({&kType<T>, "#" + std::to_string(++count)}, Layout::Find(TypeName<T>()));
  }
  // From a layout that came with downloaded content; kept under its name until it is released.
  template <class T>
  static T* GetDialogFromPrefab(const std::string& name, std::shared_ptr<const Layout> layout) {
    BaseDialog* present = Find({&kType<T>, name});
    if (present) Raise(present);
    return present ? static_cast<T*>(present) : Make<T>({&kType<T>, name}, std::move(layout));
  }
  template <class T>
  static bool IsDialogShowing() {
    const BaseDialog* dialog = Find({&kType<T>, ""});
    return dialog && dialog->IsShowing();
  }

  static void ReleaseDialog(BaseDialog* dialog);
  static void DismissAllDialog(BaseDialog* but = nullptr);
  static void Raise(BaseDialog* dialog);  // above all others: one that is open says something new
  static void AddBaseSort(int orders);    // room for canvases that a dialog puts above itself
  static Object DialogParent();           // stays through scenes

 private:
  // The type itself: two files may have dialogs of one name. The text tells several of one type apart.
  using Key = std::pair<const char*, std::string>;
  template <class T>
  static constexpr char kType = 0;

  template <class T>
  static T* Make(const Key& key, std::shared_ptr<const Layout> layout) {
    T* dialog = MakeRoot(TypeName<T>(), std::move(layout)).template Add<T>();
    Register(key, dialog);
    return dialog;
  }
  static BaseDialog* Find(const Key& key);
  static Object MakeRoot(const std::string& name, std::shared_ptr<const Layout> layout);
  static void Register(const Key& key, BaseDialog* dialog);
  static int NextOrder();
};

}  // namespace game
