#pragma once
// Notes and instruments in, stereo sound out.

#include <map>
#include <string>
#include <vector>

constexpr int kRate = 48000;  // as the game plays it: nothing is converted at a start

struct Note {
  double start, length;  // beats in a score, seconds in the synthesizer
  int pitch;             // 60 is middle C
  double velocity;
};

// Times in ms, pitches in semitones, levels from 0 to 1 unless a line says otherwise.
struct Instrument {
  std::string wave = "saw";                    // sine triangle saw square noise
  std::string sing;                            // two letters for each note in turn: "dabomi" is da, bo, mi
  double mouth = 1;                            // less for a large singer, more for a small one
  double base = 60;                            // where chords, degrees and hits start
  double voices = 1, detune = 0, width = 0.5;  // detune in cents over all voices; width of the stereo picture
  double sub = 0, noise = 0;                   // an octave below; a breath at the start of the note
  double fm = 0, fm_ratio = 2, fm_decay = 200;
  double fall = 0, fall_time = 30;  // the pitch starts this much higher
  double glide = 0;                 // from the note before, when the two touch
  double vibrato = 0, vibrato_rate = 5.5;
  double attack = 3, decay = 200, sustain = 0.7, release = 80;
  double cutoff = 20000, sweep = 0, sweep_time = 150, resonance = 0.1;  // Hz, and octaves that the filter starts higher
  double highpass = 0;                                                  // Hz
  double gain = -12, pan = 0;                                           // dB; -1 is left
  double drive = 0, chorus = 0, delay = 0, reverb = 0;
  double duck = 0;  // how far the kick pushes it down
};

struct Sound {
  std::vector<float> left, right;
  explicit Sound(size_t samples = 0) : left(samples), right(samples) {}
  size_t size() const { return left.size(); }
};

struct Mix {
  double seconds;  // the whole length, with the last echoes
  double beat;     // seconds; echoes and ducking keep to it
  bool loop;       // what sounds past the end is heard at the start
};

Sound Play(const std::map<std::string, Instrument>& instruments, const std::map<std::string, std::vector<Note>>& tracks,
           const Mix& mix);

double Loudness(const Sound& sound);         // LUFS, without gates
void Master(Sound& sound, double loudness);  // brings it to that loudness, under a ceiling of -1.8 dB
