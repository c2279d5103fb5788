#pragma once
// The screen: its size, canvases and camera, what is drawn in which order, and the fingers on it.
//
// A root object is either a canvas or a part of the stage. A canvas is 1080 units wide, whatever the screen; the stage
// is seen by the main camera. Above the stage lie the canvases, by their order. A canvas inside another one takes its
// place among all canvases by its own order.

#include <vector>

#include "platform/draw/draw.h"
#include "platform/run/value.h"
#include "platform/tree/object.h"
#include "platform/ui/input.h"

namespace platform {

inline constexpr float kCanvasWidth = 1080;

Vec2 ScreenSize();  // in pixels
void SetScreenSize(Vec2 pixels, Rect safe_area = {});
Rect SafeArea();       // in pixels: without notches and round corners
float CanvasFactor();  // pixels of one canvas unit
Vec2 CanvasSize();
Transform RootToScreen(const Node& root);

// The first active camera shows the stage. At size 5 a screen of 9:16 is 10 units high; a taller one shows more above
// and below.
class Camera : public Component {
 public:
  float size = 5;  // half the height of what it surely sees
  static Camera* Main();
  Transform ToScreen() const;
};

// A component that draws its object. `place` is the object's rectangle in its own units.
class Graphic : public Component {
 public:
  Graphic() {
    if (object) object.node()->graphic = this;
  }
  Color color;
  int order = 0;        // among its neighbours of one layer; equal ones lie in tree order
  bool catches = true;  // touches end here
  virtual void Draw(DrawList& list, const Transform& to_screen, const Rect& place, Color tint) = 0;
  virtual Rect Place() const { return object.LocalRect(); }
  virtual Vec2 OwnSize() const { return {}; }  // what it would take; a layout group may ask
  Rect WorldBounds() const;
};

void LayOut();  // layout groups place their children; once a frame, or when asked
void DrawScene(DrawList& list);
Object Pick(Vec2 screen_point);  // the topmost object there that catches touches

struct Finger {
  int id = 0;
  Vec2 point;       // in pixels from the lower left
  Object touched;   // what lay under it when it came down
  double time = 0;  // when the device saw the last event, on the machine's clock
};
const std::vector<Finger>& Fingers();  // one that has just been lifted is still there during its up event
extern Signal<Finger> FingerDown, FingerMoved, FingerUp;
extern Signal<InputEvent> Typed;  // texts and keys; a text input listens while it has the focus
bool AnyPressed();                // a key or a finger, in this frame
void SetMultiTouch(bool on);      // off: only the first finger counts

void Feed(const InputEvent& event);
void EndInputFrame();

}  // namespace platform
