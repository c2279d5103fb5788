/*
 * Shows the offer to sing against another singer and starts that play. ShowChallenge makes sure
 * that there is a challenge, lets the dialog turn it into a SingerChallenge and opens it. Both
 * start buttons lead to Begin, one directly and one after an advertisement that adds health. Begin
 * finds the song, closes the dialogs, leaves the room and hands song and challenge to the play.
 */
#include "meta/characters/challenge.h"

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "online/room.h"
#include "platform/run/steps.h"
#include "shell/scene_helper.h"
#include "songs/play.h"
#include "songs/songs_manager.h"
#include "stage/figure.h"
#include "telemetry/ad_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kExtraHp = 5;  // for an advertisement

class RoleChallengeDialog : public BaseDialog {
 public:
  // Reads the singer's Challenge and the Challenge inside it without a test, so both must be
  // there; ShowChallenge sees to that.
  void Fill(OwnRole singer, BFEditType from) {
    const bool team = from == BFEditType::BattleBFTeamDialog;
    event_ = team ? "v2_battle_mode_edit_team_role_challenge" : "v2_character_role_challenge";
    const RoleChallengePreviewModel& offer = *singer->Challenge;
    // The enemy is built for the singer's own UnlockedEXLevel: 2 there asks for the enemy of level
    // 2, and a singer without a restriction asks for level 0. If no model comes back for that
    // level, the plain one is used.
    const int level = singer->Restriction ? singer->Restriction->UnlockedEXLevel.value_or(0) : 0;
    const RoleModel plain = offer.Role ? *offer.Role : singer->Role;
    challenge_ = {
        .enemy = plain.TryConstructRoleModelForEXLevel(level).value_or(plain),
        .owner =
            (team ? singer->ConstructPreviewingBattleBF() : singer->ConstructPreviewingBF()).value_or(singer->Role),
        .about = *offer.Challenge};
    SetTitle(challenge_.about.Title);
    wish = I18N::Text("role_challenge_reward") + " " + plain.Title;
    Object(ui("enemy")).Get<Figure>()->Show(challenge_.enemy);
    Object(ui("defeated")).SetActive(offer.State == RoleChallengeState::Complete);
    doneButton.SetCaption(I18N::Text("play_start"));
    doneButton.SetTask([this] {
      Tracker::Send(event_, "click_start");
      return Begin(0);
    });
    otherButton.SetActive(bool(ADHelper::Service));
    otherButton.SetCaption("+" + std::to_string(kExtraHp) + " " + I18N::Text("role_challenge_start_ad"));
    otherButton.SetTask([this] { return WatchAndBegin(); });
    cancelButton.SetActive(false);
    Tracker::Send(event_, "enter");
  }

 private:
  Task<> WatchAndBegin() {
    Tracker::Send(event_, "click_ad_extra_health_start");
    // Unless Watch returns true nothing begins, and the dialog stays open.
    if (co_await ADHelper::Watch(ADPlacement::manual)) co_await Begin(kExtraHp);
  }
  Task<> Begin(int extra_hp) {
    SoundManager::Instance().Play(SoundType::Play);
    challenge_.bought_hp = extra_hp;
    // A song that is not known here is fetched by its Sid. If that brings none either, the method
    // returns before it has closed a dialog or left the room.
    const auto known = SongsManager::Instance().Find(challenge_.about.Sid);
    std::optional<StageModel> song = known ? std::optional(*known) : std::nullopt;
    if (!song)
      song = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([sid = challenge_.about.Sid] {
        return NetworkHelper::TrySimpleGetRequestAsync<StageModel>("/korvandel/stage/info", {{"sid", sid}});
      });
    if (!song) co_return;
    DialogManager::DismissAllDialog(this);  // his team is saved for the room, too
    Rooms::Instance().Leave();
    SceneHelper::TryShowPlayRoomWithLoading(*song, challenge_, "role_challenge");
  }

  Text wish = ui("wish");
  SingerChallenge challenge_;
  std::string event_;
};

// Takes the singer's id as its word. It throws where ShowChallenge would just return, so a step
// with a wrong singer does not pass unnoticed.
const Step kStep("challenge", 1, [](auto words) -> Task<> {
  const OwnRole singer = OwnRolesManager::Instance().GetCustomBFModel(words[1]);
  if (!singer || !singer->Challenge) throw StepError(words[1] + " has no challenge");
  ShowChallenge(singer, BFEditType::BFPanel);
  co_return;
});

}  // namespace

void ShowChallenge(OwnRole singer, BFEditType from) {
  if (!singer->Challenge || !singer->Challenge->Challenge) return;
  auto* dialog = DialogManager::GetDialog<RoleChallengeDialog>();
  dialog->Fill(std::move(singer), from);
  dialog->ShowWithOKSE();
}

}  // namespace game
