#pragma once
// How difficulties look, everywhere the same. In a layout "use DifficultyBadge left=24", in the view:
//
//   DifficultyBadge* badge = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
//   badge->Refresh(song.MetaModel.CurrentDifficulty());

#include <string>

#include "platform/tree/view.h"

namespace game {

struct DifficultyStyle {
  const char* descriptionI18NKey;
  Color TextColor, BorderColor;
  std::string GetDescription() const;
};

struct DifficultyStyleConfig {
  static const DifficultyStyle& GetStyle(int difficulty);  // the nearest one for a number beyond the table
};

class DifficultyBadge : public View {
 public:
  void Refresh(int difficulty);

 private:
  Text name_ = ui("difficultyText");
};

}  // namespace game
