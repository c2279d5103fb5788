#include "score.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>

namespace {
using std::string;
using std::vector;

constexpr int kBeats = 4;  // in a bar

vector<string> Words(const string& text) {
  std::istringstream in(text);
  vector<string> words;
  for (string word; in >> word;) words.push_back(word);
  return words;
}

string Trim(const string& text) {
  const size_t from = text.find_first_not_of(" \t"), to = text.find_last_not_of(" \t\r");
  return from == string::npos ? "" : text.substr(from, to - from + 1);
}

[[noreturn]] void Fail(const string& what) { throw std::runtime_error(what); }

double Number(const string& word) {
  size_t used = 0;
  double value = 0;
  try {
    value = std::stod(word, &used);
  } catch (const std::exception&) {}
  if (used == 0 || used != word.size()) Fail("not a number: " + word);
  return value;
}

// "c#", "eb": steps above C. Takes the letters off the text; -1 when there is no note.
int TakeNote(string& text) {
  constexpr int kSteps[] = {9, 11, 0, 2, 4, 5, 7};  // a to g
  const char letter = text.empty() ? 0 : char(std::tolower(text[0]));
  if (letter < 'a' || letter > 'g') return -1;
  int step = kSteps[letter - 'a'];
  size_t used = 1;
  for (; used < text.size() && (text[used] == '#' || text[used] == 'b'); ++used) step += text[used] == '#' ? 1 : -1;
  text.erase(0, used);
  return (step + 12) % 12;
}

struct Chord {
  int root, bass;
  vector<int> tones;  // above the root: third, fifth, then what else it has
  int seventh = 12;
};

Chord ReadChord(const string& name) {
  struct Kind {
    const char* name;
    vector<int> tones;
    int seventh = 12;
  };
  static const vector<Kind> kKinds = {{"", {4, 7}},
                                      {"m", {3, 7}},
                                      {"7", {4, 7, 10}, 10},
                                      {"m7", {3, 7, 10}, 10},
                                      {"maj7", {4, 7, 11}, 11},
                                      {"sus4", {5, 7}},
                                      {"sus2", {2, 7}},
                                      {"add9", {4, 7, 14}},
                                      {"madd9", {3, 7, 14}},
                                      {"6", {4, 7, 9}, 9},
                                      {"m9", {3, 7, 10, 14}, 10},
                                      {"maj9", {4, 7, 11, 14}, 11},
                                      {"m6", {3, 7, 9}, 9},
                                      {"dim", {3, 6}},
                                      {"m7b5", {3, 6, 10}, 10},
                                      {"7sus4", {5, 7, 10}, 10}};
  string rest = name;
  Chord chord;
  chord.root = chord.bass = TakeNote(rest);
  const size_t slash = rest.find('/');
  if (slash != string::npos) {
    string bass = rest.substr(slash + 1);
    chord.bass = TakeNote(bass);
    rest.resize(slash);
  }
  const auto kind = std::ranges::find(kKinds, rest, [](const Kind& k) { return string(k.name); });
  if (chord.root < 0 || chord.bass < 0 || kind == kKinds.end()) Fail("not a chord: " + name);
  chord.tones = kind->tones, chord.seventh = kind->seventh;
  return chord;
}

struct Line {
  string text;
  int number;
};

struct Block {  // a part or a pattern
  int bars = 0;
  int scene = -1;
  bool phase = false;
  double level = 0;                     // dB
  std::map<string, Line> lines;         // by instrument
  vector<std::pair<string, int>> uses;  // patterns, and the bar from which each plays
};

double* Setting(Instrument& its, const string& name) {
  const std::pair<const char*, double*> settings[] = {{"base", &its.base},
                                                      {"voices", &its.voices},
                                                      {"detune", &its.detune},
                                                      {"width", &its.width},
                                                      {"mouth", &its.mouth},
                                                      {"sub", &its.sub},
                                                      {"noise", &its.noise},
                                                      {"fm", &its.fm},
                                                      {"fm_ratio", &its.fm_ratio},
                                                      {"fm_decay", &its.fm_decay},
                                                      {"fall", &its.fall},
                                                      {"fall_time", &its.fall_time},
                                                      {"glide", &its.glide},
                                                      {"vibrato", &its.vibrato},
                                                      {"vibrato_rate", &its.vibrato_rate},
                                                      {"attack", &its.attack},
                                                      {"decay", &its.decay},
                                                      {"sustain", &its.sustain},
                                                      {"release", &its.release},
                                                      {"cutoff", &its.cutoff},
                                                      {"sweep", &its.sweep},
                                                      {"sweep_time", &its.sweep_time},
                                                      {"resonance", &its.resonance},
                                                      {"highpass", &its.highpass},
                                                      {"gain", &its.gain},
                                                      {"pan", &its.pan},
                                                      {"drive", &its.drive},
                                                      {"chorus", &its.chorus},
                                                      {"delay", &its.delay},
                                                      {"reverb", &its.reverb},
                                                      {"duck", &its.duck}};
  for (const auto& [key, value] : settings)
    if (name == key) return value;
  return nullptr;
}

class Reader {
 public:
  explicit Reader(const string& path) { Load(path); }

