#include "online/song_ranks.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "online/room.h"
#include "platform/run/within.h"

namespace game {
namespace {

constexpr const char* kNames[] = {TextKey("rank_bronze"),   TextKey("rank_silver"),  TextKey("rank_gold"),
                                  TextKey("rank_platinum"), TextKey("rank_diamond"), TextKey("rank_master")};

class SongRankDialog : public BaseDialog {
 public:
  void Fill(Room& from) {
    room = &from;
    chosen = SongRank(from);
    for (int rank = 100; rank <= 600; rank += 100) {
      const Button level = Level(rank);
      level.SetCaption(SongRankText(rank));
      level.SetClick([this, rank] {
        chosen = rank;
        ShowChoice();
      });
    }
    closeButton.SetClick([this] { Close(); });
    ShowChoice();
  }

 private:
  Button Level(int rank) const { return ui(("level" + std::to_string(rank)).c_str()); }
  void ShowChoice() {
    for (int rank = 100; rank <= 600; rank += 100) {
      const Button level = Level(rank);
      level.SetGraphicColor(StyleColor(rank == chosen ? "good" : "pressed"));
      Text(level.FindBelow("caption")).SetColor(StyleColor(rank == chosen ? "on_accent" : "ink"));
    }
  }
  void Close() {
    if (room && chosen != SongRank(*room)) Ask(room, chosen);
    DismissWithOKSE();
  }
  static Task<> Ask(Ref<Room> room, int rank) {
    try {
      co_await Within(Room::kAnswers, room->Ask(WSMessageType::RoomRankChange, Json::Object{{"rank", rank}}));
    } catch (const std::exception&) {
      Prompt::Alert(I18N::Text("vs_change_rank_fail"));
    }
  }

  Ref<Room> room;
  int chosen = 100;
};

}  // namespace

int SongRank(const Room& room) { return std::clamp(static_cast<int>(room.Told.Get()["rank"].Int()), 100, 600); }
std::string SongRankText(int rank) { return I18N::Text(kNames[std::clamp(rank / 100, 1, 6) - 1]); }

void ChooseSongRank(Room& room) {
  auto* dialog = DialogManager::GetDialog<SongRankDialog>();
  dialog->Fill(room);
  dialog->ShowWithOKSE();
}

}  // namespace game
