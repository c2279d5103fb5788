#include "stage/mirror_presenter.h"

#include "platform/tree/view.h"
#include "stage/role_decor_container.h"

namespace game {

Task<> RoleDecorMirrorPresenter::SetDecorMirrorWithEffect(bool changed, RoleDecorContainer& container, bool is_bf) {
  const bool turns = std::exchange(hasChanged_, changed) != changed;
  co_await EndOfFrame();
  if (objTag == "ParkourFixed") co_return;
  if (turns) container.FlipDecors();
  if (SingerAnimator* role = container.Singer()) {
    role->SwitchSpriteRender(changed);
    role->SetHorizontalKeyRevers(is_bf == changed);
  }
}

void RoleDecorMirrorPresenter::RefreshSkateboard(int rank) {
  constexpr int kTopRank = 800;
  objTag.clear();
  SetSpeedUpActive(false);
  if (!skateboard_ && rank > 0) {
    skateboard_ = MakeLayout("Skateboard", object);
    skateboard_.SetActive(false);
  }
  const Object body = skateboard_.Find("body"), own = body.Find(std::to_string(rank));
  if (!own) return SetSkateboardActive(false);
  for (const Object board : body.Children()) board.SetActive(board == own);
  skateboard_.Find("ejector").SetActive(rank != kTopRank);
  skateboard_.Find("topEjector").SetActive(rank == kTopRank);
}

void RoleDecorMirrorPresenter::SetSpeedUpActive(bool active) {
  skateboard_.Find("speedUp").SetActive(active);
  skateboard_.Find("boost").SetActive(active);
}

}  // namespace game
