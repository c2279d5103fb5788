#pragma once
// Faces of singers that run by in a ring while a rival is searched.

#include "models/role.h"
#include "platform/tree/tween.h"
#include "platform/tree/view.h"

namespace game {

class Reel : public View {
 public:
  Task<> StopAt(CoverModel rival);  // runs out on this face

 private:
  static constexpr int kFaces = 12;
  void Created() override;
  void Frame() override;
  void Place();

  Image faces_[kFaces];
  float way_ = 0;   // units since it began
  int passed_ = 0;  // faces
  bool stopping_ = false;
};

}  // namespace game
