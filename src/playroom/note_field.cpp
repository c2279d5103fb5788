#include "playroom/note_field.h"

#include <algorithm>

namespace game {
using namespace platform;

namespace {

constexpr float kFadeIn = 220;   // units below the start line in which a note becomes visible
constexpr float kMissed = 0.3f;  // how much is left of a missed note

float Visible(float y) { return std::clamp((kStartY - y) / kFadeIn, 0.f, 1.f); }

// A copy of an object with all below it, without making one.
void Stamp(DrawList& list, const Node* node, const Transform& at, float alpha) {
  if (!node) return;
  if (Graphic* graphic = node->graphic)
    graphic->Draw(list, at, graphic->Place(), graphic->color.WithAlpha(graphic->color.a * alpha));
  for (const Node* child : node->children)
    if (child->active) Stamp(list, child, at * child->ToParent(), alpha * child->alpha);
}

Transform Moved(const Transform& at, float x, float y) { return at * Transform{1, 0, 0, 1, x, y}; }

}  // namespace

void NoteField::TakeParts(const LaneKeys& keys) {
  for (int i = 0; i < kLaneCount; ++i) {
    const auto lane = GameDetailKeyType(i);
    looks_[size_t(i)] = {
        Look{keys.NotePart(lane, "head"), keys.NotePart(lane, "body"), keys.NotePart(lane, "tail")},
        Look{keys.NotePart(lane, "rivalHead"), keys.NotePart(lane, "rivalBody"), keys.NotePart(lane, "rivalTail")}};
  }
}

void NoteField::Show(const std::vector<Note*>& notes, double now, float speed) {
  notes_ = &notes;
  now_ = now;
  speed_ = speed;
}

void NoteField::Mark(Object sign, std::function<bool(const Note&)> which) {
  sign.SetActive(false);  // only its copies are seen
  marks_.emplace_back(sign, std::move(which));
}

Rect NoteField::Place() const {
  return {kLaneX[0] - 200, kEndY, kLaneX[kLaneCount - 1] - kLaneX[0] + 400, kStartY - kEndY};
}

void NoteField::Draw(DrawList& list, const Transform& to_screen, const Rect&, Color tint) {
  if (!notes_) return;
  // Newer notes lie beneath older ones, and the rival's beneath the player's.
  for (const bool rival : {true, false}) {
    for (auto i = notes_->rbegin(); i != notes_->rend(); ++i) {
      const Note& note = **i;
      if (note.IsCPUCell() != rival || note.hidden) continue;
      const float alpha = tint.a * (note.result.IsMiss() ? kMissed : 1);
      const Look& look = looks_[size_t(note.lane)][rival];
      const Transform at = Moved(to_screen, kLaneX[size_t(note.lane)], 0);
      if (note.IsHold()) DrawHold(list, at, note, look, alpha);
      else if (!note.result.IsValidScore()) DrawHead(list, Moved(at, 0, note.y), note, look, alpha * Visible(note.y));
    }
  }
}

void NoteField::DrawHead(DrawList& list, const Transform& at, const Note& note, const Look& look, float alpha) const {
  if (!note.action->IsFireNode()) Stamp(list, look.head.node(), at, alpha);  // its sign is all of it
  for (const auto& [sign, which] : marks_)
    if (which(note)) Stamp(list, sign.node(), at, alpha);
}

// A hold reaches from its head to its tail. While it is held its head stays at the key; let go early, it is gone.
void NoteField::DrawHold(DrawList& list, const Transform& at, const Note& note, const Look& look, float alpha) const {
  const bool held = note.head.IsValidScore() && !note.result.IsMiss();
  if (held && note.result.IsValidScore() && !note.AllCheckPointHasHitResult()) return;
  const float head = held ? kKeyY : note.y, tail = NoteY(double(note.end), now_, speed_);
  if (tail <= head) return;

  if (const Node* body = look.body.node(); body && body->graphic) {
    const float width = body->Size().x;
    const Color color = body->graphic->color, full = color.WithAlpha(color.a * alpha);
    const float solid = std::min(tail, kStartY - kFadeIn);
    if (solid > head) list.Quad(nullptr, at, {-width / 2, head, width, solid - head}, {0, 0, 1, 1}, full);
    const float from = std::max(solid, head);
    if (tail > from)
      list.Quad(nullptr, at, {-width / 2, from, width, tail - from}, {0, 0, 1, 1},
                full.WithAlpha(full.a * Visible(tail)), full.WithAlpha(full.a * Visible(from)));
  }
  Stamp(list, look.tail.node(), Moved(at, 0, tail), alpha * Visible(tail));
  if (!held || !note.IsCPUCell()) DrawHead(list, Moved(at, 0, head), note, look, alpha * Visible(head));
}

}  // namespace game
