#pragma once
// Short messages that leave by themselves.
//
//   ToastMessageManager::Instance().ShowMessage(text);   // in the column at the top, with others
//   ToastManager::Show(text);                            // a note on what just failed

#include "foundation/singleton.h"
#include "platform/tree/view.h"

namespace game {

// A toast of the column. Its layout has its type's name.
class BaseToastMessage : public View {
 public:
  double popupTime = 5;                 // seconds
  std::function<void()> dismissAction;  // after it is gone

  void ShowWithTime(float height = 80);
  void ShowPrivateMessageWithTime() { ShowWithTime(112); }
  void ResetInvoke(bool again);  // stops the time that it has left, and starts it anew if so asked
  void Dismiss();

 protected:
  virtual void InitDataForChildren() {}

 private:
  bool dismissed_ = false;
};

class SingleLineToastMessage : public BaseToastMessage {
 public:
  std::string text;

 private:
  Text textField = ui("textField");
  void InitDataForChildren() override { textField = text; }
};

class ToastMessageManager : public Singleton<ToastMessageManager> {
 public:
  ToastMessageManager();
  void Dispose() { parent_.Destroy(); }
  void ShowMessage(const std::string& text);
  template <class T>
  T* Create() {
    return Open<T>(column_);
  }  // the caller fills and shows it

 private:
  Object parent_, column_;
};

struct ToastManager {
  // Stays as long as the text takes to read, or so many seconds; 0: until it is closed.
  static void Show(const std::string& text, std::optional<double> seconds = {});
};

}  // namespace game