  // Every part by itself, titled by its name.
  vector<Score> Parts() {
    vector<Score> scores;
    const Score empty = score;
    for (const auto& [name, part] : parts) {
      score = empty;
      score.title = name;
      score.level = part.level;
      score.beats = part.bars * kBeats;
      Write(part, 0, 0);
      scores.push_back(score);
    }
    return scores;
  }

  Score Song() {
    double beat = 0;
    for (const string& entry : form) {
      const size_t plus = entry.find('+');
      const string name = entry.substr(0, plus);
      if (!parts.count(name)) Fail("no part " + name);
      const Block& part = parts[name];
      score.sections.push_back({name, beat, part.scene, part.phase});
      loud = std::pow(10, part.level / 20);
      Write(part, beat, plus == string::npos ? 0 : int(Number(entry.substr(plus + 1))));
      beat += part.bars * kBeats;
    }
    score.beats = beat;
    std::ranges::stable_sort(score.sung, {}, &Sung::beat);
    for (auto& [name, notes] : score.tracks) std::ranges::stable_sort(notes, {}, &Note::start);
    return std::move(score);
  }

 private:
  void Load(const string& path) {
    std::ifstream in(path);
    if (!in) Fail(path + ": can't be read");
    Instrument* instrument = nullptr;
    Block* block = nullptr;
    string text;
    for (int number = 1; std::getline(in, text); ++number) {
      try {
        const size_t comment = text.find("//");
        const bool inside = !text.empty() && text[0] == ' ';
        text = Trim(text.substr(0, comment));
        if (text.empty()) continue;
        const vector<string> words = Words(text);
        if (inside && instrument) {
          ReadInstrument(*instrument, words);
        } else if (inside && block) {
          ReadBlock(*block, text, words, number);
        } else {
          instrument = nullptr, block = nullptr;
          ReadHead(path, text, words, instrument, block);
        }
      } catch (const std::runtime_error& error) {
        const string what = error.what();
        Fail(what.starts_with(path) ? what : path + ":" + std::to_string(number) + ": " + what);
      }
    }
  }

  void ReadHead(const string& path, const string& text, const vector<string>& words, Instrument*& instrument,
                Block*& block) {
    const string& key = words[0];
    const string rest = Trim(text.substr(key.size()));
    if (key == "title") score.title = rest;
    else if (key == "artist") score.artist = rest;
    else if (key == "motif") score.motif = rest;
    else if (key == "colours") score.colours = Words(rest);
    else if (key == "charts") score.charts = Words(rest);
    else if (key == "bpm") score.bpm = Number(rest);
    else if (key == "swing") score.swing = Number(rest);
    else if (key == "rings") score.rings = Number(rest);
    else if (key == "partner" && rest == "sings") score.partner_sings = true;
    else if (key == "form") form.insert(form.end(), words.begin() + 1, words.end());
    else if (key == "use") Load((std::filesystem::path(path).parent_path() / rest).string());
    else if (key == "instrument" && words.size() >= 2) {
      instrument = &score.instruments[words[1]];
      if (words.size() == 4 && words[2] == "like") {
        if (!score.instruments.count(words[3])) Fail("no instrument " + words[3]);
        *instrument = score.instruments[words[3]];
      }
    } else if ((key == "part" || key == "pattern") && words.size() == 3) {
      block = &(key == "part" ? parts : patterns)[words[1]];
      block->bars = int(Number(words[2]));
    } else Fail("not understood: " + text);
  }

