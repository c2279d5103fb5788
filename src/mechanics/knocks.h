#pragma once
// What small blows look like, and others of which no bundle says anything.

#include "mechanics/strike.h"

namespace game {

void Knock(const Ref<Actor>& whom);  // a star, a sound, a red flash
Task<> Batter(Ref<Actor> whom);      // three of them, among many stars

// Somebody has played his instrument, or hasn't: by the server's numbers. What isn't among them shows nothing.
enum class Played { Burnt, Unguarded, Mended, Struck, Guarded };
void Show(const Ref<Actor>& by, Played what);

void Dismiss(const Ref<Actor>& whom,
             bool with_a_bang);  // beaten for good: darkens and is gone, or bursts like a balloon

}  // namespace game
