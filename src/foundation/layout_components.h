#pragma once
// Components that layouts put on their objects:
//
//   object body fill +SafeArea            // keeps clear of notches and round corners
//   box strip width=600 height=64 clip
//     text title fill align=left +Marquee // runs when it is too long for its place
//   object logo +LocalizedImage           // of its children "en", "ja", "zh-Hans", ... shows the player's language
//   object body size=240x288 +ScaledToParent  // drawn for that size; it fills its parent with its own scale
//   object emoji +EmoticonAnimHandler     // sounds at the event "OnPlaySound" of its animator

#include "platform/sound/sound.h"
#include "platform/tree/tween.h"
#include "platform/tree/view.h"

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

class ScaledToParent : public Component {
  void Created() override { drawn_for_ = object.Size(); }
  void Late() override;
  Vec2 drawn_for_, room_;
};

class LocalizedImage : public Component {
  void Created() override;
};

class EmoticonAnimHandler : public Component {
 public:
  AudioClip Sound;
  void OnPlaySound() const;

 private:
  void Created() override;
};

}  // namespace game
