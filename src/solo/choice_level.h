#pragma once
// Asks which version of a song to play.
//
//   auto* dialog = DialogManager::GetDialog<ChoiceLevelCanvasDialog>();
//   dialog->choiceLevelAction = [=](const std::string& sid) { Play(sid); };  // it dismisses the dialog
//   dialog->Refresh(song);
//   dialog->Show();

#include "foundation/dialog.h"
#include "models/stage.h"

namespace game {

class ChoiceLevelCanvasDialog : public BaseDialog {
 public:
  void Refresh(const StageModel& group);
  std::function<void(const std::string& sid)> choiceLevelAction;

 private:
  Task<> Start() override;
  void Appear() override;
  void Choose(const StageModel& version);

  Text songText = ui("songText"), artistText = ui("artistText");
  Image coverIcon = ui("coverIcon");
  Object itemTransform = ui("itemTransform"), sheet = ui("sheet");
};

}  // namespace game
