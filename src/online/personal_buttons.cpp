#include "online/personal_buttons.h"

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "online/room.h"
#include "platform/run/within.h"
#include "shell/places.h"

namespace game {
namespace {

Task<bool> Tell(Ref<Room> room, RoomPlayer::Status status) {
  const Scope mask = Prompt::LoadingMask();
  try {
    co_await Within(Room::kAnswers, room->SetStatus(status));
    co_return true;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  co_return false;
}

Task<> EditIn(Ref<Room> room, PersonalButton::Edit edit) {
  const RoomPlayer* me = room->Me();
  if (!me) co_return;
  const bool hosts = me->host;
  if (!hosts && me->status == RoomPlayer::Ready) co_return ToastManager::Show(I18N::Text("vs_cannot_editing"));
  if (!co_await Tell(room, RoomPlayer::Editing)) co_return ToastManager::Show(I18N::Text("vs_internet_error"));
  Task<> editing = edit(room->id);
  const Scope ends([&] { editing.Cancel(); });  // the room may close before there is anything to edit
  // A line that broke meanwhile may have lost the word.
  auto state = LinkState::Available;
  co_await Until([&] {
    if (!room) return true;
    const LinkState before = std::exchange(state, room->link->State.Get());
    if (state == LinkState::Available && before != state) Tell(room, RoomPlayer::Editing);
    return editing.Ended();
  });
  if (room) co_await Tell(room, hosts ? RoomPlayer::Ready : RoomPlayer::Preparing);
}

void Open(Object row, const char* layout, const PersonalButton::Edit& edit) {
  const auto look = platform::Layout::Find(layout);
  if (!look) throw platform::LayoutError(std::string("no layout ") + layout);
  Button(look->Make(row)).OnClick([edit]() -> void {
    if (Room* room = Rooms::Instance().Current()) EditIn(room, edit);
    else edit("");
  });
}

}  // namespace

const char* PlaceInTraces() {
  if (const Room* room = Rooms::Instance().Current()) return room->row.refer;
  return AppState::App == AppLocation::Trial ? "trial" : "home";
}

PersonalButton::PersonalButton(int place, const char* layout, Edit edit) {
  for (const AddOn::Screen screen : {AddOn::Singers, AddOn::Prepare})
    AddOn(screen, place, [=](Object row) { Open(row, layout, edit); });
}

}  // namespace game
