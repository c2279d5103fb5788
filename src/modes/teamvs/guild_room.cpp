// Where a guild gathers three of its own for one side: which side that is, and what comes next for it.

#include "foundation/dialog.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "modes/teamvs/prizes.h"
#include "online/seats.h"
#include "shell/widgets/items.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr const char* kPage = "clan_3v3";

class TeamVSWaits : public View {
 public:
  void Follow(Room& in) {
    room = &in;
    in.Players.Subscribe(this, [this](const auto&) { Refresh(); });
    about.OnClick([this] {
      if (info) DialogTool::ShowRules(info->about_guild);
    });
    prizes.SetTask([this] {
      Tracker::Send(std::string("v2_battle_mode_") + kPage, "click_reward_window");
      return SeePrizes();
    });
    run = Run();
  }

 private:
  Task<> Run() {
    info = co_await TeamVSInfo::Fetch();
    Refresh();
    if (info && info->Waits()) co_await SeePrizes();
  }
  Task<> SeePrizes() {
    co_await ShowPrizes();
    info = co_await TeamVSInfo::Fetch();
    Refresh();
  }
  void Refresh() {
    const RoomPlayer* me = room ? room->Me() : nullptr;
    if (!me) return;
    side = I18N::TextWithArgs("3v3_clan_yourside", {SideName(me->faction)});
    object.SetGraphicColor(SideColor(me->faction));
    const auto next = info ? info->Nearest(me->faction) : std::nullopt;
    const bool busy = !me->host && me->status == RoomPlayer::Ready;
    prizes.SetActive(next && !busy);
    if (!next) return;
    if (!next->Rewards.empty()) prize->Show(next->Rewards.front());
    count = std::to_string(next->Finish) + "/" + std::to_string(next->Target);
    bar.SetAmount(float(next->Finish) / float(std::max(next->Target, 1)));
  }

  Ref<Room> room;
  std::optional<TeamVSInfo> info;
  Text side = ui("side"), count = ui("count");
  Button about = ui("about"), prizes = ui("prizes");
  ItemSlot* prize = Open<ItemSlot>(ui("prize"));
  Image bar = ui("bar");
  Task<> run;
};

void ShowSide(Object screen, Room& room) { Open<TeamVSWaits>(screen.FindBelow("above"))->Follow(room); }
void Paint(Object place, bool loading) { PaintSides(loading ? TeamScreen::Loading : TeamScreen::Prepare, place); }
const RoomPanel kPanel{AppLocation::TeamVS, kPage, ShowSide, nullptr, Paint};

class TeamVSSideDialog : public BaseDialog {
 public:
  std::optional<int> chosen;

 private:
  void Created() override {
    AppState::Guild.Subscribe(this, [this](const auto& mine) {
      if (!mine) Dismiss();
    });
    for (const auto& [button, side, label] : {std::tuple(first, 0, "create_game_click_3v3_select_A"),
                                              std::tuple(second, 1, "create_game_click_3v3_select_B")}) {
      button.SetCaption(SideName(side));
      button.SetGraphicColor(SideColor(side));
      button.OnClick([=, this] {
        Tracker::Send("v2_battle_mode_clan_home", label);
        chosen = side;
        DismissWithOKSE();
      });
    }
  }
  Button first = ui("first"), second = ui("second");
};

}  // namespace

Task<std::optional<int>> ChooseSide() {
  const Ref dialog = DialogManager::GetDialog<TeamVSSideDialog>();
  std::optional<int> chosen;
  dialog->OnDismissAction([&chosen, dialog] { chosen = dialog->chosen; });
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  co_return chosen;
}

}  // namespace game
