// Renders the project's music: a score becomes a song with its charts, a music for the menus and between two songs, or a set of short sounds.

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <exception>
#include <filesystem>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <string>

#include "chart.h"
#include "score.h"
#include "sound_files.h"

namespace {

constexpr double kLoudness = -14, kMenuLoudness = -20;  // LUFS

Sound Render(const Score& score, double seconds, bool loop) {
  auto tracks = score.tracks;
  for (auto& [name, notes] : tracks) {
    for (Note& note : notes) {
      const double end = score.Seconds(note.start + note.length);
      note.start = score.Seconds(note.start);
      note.length = end - note.start;
    }
  }
  return Play(score.instruments, tracks, {seconds, 60 / score.bpm, loop});
}

void WriteText(const std::string& path, const std::string& text) {
  std::ofstream out(path);
  out << text;
  out.close();
  if (!out) throw std::runtime_error(path + ": can't be written");
}

// The parts that are marked so, in ms. One is announced 5 s before it begins, and settled 2 s after its end.
std::vector<std::pair<int, int>> Phases(const Score& score) {
  constexpr int kBetween = 7000;
  std::vector<std::pair<int, int>> phases;
  for (size_t i = 0; i < score.sections.size(); ++i) {
    if (!score.sections[i].phase) continue;
    const double last = i + 1 < score.sections.size() ? score.sections[i + 1].beat : score.beats;
    const int start = int(score.Seconds(score.sections[i].beat) * 1000), end = int(score.Seconds(last) * 1000);
    if (i && score.sections[i - 1].phase) phases.back().second = end;
    else phases.push_back({phases.empty() ? start : std::max(start, phases.back().second + kBetween), end});
  }
  return phases;
}

// Echoes that would last longer end softly.
void FadeEnd(Sound& sound) {
  const size_t fade = std::min(sound.size(), size_t(kRate / 2));
  for (size_t i = 0; i < fade; ++i) {
    const float gain = float(i) / float(fade);
    sound.left[sound.size() - 1 - i] *= gain, sound.right[sound.size() - 1 - i] *= gain;
  }
}

void MakeSong(const std::string& file, const std::string& folder) {
  const Score score = ReadScore(file);
  const double seconds = score.Seconds(score.beats) + 1.2;  // with the last echoes
  Sound music = Render(score, seconds, false);
  Master(music, kLoudness);
  FadeEnd(music);
  WriteMp3(folder + "/music.mp3", music);

  const int length = int(seconds * 1000);
  std::ostringstream about;
  about << R"({"title": ")" << score.title << R"(", "artist": ")" << score.artist << R"(", "bpm": )" << score.bpm
        << R"(, "length": )" << length << R"(, "motif": ")" << score.motif << R"(", "colours": [)";
  for (size_t i = 0; i < score.colours.size(); ++i) about << (i ? ", \"" : "\"") << score.colours[i] << '"';
  about << "],\n \"phases\": [";
  const char* comma = "";
  for (const auto& [start, end] : Phases(score)) {
    about << comma << R"({"start": )" << start << R"(, "end": )" << end << "}";
    comma = ", ";
  }
  about << "],\n \"charts\": [";
  for (size_t i = 0; i < score.charts.size(); ++i) {
    const auto level = std::ranges::find(kLevels, score.charts[i], [](const Level& l) { return std::string(l.name); });
    if (level == std::end(kLevels)) throw std::runtime_error(file + ": no chart is called " + score.charts[i]);
    WriteText(folder + "/" + level->name + ".json", WriteChart(score, *level, length));
    about << (i ? ", " : "") << R"({"file": ")" << level->name << R"(.json", "difficulty": )" << level->difficulty
          << "}";
  }
  about << "]}\n";
  WriteText(folder + "/song.json", about.str());
}

void MakeMusic(const std::string& file, const std::string& mp3) {
  const Score score = ReadScore(file);
  const bool loops = score.rings == 0;  // else it follows a song, and is as loud
  Sound music = Render(score, score.Seconds(score.beats) + score.rings, loops);
  Master(music, loops ? kMenuLoudness : kLoudness);
  WriteMp3(mp3, music);
}

// Short sounds start at once and end where nothing is left to hear.
void MakeSounds(const std::string& file, const std::string& folder) {
  for (const Score& score : ReadParts(file)) {
    Sound sound = Render(score, score.Seconds(score.beats) + 2, false);
    float peak = 0;
    for (size_t i = 0; i < sound.size(); ++i)
      peak = std::max({peak, std::abs(sound.left[i]), std::abs(sound.right[i])});
    if (peak == 0) throw std::runtime_error(score.title + " is silent");
    const float gain = float(std::pow(10, score.level / 20)) / peak;
    size_t end = 0;
    for (size_t i = 0; i < sound.size(); ++i) {
      sound.left[i] *= gain, sound.right[i] *= gain;
      if (std::max(std::abs(sound.left[i]), std::abs(sound.right[i])) > 0.001f) end = i + 1;
    }
    sound.left.resize(end), sound.right.resize(end);
    WriteWav(folder + "/" + score.title + ".wav", sound);
  }
}

}  // namespace

int main(int count, char** words) {
  const std::string what = count == 4 ? words[1] : "";
  try {
    if (what == "song") MakeSong(words[2], words[3]);
    else if (what == "music") MakeMusic(words[2], words[3]);
    else if (what == "sounds") MakeSounds(words[2], words[3]);
    else throw std::runtime_error("usage: make_songs song SCORE FOLDER | music SCORE FILE.mp3 | sounds SCORE FOLDER");
  } catch (const std::exception& error) {
    std::fprintf(stderr, "%s\n", error.what());
    return 1;
  }
}
