// The page after a singer's challenge.

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "platform/tree/scene.h"
#include "platform/tree/tween.h"
#include "roles/own_roles_manager.h"
#include "shell/scene_helper.h"
#include "shell/widgets/rewards.h"
#include "solo/challenge/counts.h"
#include "solo/results/diamonds.h"
#include "solo/results/result_reporter.h"
#include "solo/results/result_tracker.h"
#include "stage/figure.h"

namespace game {
namespace {

constexpr double kCountSeconds = 1.1;

Json::Object Told(const Play& play) {
  const ChallengeCounts& counts = ChallengeCounts::Of(play);
  const bool attack = play.challenge->about.Mode == RoleChallengeMode::Attack;
  Json told = Json::Object{{"rid", play.challenge->owner.Rid}, {"mode", int(play.challenge->about.Mode)}};
  if (counts.has_guards) told.Set("defend", counts.guarded);
  if (attack) told.Set("rpg_mode", Json::Object{{"boss_hp", counts.boss_hp}, {"attack", counts.strikes}});
  return {{"role_challenge", told}, {"jumpscare_hit", counts.burnt}};
}

class RoleChallengeEndRoom : public View {
  const std::shared_ptr<Play> play = Play::Latest;
  const std::shared_ptr<SingleplayerResultReporter> reporter =
      std::make_shared<SingleplayerResultReporter>(Told(*play));
  Text verdict = ui("verdict"), title = ui("title"), wish = ui("wish"), score = ui("score"), perfect = ui("perfect"),
       great = ui("great"), good = ui("good");
  Object marks = ui("marks"), winner = ui("winner");
  Figure* enemy = Object(ui("enemy")).Get<Figure>();
  Button home = ui("home"), replay = ui("replay");
  ResultDiamondPart* diamonds = object.Add<ResultDiamondPart>();

  void Created() override {
    NotificationCenter::PlayBGMIfNeeded.Subscribe(this, [] { SoundManager::Instance().PlayBGM(); });
    NotificationCenter::StopBGMIfNeeded.Subscribe(this, [] { SoundManager::Instance().StopBGM(); });
    title = play->challenge->about.Title;
    wish = WishOf(*play->challenge);
    enemy->Show(play->challenge->enemy);
    const ResultSummary& result = reporter->CurrentResultSummary;
    CountUp(score, result.score, kCountSeconds);
    perfect = I18N::Text("play_perfect") + " " + std::to_string(result.perfect);
    great = I18N::Text("play_great") + " " + std::to_string(result.great);
    good = I18N::Text("play_good") + " " + std::to_string(result.good);
    const ChallengeCounts& counts = ChallengeCounts::Of(*play);
    if (play->challenge->about.Mode == RoleChallengeMode::Attack) Mark(TextKey("challenge_struck"), counts.strikes);
    if (counts.has_guards) Mark(TextKey("challenge_guarded"), counts.guarded);
    if (counts.has_hot) Mark(TextKey("challenge_burnt"), counts.burnt);
    home.OnClick([] {
      SingleplayerResultTracker::Clicked(SingleplayerResultTracker::Button::Home);
      SoundManager::Instance().Play(SoundType::Back);
      SceneHelper::ShowMainList();
    });
    replay.OnClick([this] {
      SingleplayerResultTracker::Clicked(SingleplayerResultTracker::Button::Replay);
      SoundManager::Instance().Play(SoundType::Play);
      SceneHelper::TryShowPlayRoomWithLoading(*play->stage, *play->challenge, play->Meta().Sid);
    });
  }
  void Mark(const char* key, int count) const {
    const Object line = MakeLayout("ChallengeMark", marks);
    Text(line.FindBelow("what")) = I18N::Text(key);
    Text(line.FindBelow("count")) = std::to_string(count);
  }

  Task<> Start() override {
    const Scope held = HoldButtons({home, replay});
    SingleplayerResultTracker::SendEnterLogs(*reporter);
    {
      const Scope mask = Prompt::LoadingMask();
      co_await SingleplayerResultReporter::ReportResult(reporter);
    }
    SingleplayerResultTracker::SendEndPageEnterLog();
    SoundManager::Instance().PlayBGM();
    if (reporter->Won) co_await Settle(*reporter->Won);
  }

  Task<> Settle(bool won) {
    verdict = I18N::Text(won ? TextKey("vs_you_win") : TextKey("vs_you_lose"));
    verdict.SetColor(StyleColor(won ? "accent" : "ink"));
    SoundManager::Instance().Play(won ? SoundType::UpLevel : SoundType::Loss);
    winner.SetActive(won);
    enemy->act = won ? Figure::Act::Fail : Figure::Act::Cheer;
    if (won) Complete();
    co_await Delay(1000);
    if (reporter->Diamonds > 0) diamonds->Show(reporter->Diamonds, reporter->LastDiamonds, reporter->Multiples);
    if (!reporter->Rewards.empty()) co_await reporter->ShowPrizes();
  }
  void Complete() const {
    const OwnRole owned = OwnRolesManager::Instance().GetCustomBFModel(play->challenge->owner.Rid);
    if (owned && owned->Challenge) owned->Challenge->State = RoleChallengeState::Complete;
  }
};
const SceneType<RoleChallengeEndRoom> kEndRoom;

}  // namespace
}  // namespace game
