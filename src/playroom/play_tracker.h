#pragma once

namespace game {

// What the log learns of a single-player play.
struct PlayTracker {
  static void Trace(const char* point);  // only while the server's configuration asks for traces
  static void Entered();
  static void ReviveOffered();
  static void ReviveClicked();
  static void Revived();
  static void GaveUp();
};

}  // namespace game
