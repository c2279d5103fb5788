#include "social/emoticons/likes.h"

#include "foundation/app_state.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/toast.h"
#include "realtime/link.h"
#include "shell/boot.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/players.h"

namespace game {
namespace {

int held = 0;

struct GlobalLike {  // 959
  PlayerInfoModel from, to;
  void Json(JsonFields& f) { f("source", from)("target", to); }
};

bool IsSelf(const PlayerInfoModel& player) {
  return player.PlayerID() == UserProfileManager::Instance().GetCurrentPlayerID().value_or("");
}

void ShowPlayer(const PlayerInfoModel& player, const Object& rank, const Text& name) {
  Open<RankImage>(rank)->Show(player.RankInfo);
  name = IsSelf(player) ? I18N::Text("vs_you") : NameOf(player.User);
  name.SetColor(StyleColor(IsSelf(player) ? "good" : "ground"));
}

class LikedToastMessage : public BaseToastMessage {
 public:
  void Fill(const GlobalLike& like) {
    ShowPlayer(like.from, ui("fromRank"), Text(ui("from")));
    ShowPlayer(like.to, ui("toRank"), Text(ui("to")));
  }
};
class LikedYouToastMessage : public BaseToastMessage {  // many may come after a battle of nine
 public:
  void Fill(const GlobalLike& like) {
    ShowPlayer(like.from, ui("fromRank"), Text(ui("from")));
    popupTime = 2.5;
  }
};
template <class Toast>
void Tell(const GlobalLike& like) {
  auto* toast = ToastMessageManager::Instance().Create<Toast>();
  toast->Fill(like);
  toast->ShowWithTime();
}

class Likes : public Singleton<Likes> {
 public:
  Likes() {
    Home().On<GlobalLike>(WSMessageType::GlobalLikeResponse, this, [this](const GlobalLike& like) { Show(like); });
  }

  Task<> Show(GlobalLike like) {
    const bool known =
        !like.from.PlayerID().empty() && !like.to.PlayerID().empty() && like.from.RankInfo && like.to.RankInfo;
    if (!known || AppState::Game == GameLocation::PlayRoom) co_return;
    co_await Until([] { return held == 0; });
    if (!IsSelf(like.from)) SEPlayer::Instance().PlayOneShot("SE_Like_Tap");
    if (IsSelf(like.to)) Tell<LikedYouToastMessage>(like);
    else Tell<LikedToastMessage>(like);
  }
};
const BeginsWithPlayer<Likes> kListen;

}  // namespace

void ShowLike(const PlayerInfoModel& from, const PlayerInfoModel& to) {
  GlobalLike like;
  like.from = from;
  like.to = to;
  Likes::Instance().Show(like);
}

Scope HoldLikes() {
  ++held;
  return Scope([] { --held; });
}

}  // namespace game
