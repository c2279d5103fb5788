#include "online/private_rooms.h"

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "net/app_config_manager.h"
#include "online/room.h"
#include "platform/system/device.h"
#include "platform/ui/controls.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr ConfigKey<int> kCodeLength{"room_id_length", 6};

std::string UpperCase(std::string text) {
  for (char& letter : text)
    if (letter >= 'a' && letter <= 'z') letter += 'A' - 'a';
  return text;
}

void Track(const char* label) { Tracker::Send("v2_battle_mode_home", label); }

class PrivateRoomsDialog : public BaseDialog {
  TextInput code = ui("code");
  Button clean = ui("clean"), join = ui("join"), create = ui("create");

  Task<> Start() override {
    code.OnChange([this](const std::string& typed) {
      if (const std::string letters = UpperCase(typed); letters != typed) return code.SetValue(letters);
      clean.SetActive(!typed.empty());
      Highlight(join, !typed.empty());
      Highlight(create, typed.empty());
    });
    clean.OnClick([this] {
      code.SetValue("");
      code.Focus();
    });
    join.OnClick([this] { Join(); });
    create.OnClick([] {
      Track("click_create_private_room");
      Enter("");
    });
    closeButton.SetClick([this] { DismissWithCancelSE(); });
    // Somebody may have sent it.
    const std::string copied = AppConfigManager::Plain() ? "" : Clipboard();
    code.SetValue(static_cast<int>(copied.size()) == kCodeLength() ? UpperCase(copied) : "");
    return {};
  }

  static void Highlight(const Button& button, bool on) {
    button.SetGraphicColor(StyleColor(on ? "accent" : "pressed"));
    Text(button.FindBelow("caption")).SetColor(StyleColor(on ? "on_accent" : "ink"));
  }

  void Join() {
    Track("click_enter_private_room");
    if (!code.Get().empty()) return void(Enter(code.Get()));
    Prompt::Alert(I18N::Text("vs_room_number_invalid"));
  }

  // The room takes all dialogs away.
  static Task<> Enter(std::string code) {
    const GameStartInfo kPrivate{.mode = AppLocation::VSPrivateRoom, .by = GameStartInfo::Way::Room};
    if (co_await Rooms::Instance().Enter(kPrivate, code)) Track("enter_private_room_success");
  }
};

}  // namespace

void ShowPrivateRooms() { DialogManager::GetDialog<PrivateRoomsDialog>()->ShowWithOKSE(); }

}  // namespace game
