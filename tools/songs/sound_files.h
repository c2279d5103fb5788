#pragma once
#include <string>

#include "synth.h"

// The file says how many samples its encoder put before the first and after the last one, so that a decoder that reads
// this gives back exactly the samples of the sound.
void WriteMp3(const std::string& path, const Sound& sound);
void WriteWav(const std::string& path, const Sound& sound);
