#pragma once
// Whoever has sung some songs, and the last one well, is asked once for a review in the shop.

namespace game {

struct StoreReview {
  static void CountPlay(float progress);  // percent of the song
  static void AskIfDue();
};

}  // namespace game
