// The door to all rooms.

#include "battle/match.h"
#include "foundation/dialog_tool.h"
#include "foundation/exceptions.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "net/app_manager.h"
#include "online/room.h"
#include "platform/net/http.h"
#include "platform/tree/scene.h"
#include "shell/iris.h"
#include "shell/places.h"

namespace game {
namespace {

struct Refusal {
  int code;
  const char* text;
};
constexpr Refusal kRefusals[] = {{6, TextKey("vs_room_not_exist")},
                                 {42, TextKey("vs_room_has_left")},
                                 {43, TextKey("vs_room_full")},
                                 {44, TextKey("vs_room_is_playing")}};

std::string WhyNot(std::exception_ptr error, const ModeRow& row, bool joining) {
  try {
    std::rethrow_exception(error);
  } catch (const HttpError&) {
    return I18N::Text("vs_network_error");
  } catch (const ServerException& refused) {
    for (const auto& [code, text] : kRefusals)
      if (joining && refused.ErrorCode == code) return I18N::Text(text);
    if (row.closed && refused.ErrorCode == kRefusals[0].code) return I18N::Text(row.closed);
  } catch (const WSCommonErrorException&) {
    // Its words, if there are some.
  } catch (const std::exception&) {
    ReportError(error);
  }
  return DialogTool::WordsOf(error, I18N::Text(joining ? "vs_join_room_fail" : "vs_create_room_fail"));
}

}  // namespace

Task<bool> Rooms::Enter(GameStartInfo info, std::string token) {
  if (std::exchange(entering_, true)) co_return false;
  const Scope done([this] { entering_ = false; });
  if (room_) DialogManager::DismissAllDialog();  // they are about this room
  const Scope mask = Prompt::LoadingMask();
  Leave(true);
  std::exception_ptr failure;
  auto room = std::make_unique<Room>(info);
  try {
    co_await room->Open(token);
    if (room->gone_) throw NoResponseException("the room is gone");
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  if (failure) {
    const std::string why = WhyNot(failure, room->row, !token.empty());
    Bury(std::move(room));
    Prompt::Alert(why);
    co_return false;
  }
  room_ = std::move(room);
  DialogManager::DismissAllDialog();
  bool shows = false;
  const Scope shown = SceneShown.Subscribe([&](const std::string&) { shows = true; });
  room_->Arrive();
  Entered(info);
  co_await Until([&] { return shows || !room_; });  // a second tap on its way there would open a second room
  co_return true;
}

void Rooms::Adopt(GameStartInfo info, std::unique_ptr<Link> link, const Message& start) {
  Leave(true);
  room_ = std::make_unique<Room>(std::move(info));
  room_->id = start.payload["room"]["id"].String();
  room_->Take(start.payload["room"]);
  room_->Hold(std::move(link));
  room_->Hear(start);
  if (!room_) return;  // there is no seat for this player
  DialogManager::DismissAllDialog();
  room_->Arrive();
  Entered(room_->info);
}

void Rooms::Quit() {
  Leave();
  Match::Current = nullptr;  // its songs and figures end before the engine does
}

void Rooms::Leave(bool for_another) {
  if (!room_) return;
  room_->for_another_ = for_another;
  room_->EndMatch();
  Bury(std::move(room_));
}

void Rooms::BackToTab(const std::string& text) {
  const bool with_friend = room_ && room_->row.app == AppLocation::VSPrivateRoom;
  Leave();
  DialogManager::DismissAllDialog();
  AppManager::ChangeLocation(AppLocation::TabMain, GameLocation::Prepare);
  if (!with_friend) LatestTab::Instance().type = NavigationType::Versus;
  GoThroughIris("MainRoom");
  if (!text.empty()) Prompt::Alert(text);
}

}  // namespace game
