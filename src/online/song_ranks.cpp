#include "online/song_ranks.h"

#include <algorithm>
#include <map>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "online/room.h"
#include "shell/widgets/players.h"
#include "shell/widgets/rank_text.h"

namespace game {
namespace {

class SongRankDialog : public BaseDialog {
 public:
  void Fill(Room& from) {
    room = &from;
    chosen = SongRank(from);
    ranks.DestroyChildren();
    levels.clear();
    for (const Ranks rank : RanksToOffer({chosen, Ranks::Master})) {
      if (rank > Ranks::Master) break;
      const Button level(MakeLayout("SongRank", ranks));
      level.SetName("level" + std::to_string(int(rank)));
      level.SetCaption(SongRankText(rank));
      Open<RankImage>(level.Find("rank"))->Show(VSRankModel{.Rank = int(rank)});
      level.SetClick([this, rank] {
        chosen = rank;
        ShowChoice();
      });
      levels[rank] = level;
    }
    closeButton.SetClick([this] { Close(); });
    ShowChoice();
  }

 private:
  void ShowChoice() {
    for (const auto& [rank, level] : levels) {
      level.SetGraphicColor(StyleColor(rank == chosen ? "good" : "pressed"));
      Text(level.FindBelow("caption")).SetColor(StyleColor(rank == chosen ? "on_accent" : "ink"));
    }
  }
  void Close() {
    if (room && chosen != SongRank(*room)) Ask(room, chosen);
    DismissWithOKSE();
  }
  static Task<> Ask(Ref<Room> room, Ranks rank) {
    try {
      co_await room->Ask(WSMessageType::RoomRankChange, Json::Object{{"rank", int(rank)}});
    } catch (const std::exception&) {
      if (room) room->Complain(I18N::Text("vs_change_rank_fail"));
    }
  }

  Ref<Room> room;
  Object ranks = ui("ranks");
  std::map<Ranks, Button> levels;
  Ranks chosen{};
};

}  // namespace

Ranks SongRank(const Room& room) {
  const Ranks rank = VSRankModel{.Rank = int(room.Told.Get()["rank"].Int())}.GetRank();
  return std::clamp(rank, Ranks::Bronze, Ranks::Master);
}
std::string SongRankText(Ranks rank) {
  const std::string name = RankText(rank);
  return rank < Ranks::Master ? name : I18N::TextWithArgs("choose_songs_aboverank", {name});
}

void ChooseSongRank(Room& room) {
  auto* dialog = DialogManager::GetDialog<SongRankDialog>();
  dialog->Fill(room);
  dialog->ShowWithOKSE();
}

}  // namespace game
