#pragma once
// A score as text: instruments, patterns and parts, played in the order of its form. assets/songs/README.md shows the
// notation.

#include <map>
#include <string>
#include <vector>

#include "synth.h"

struct Sung {  // a note that one of the two singers, or both, bring to the chart
  enum Side { Both = 0, Boss = 1, Bf = 2 };
  Side side;
  double beat, beats;
  int pitch;
  bool accent;
};

struct Section {
  std::string name;
  double beat;
  int scene;   // the background from here on; -1 leaves it
  bool phase;  // battles may be won here, in part
};

struct Score {
  std::string title, artist, motif;
  std::vector<std::string> colours;
  std::vector<std::string> charts = {"easy", "normal", "hard"};
  double bpm = 120;
  bool partner_sings = false;  // with the rival
  double swing = 50;           // % of an eighth at which its second sixteenth falls
  double beats = 0;
  double level = 0;  // dB, the peak of a short sound
  double rings = 0;  // seconds after the end of a music; 0: it is a loop
  std::map<std::string, Instrument> instruments;
  std::map<std::string, std::vector<Note>> tracks;  // by instrument, in beats until Seconds() places them
  std::vector<Sung> sung;                           // in time order
  std::vector<Section> sections;

  double Seconds(double beat) const;
};

// Throws std::runtime_error for what it can't read.
Score ReadScore(const std::string& path);
std::vector<Score> ReadParts(const std::string& path);  // for short sounds: each part by itself, titled by its name
