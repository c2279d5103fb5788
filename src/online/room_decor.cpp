#include "online/room_decor.h"

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "online/room.h"
#include "roles/own_roles_manager.h"
#include "stage/decor_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

struct Tab { DecorDepth depth; const char *button, *label; };
constexpr Tab kTabs[] = {{DecorDepth::Background, "back", "click_view_back"},
                         {DecorDepth::Foreground, "front", "click_view_front"},
                         {DecorDepth::ForegroundEffect, "effect", "click_view_effect"}};

DecorModel Nothing(DecorDepth depth) {
  return {.Did = OwnRolesManager::NO_ORNAMENTS, .Title = I18N::Text("vs_room_decor_no_select"), .Depth = depth};
}

const Json& DecorsOf(const Room& room) { return room.Told.Get()["decors"]; }

void Track(const char* label) { Tracker::V2_Send("battle_mode", "private_room_edit", label); }

// The host sees each choice at once, the others when it is saved.
class RoomDecorDialog : public BaseDialog {
 public:
  void Fill(Room& of, RoomDecor& shows) {
    room = &of;
    decor = &shows;
    used = Choice(FromJson<std::vector<DecorModel>>(DecorsOf(of)));
    chosen = used;
  }

 private:
  using Choices = std::map<DecorDepth, DecorModel>;
  static Choices Choice(const std::vector<DecorModel>& decors) {
    Choices all;
    for (const Tab& tab : kTabs) all[tab.depth] = Nothing(tab.depth);
    for (const DecorModel& one : decors) all[one.Depth] = one;
    return all;
  }
  bool Changed() const {
    return std::ranges::any_of(kTabs, [&](const Tab& tab) { return chosen.at(tab.depth).Did != used.at(tab.depth).Did; });
  }

  Task<> Start() override {
    Track("enter_back");
    for (const Tab& tab : kTabs)
      Button(ui(tab.button)).OnClick([this, tab] {
        Track(tab.label);
        Open(tab.depth);
      });
    save.OnClick([this] { Save(); });
    closeButton.SetClick([this] { Close(); });
    room->Send(WSMessageType::RoomDecorating);
    {
      const Scope mask = Prompt::LoadingMask();
      goods = co_await DecorManager::GetRoomConfigAsync(room->id);
    }
    Open(DecorDepth::Background);
  }

  void Open(DecorDepth depth) {
    open = depth;
    for (const Tab& tab : kTabs) Paint(ui(tab.button), tab.depth == depth);
    std::vector<DecorModel> choices{Nothing(depth)};
    for (const Goods<DecorModel>& offered : goods)
      if (offered.item && offered.item->Depth == depth && offered.owned) choices.push_back(*offered.item);
    list.DestroyChildren();
    for (const DecorModel& choice : choices) {
      const Button button(MakeLayout("ChoiceButton", list));
      button.SetName(choice.Did);
      button.SetCaption(choice.Title);
      Paint(button, choice.Did == chosen[depth].Did);
      button.OnClick([this, choice] { Choose(choice); });
    }
    save.SetClickable(Changed());
  }
  static void Paint(const Button& button, bool on) {
    button.SetGraphicColor(StyleColor(on ? "good" : "pressed"));
    Text(button.FindBelow("caption")).SetColor(StyleColor(on ? "on_accent" : "ink"));
  }

  void Choose(const DecorModel& choice) {
    chosen[open] = choice;
    if (decor) decor->Try(choice);
    Open(open);
  }

  Task<bool> Save() {
    Track("click_save");
    std::vector<DecorModel> decors;
    for (const auto& [depth, one] : chosen)
      if (one.Did != OwnRolesManager::NO_ORNAMENTS) decors.push_back(one);
    bool saved = false;
    try {
      const Scope mask = Prompt::LoadingMask();
      co_await DecorManager::PostRoomConfigAsync(room->id, decors);
      saved = true;
    } catch (const std::exception&) {
    }
    if (saved) used = chosen;
    ToastManager::Show(I18N::Text(saved ? "save_success" : "save_fail"));
    Open(open);
    co_return saved;
  }

  void Close() {
    Track("click_quit");
    if (!Changed()) return Leave();
    DialogTool::CreateAlertDialog({.message = I18N::Text("vs_room_decors_exit_ask_save"),
                                   .doneText = I18N::Text("vs_room_decors_exit_with_save"),
                                   .doneAction = [this](BaseDialog& ask) { ask.Dismiss(), SaveAndLeave(); },
                                   .showCancel = true,
                                   .cancelText = I18N::Text("vs_room_decors_exit_with_no_save"),
                                   .cancelAction = [this](BaseDialog& ask) { ask.DismissWithCancelSE(), Leave(); }})
        ->Show();
  }
  Task<> SaveAndLeave() {
    if (co_await Save()) Leave();
  }
  void Leave() {
    if (room) room->Send(WSMessageType::RoomDecorated);
    for (const auto& [depth, one] : used)
      if (decor) decor->Try(one);
    DismissWithOKSE();
  }

  Ref<Room> room;
  Ref<RoomDecor> decor;
  std::vector<Goods<DecorModel>> goods;
  Choices used, chosen;
  DecorDepth open = DecorDepth::Background;
  Object list = ui("list");
  Button save = ui("save");
};

}  // namespace

void RoomDecor::SetPlaces(Object background, Object foreground, Object effect) {
  places_[DecorDepth::Background].object = background;
  places_[DecorDepth::Foreground].object = foreground;
  places_[DecorDepth::ForegroundEffect].object = effect;
}

void RoomDecor::Show(const std::vector<DecorModel>& decors) {
  for (const auto& [depth, place] : places_) {
    const auto decor = std::ranges::find(decors, depth, &DecorModel::Depth);
    Try(decor == decors.end() ? Nothing(depth) : *decor);
  }
}

void RoomDecor::Try(const DecorModel& decor) {
  const auto place = places_.find(decor.Depth);
  if (place == places_.end() || std::exchange(place->second.shown, decor.Did) == decor.Did) return;
  place->second.load.Cancel();
  place->second.load = Load(decor.Depth, decor);
}

// What can't be had leaves its place as it was.
Task<> RoomDecor::Load(DecorDepth depth, DecorModel decor) {
  const TemplatePtr made = co_await DecorManager::Instance().LoadPrefabAsync(decor);
  const Object place = places_[depth].object;
  if (made || decor.Did == OwnRolesManager::NO_ORNAMENTS) place.DestroyChildren();
  if (made) made->Make(place);
}

void EditRoomDecor(Room& room, RoomDecor& decor) {
  auto* dialog = DialogManager::GetDialog<RoomDecorDialog>();
  dialog->Fill(room, decor);
  dialog->ShowWithOKSE();
}

}  // namespace game
