#pragma once
// A speech bubble in which an emoticon plays: above a singer, in messages, in the editor.
//
//   bubble->Show(emoticon);                      // leaves after two seconds
//   bubble->Show(emoticon, {.stays = true});

#include "foundation/loading.h"
#include "models/emoticon.h"
#include "platform/sound/sound.h"
#include "platform/tree/view.h"

namespace game {

struct BubbleWay {
  bool stays = false, silent = false;
  bool bare = false;     // only the figure
  bool offered = false;  // by the server: no other player has sent it
};

class EmoticonBubble : public View {
 public:
  void Show(const EmoticonInfoModel& emoticon, BubbleWay way = {});  // in place of the one before
  void Hide() { object.SetActive(false); }
  void PlaySound() const;

 private:
  Task<> Load(EmoticonInfoModel emoticon, BubbleWay way);
  Object bubble = ui("bubble"), balloon = ui("balloon"), place = ui("place");
  LoadingIndicator* spinner = ui("spinner").operator Object().GetOrAdd<LoadingIndicator>();
  AudioClip sound_;
  Task<> loading_;
};

}  // namespace game