  void ReadInstrument(Instrument& its, const vector<string>& words) {
    for (size_t i = 0; i + 1 < words.size(); i += 2) {
      if (words[i] == "wave") its.wave = words[i + 1];
      else if (words[i] == "sing") its.sing = words[i + 1];
      else if (double* value = Setting(its, words[i])) *value = Number(words[i + 1]);
      else Fail("no setting " + words[i]);
    }
    if (words.size() % 2) Fail("a setting without a value: " + words.back());
  }

  void ReadBlock(Block& block, const string& text, const vector<string>& words, int number) {
    const size_t colon = text.find(':');
    if (words[0] == "play") {
      for (size_t i = 1; i < words.size(); ++i) {
        const size_t at = words[i].find('@');  // fill@8: from the eighth bar on
        const string name = words[i].substr(0, at);
        if (!patterns.count(name)) Fail("no pattern " + name);
        block.uses.push_back({name, at == string::npos ? 0 : int(Number(words[i].substr(at + 1))) - 1});
      }
    } else if (words[0] == "scene" && words.size() == 2) {
      block.scene = int(Number(words[1]));
    } else if (words[0] == "phase" && words.size() == 1) {
      block.phase = true;
    } else if (words[0] == "level" && words.size() == 2) {
      block.level = Number(words[1]);
    } else if (colon != string::npos) {
      Line& line = block.lines[Trim(text.substr(0, colon))];
      line.text += "|" + text.substr(colon + 1);
      line.number = number;
    } else {
      Fail("not understood: " + text);
    }
  }

  // The bars of a line, each cut into its tokens; "%" repeats the bar before.
  static vector<vector<string>> Bars(const string& text) {
    vector<vector<string>> bars;
    std::istringstream in(text);
    for (string bar; std::getline(in, bar, '|');) {
      vector<string> tokens;
      for (const string& word : Words(bar)) {
        if (word.find_first_not_of("xXo.-") == string::npos)
          for (const char c : word) tokens.push_back(string(1, c));
        else tokens.push_back(word);
      }
      if (tokens.empty()) continue;
      if (tokens == vector<string>{"%"}) {
        if (bars.empty()) Fail("nothing to repeat");
        tokens = bars.back();
      }
      bars.push_back(tokens);
    }
    return bars;
  }

  void Write(const Block& part, double beat, int up) {
    // A later pattern or line takes the place of an earlier one of the same instrument, from its bar on.
    std::map<string, vector<vector<string>>> tracks;
    const auto lay = [&](const Block& block, int from) {
      for (const auto& [name, line] : block.lines) {
        const auto bars = Bars(line.text);
        if (bars.empty() || (block.bars % bars.size()))
          Fail("line " + std::to_string(line.number) + ": " + std::to_string(bars.size()) + " bars of " + name +
               " in " + std::to_string(block.bars));
        auto& track = tracks[name];
        track.resize(part.bars, {"."});
        for (int bar = from; bar < part.bars; ++bar) track[bar] = bars[(bar - from) % bars.size()];
      }
    };
    for (const auto& [name, from] : part.uses) lay(patterns[name], from);
    lay(part, 0);

    vector<Chord> chords;  // one for each sixteenth
    for (const auto& bar : tracks["chords"]) {
      for (const string& token : bar) {
        const Chord chord = token != "-" && token != "." ? ReadChord(token) : chords.empty() ? Chord{} : chords.back();
        chords.insert(chords.end(), 16 / bar.size(), chord);
      }
    }
    tracks.erase("chords");
    for (const auto& [name, bars] : tracks) {
      if (name == "duet") {
        WriteTrack("boss", bars, chords, beat, up - 12);
        Sing(Sung::Both, WriteTrack("bf", bars, chords, beat, up));
      } else {
        const vector<Sung> notes = WriteTrack(name, bars, chords, beat, up);
        if (name == "boss") Sing(Sung::Boss, notes);
        if (name == "bf") Sing(Sung::Bf, notes);
      }
    }
  }

  void Sing(Sung::Side side, vector<Sung> notes) {
    for (Sung& note : notes) note.side = side;
    score.sung.insert(score.sung.end(), notes.begin(), notes.end());
  }

