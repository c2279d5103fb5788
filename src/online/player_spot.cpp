#include "online/player_spot.h"

#include "shell/widgets/players.h"

namespace game {
namespace {

constexpr float kScale = 205;  // canvas units for one of the stage
constexpr double kBeat = 0.6;  // s

}  // namespace

PlayerSpot::PlayerSpot() {
  figure_->object.SetScale(kScale);
  figure_->LoadRoleFinishEvent = [this](auto&, auto&, Object singer) { Place(singer); };
}

void PlayerSpot::Place(Object singer) {
  figure_->object.SetPosition(singer.Position() * -kScale);  // from where the stage needs it
  spinner_.SetActive(false);
}

void PlayerSpot::Show(const RoomPlayer* player, bool is_me) {
  const bool free = !player || player->id.empty();
  free_.SetActive(free);
  name_.SetActive(!free);
  you_.SetActive(!free && is_me);
  const auto role = free ? std::nullopt : player->user.BF;
  const std::string shows = free ? "" : player->id + (role ? role->Rid : "");
  if (!free) name_ = NameOf(player->user);
  if (std::exchange(shown_, shows) == shows) return;
  spinner_.SetActive(!free);
  figure_->object.SetActive(!free);
  beside_.SetActive(!free);
  if (free) return;
  if (role) figure_->LoadRoleWithDecor(role);
  else Place(figure_->UpdateRoleFromPrefab(Template::Find("BF_Default"), true));  // with whom everybody begins
  if (beside_) PlayerRow::Beside(beside_, {.User = player->user}, "private_room");
}

void PlayerSpot::Say(const EmoticonInfoModel& emoticon) {
  figure_->RefreshEmojiPosition(figure_->object.ToWorld().Inverse() * figure_->GetVSInfoPosition(true));
  figure_->ShowEmoji(emoticon, true);
}

void PlayerSpot::SetNote(std::string_view text, const char* color) {
  note_ = text;
  note_.SetColor(StyleColor(color));
}

void PlayerSpot::Frame() {
  const int beat = static_cast<int>(RunningTime() / kBeat);
  if (std::exchange(beat_, beat) == beat) return;
  if (auto* singer = figure_->GetRoleAnimator<SingerAnimator>()) singer->PlayIdleIfNeed();
  figure_->PlayDecorsIdleIfNeed();
}

void ShowVisitor(Object place, const PlayerInfoModel& player, std::string_view about) {
  place.DestroyChildren();
  const Object card = MakeLayout("Visitor", place);
  Open<RankImage>(card.FindBelow("rank"))->Show(player.RankInfo);
  auto* spot = card.Add<PlayerSpot>();
  RoomPlayer visitor;
  visitor.id = player.PlayerID();
  visitor.user = player.User.value_or(UserModel());
  spot->Show(&visitor, false);
  spot->SetNote(about, "quiet");
}

}  // namespace game
