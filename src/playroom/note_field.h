#pragma once

#include <array>
#include <vector>

#include "platform/ui/widgets.h"
#include "playroom/core/note.h"
#include "playroom/lane_keys.h"

namespace game {

// Draws the notes that are on their way, each with the parts that the skin has for its lane. Its object's origin is
// that of the lanes.
class NoteField : public platform::Graphic {
 public:
  NoteField() { catches = false; }
  void TakeParts(const LaneKeys& keys);
  void Show(const std::vector<Note*>& notes, double now, float speed);  // the notes must outlive the next frame
  // Lies on the heads of notes that mean more.
  void Mark(platform::Object sign, std::function<bool(const Note&)> which);

  void Draw(platform::DrawList& list, const platform::Transform& to_screen, const platform::Rect&,
            platform::Color tint) override;
  platform::Rect Place() const override;

 private:
  struct Look {
    platform::Object head, body, tail;
  };
  void DrawHead(platform::DrawList& list, const platform::Transform& at, const Note& note, const Look& look,
                float alpha) const;
  void DrawHold(platform::DrawList& list, const platform::Transform& at, const Note& note, const Look& look,
                float alpha) const;
  std::vector<std::pair<platform::Object, std::function<bool(const Note&)>>> marks_;
  std::array<std::array<Look, 2>, kLaneCount> looks_;  // the player's, the rival's
  const std::vector<Note*>* notes_ = nullptr;
  double now_ = 0;
  float speed_ = 1;
};

}  // namespace game