  // Gives back what the line plays, of a chord its first note.
  vector<Sung> WriteTrack(const string& name, const vector<vector<string>>& bars, const vector<Chord>& chords,
                          double start, int up) {
    if (!score.instruments.count(name)) Fail("no instrument " + name);
    const Instrument& its = score.instruments[name];
    vector<Note>& notes = score.tracks[name];
    const size_t first = notes.size();
    int octave = int(its.base) / 12 - 1;
    size_t sounding = 0;  // notes of the last token that a "-" prolongs
    vector<Sung> played;
    for (size_t bar = 0; bar < bars.size(); ++bar) {
      const double step = double(kBeats) / bars[bar].size();
      for (size_t i = 0; i < bars[bar].size(); ++i) {
        string token = bars[bar][i];
        const double beat = start + bar * kBeats + i * step;
        if (token == "-") {
          for (size_t n = notes.size() - sounding; n < notes.size(); ++n) notes[n].length += step;
          if (sounding) played.back().beats += step;
          continue;
        }
        sounding = 0;
        if (token == ".") continue;
        const bool accent = token.back() == '!';
        if (accent) token.pop_back();
        const bool on_beat = std::abs(std::remainder(beat, 1)) < 0.01;
        double velocity = accent ? 1 : on_beat ? 0.86 : 0.76;
        vector<int> pitches;
        const size_t sixteenth = size_t((beat - start) * 4 + 0.001);
        if (token == "x" || token == "X" || token == "o") {
          velocity = token == "X" ? 1 : token == "x" ? 0.8 : 0.4;
          pitches = {int(its.base)};
        } else if (token == "*" || std::isdigit(token[0])) {
          if (sixteenth >= chords.size()) Fail(name + " needs chords");
          pitches = FromChord(chords[sixteenth], token, int(its.base));
          for (int& pitch : pitches) pitch += up;
        } else {
          const int note = TakeNote(token);
          if (note < 0) Fail("not a note of " + name + ": " + bars[bar][i]);
          if (!token.empty()) octave = int(Number(token));
          pitches = {(octave + 1) * 12 + note + up};
        }
        for (const int pitch : pitches) notes.push_back({beat, step, pitch, velocity * loud});
        sounding = pitches.size();
        played.push_back({Sung::Both, beat, step, pitches[0], accent});
      }
    }
    for (size_t n = first; n < notes.size(); ++n) notes[n].length *= 0.98;
    return played;
  }

  // "*" is the whole chord, close to the instrument's base. A chord with a seventh leaves its root to the bass: the two
  // would rub. A number is a degree above the chord's bass.
  static vector<int> FromChord(const Chord& chord, const string& token, int base) {
    const auto above = [&](int step) { return base + ((step - base) % 12 + 12) % 12; };
    if (token == "*") {
      vector<int> pitches;
      if (chord.seventh == 12) pitches.push_back(above(chord.root));
      for (const int tone : chord.tones) pitches.push_back(above(chord.root + tone));
      return pitches;
    }
    const int degree = int(Number(token)), octaves = (degree - 1) / 7;
    const int root = above(chord.root);
    switch ((degree - 1) % 7 + 1) {
      case 1: return {above(chord.bass) + 12 * octaves};
      case 2: return {root + 14 + 12 * (octaves - 1)};
      case 3: return {root + chord.tones[0] + 12 * octaves};
      case 5: return {root + chord.tones[1] + 12 * octaves};
      case 7: return {root + chord.seventh + 12 * octaves};
    }
    Fail("no degree " + token);
  }

  Score score;
  double loud = 1;  // how loud the part is that is being written
  vector<string> form;
  std::map<string, Block> parts, patterns;
};

}  // namespace

double Score::Seconds(double beat) const {
  const double eighths = beat * 2, whole = std::floor(eighths + 1e-9), part = eighths - whole, late = swing / 100;
  return (whole + (part < 0.5 ? part * 2 * late : late + (part - 0.5) * 2 * (1 - late))) * 30 / bpm;
}

Score ReadScore(const string& path) { return Reader(path).Song(); }
std::vector<Score> ReadParts(const string& path) { return Reader(path).Parts(); }
