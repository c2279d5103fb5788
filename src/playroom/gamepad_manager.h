#pragma once
// The skins that the player may choose, as the server lists them.

#include <deque>

#include "foundation/hooks.h"
#include "foundation/singleton.h"
#include "models/task.h"

namespace game {

enum class GamePadBundleType { Default, Task };  // built in, or earned

struct GamePadBundleModel {
  GamePadBundleType Type = GamePadBundleType::Default;
  std::optional<TaskModel> Task;  // that earns it
  CoverModel Preview;
  std::string OpenURL;
  void Json(JsonFields& f) { f("type", Type)("task", Task)("preview", Preview)("open_url", OpenURL); }
};

class GamePadBundleViewModel {
 public:
  explicit GamePadBundleViewModel(GamePadBundleModel bundle);
  const GamePadBundleModel model;
  Value<bool> HasRedDot;
  void ClearRedDot();  // the player has seen it

  std::string TID() const { return model.Task ? model.Task->Tid : ""; }
  bool IsUnlocked() const;
  bool CanGo() const;  // to where it is earned
  int Current() const { return model.Task ? model.Task->Finish : 1; }
  int Total() const { return model.Task ? model.Task->Target : 1; }
  bool ShowProgress() const { return model.Task && model.Task->NeedProgress; }
  std::string Description() const;
  // The skin that the task pays; without one, the built-in.
  ArrowModel Arrow() const;
  ClickEffectModel ClickEffect() const;

 private:
  const RewardModel* Reward() const;
};

class GamePadAppearanceInfos {
 public:
  using Bundle = std::shared_ptr<GamePadBundleViewModel>;
  explicit GamePadAppearanceInfos(std::vector<GamePadBundleModel> bundles);

  std::vector<Bundle> Bundles;   // in the server's order
  Value<Bundle> SelectedBundle;  // none when nothing in the list fits
  Bundle Find(const std::string& tid) const;

  void UpdateSelectedByUserModel(const UserModel* user);
  // False: the old choice stays.
  static Task<bool> PostUpdateSelected(std::shared_ptr<GamePadAppearanceInfos> infos, Bundle selected,
                                       std::function<Scope()> mask = Prompt::LoadingMask);
  void EnqueueTIDUnlocked(const std::string& tid);
  Bundle TryPopGamePadBundle();  // the next to be shown as unlocked; none when there is none

 private:
  std::deque<Bundle> pendingUnlocks;
};

class GamePadAppearanceManager : public Singleton<GamePadAppearanceManager> {
 public:
  GamePadAppearanceManager();
  Task<std::shared_ptr<GamePadAppearanceInfos>> GetInfoAsync();  // offers to retry; none when the player gave up
  Task<> GetInfoBlockedAsync();                                  // tries once, and throws
  void BundleUnlocked(const std::string& tid);                   // the server says so

  GamePadAppearanceInfos::Bundle TryPopUnlocked() { return infos ? infos->TryPopGamePadBundle() : nullptr; }

  Value<bool> HasRedDot;  // is any skin new?

 private:
  std::shared_ptr<GamePadAppearanceInfos> Take(std::vector<GamePadBundleModel> bundles);
  std::shared_ptr<GamePadAppearanceInfos> infos;
};

}  // namespace game
