#pragma once
// Components that layouts put on their objects:
//
//   object body fill +SafeArea            // keeps clear of notches and round corners
//   box strip width=600 height=64 clip
//     text title fill align=left +Marquee // runs when it is too long for its place

#include "platform/tween.h"
#include "platform/view.h"

namespace game {

class SafeAreaController : public Component {
  Task<> Start() override;
};

class MarqueeForText : public Component {
 public:
  double delay = 1, speed = 80;  // seconds before each run; units per second
  void StartMarquee();           // again after each change of the text

 private:
  Task<> Start() override;
  void Shown() override { running_.Play(); }
  void Hidden() override { running_.Pause(); }

  bool started_ = false;
  Vec2 place_;
  std::string text_, doubled_;
  Tween running_;
};

}  // namespace game
