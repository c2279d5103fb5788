#pragma once
// Asks which version of a song to play.
//
//   auto* dialog = DialogManager::GetDialog<ChoiceLevelCanvasDialog>();
//   dialog->Ask(song, UnlockSong, [=](const std::string& sid) { Play(song, sid); });

#include "foundation/dialog.h"
#include "models/stage.h"

namespace game {

class ChoiceLevelCanvasDialog : public BaseDialog {
 public:
  // The dialog stays until a version can be played: a locked one has to be unlocked first.
  void Ask(const StageModel& group, std::function<Task<bool>(StageModel version)> unlock,
           std::function<void(const std::string& sid)> play);

 private:
  void Refresh(const StageModel& group);
  Task<> Start() override;
  void Appear() override;
  Task<> Choose(StageModel version);

  std::function<Task<bool>(StageModel)> unlock_;
  std::function<void(const std::string&)> play_;

  Text songText = ui("songText"), artistText = ui("artistText");
  Image coverIcon = ui("coverIcon");
  Object itemTransform = ui("itemTransform"), sheet = ui("sheet");
};

}  // namespace game
