/*
 * Renders notes to stereo samples, one instrument at a time, and masters the result. Play() lets
 * PlayNote() add each note to the instrument's track, shapes that track with drive, gain, ducking
 * and chorus, and adds it to the dry mix and to the inputs of the echoes and the room, which run
 * once for the whole mix. Loudness() measures a sound, and Master() relies on it to find its gain.
 * Filters, delay lines and random numbers start afresh in each call, so the same input gives the
 * same sound.
 */
#include "synth.h"

#include <algorithm>
#include <cmath>
#include <complex>
#include <cstdint>
#include <cstring>
#include <deque>
#include <numbers>
#include <stdexcept>
#include <utility>

namespace {
constexpr double kPi = std::numbers::pi, kTurn = 2 * kPi;

double Decibels(double db) { return std::pow(10, db / 20); }
double Hertz(double pitch) { return 440 * std::exp2((pitch - 69) / 12); }
size_t Samples(double seconds) { return size_t(std::lround(std::max(0.0, seconds) * kRate)); }

struct Random {  // the same numbers in every run
  // Must not start at 0: shifts and xors would keep it there, and Next() would return -1 for good.
  uint32_t state;
  double Next() {  // -1 to 1
    state ^= state << 13, state ^= state >> 17, state ^= state << 5;
    return state / 2147483648.0 - 1;
  }
};

// Low, band and high pass in one: a state variable filter that may be tuned while it runs.
struct Filter {
  // low and band carry the sound from sample to sample and Tune() leaves them alone, so the sound
  // goes on through a change. Until the first Tune() a is 0 and the outputs are silent.
  double g = 0, k = 1, a = 0, low = 0, band = 0;
  void Tune(double hertz, double resonance) {
    g = std::tan(kPi * std::clamp(hertz, 20.0, 0.45 * kRate) / kRate);
    k = 2 * (1 - std::min(resonance, 0.98));
    a = 1 / (1 + g * (g + k));
  }
  struct Out {
    double low, band, high;
  };
  Out Run(double in) {
    // Solves the loop for this sample's own output instead of feeding back the last one's. Both
    // states are replaced only after b and l have used them.
    const double high = (in - low - band * (g + k)) * a;
    const double b = g * high + band, l = g * b + low;
    band = g * high + b, low = g * b + l;
    return {l, b, high};
  }
};

// Rounds the corner that a saw or square has at phase 0, so that it doesn't fold back as noise. The integral of a cubic
// spline, two samples to each side.
double Corner(double phase, double step) {
  const double x = std::min(phase, 1 - phase) / step;
  if (x >= 2) return 0;
  const double rest =
      x < 1 ? 1 / 24.0 + (2.75 - 4 * x + 2 * x * x * x - 0.75 * x * x * x * x) / 6 : std::pow(2 - x, 4) / 24;
  // At the jump rest is 1/24 + 2.75/6 = 0.5. The saw's -1 just after it and its 1 just before it
  // both become 0 there, so the two sides meet.
  return phase < 0.5 ? -2 * rest : 2 * rest;
}

// Drives a sound into saturation. Takes the mean of tanh between two samples, which folds back less than its value.
struct Saturation {
  double last = 0;
  // The integral of tanh, log cosh, but for a constant that cancels in the difference. Written
  // this way, a large x doesn't overflow.
  static double Integral(double x) { return std::abs(x) + std::log1p(std::exp(-2 * std::abs(x))); }
  double Run(double x) {
    const double from = std::exchange(last, x);
    // Two nearly equal samples would divide rounding errors, or 0 by 0; tanh of their middle comes
    // to the same there.
    if (std::abs(x - from) < 1e-5) return std::tanh((x + from) / 2);
    return (Integral(x) - Integral(from)) / (x - from);
  }
};

enum class Wave { Sine, Triangle, Saw, Square, Noise };
Wave WaveOf(const std::string& name) {
  return name == "sine"       ? Wave::Sine
         : name == "triangle" ? Wave::Triangle
         : name == "square"   ? Wave::Square
         : name == "noise"    ? Wave::Noise
                              : Wave::Saw;
}

// phase runs from 0 to 1, step is its advance per sample. bend is in radians and only reaches the
// sine, so fm does nothing to the other waves. Noise returns 0, as PlayNote() draws it itself.
double Sample(Wave wave, double phase, double step, double bend) {
  switch (wave) {
    case Wave::Sine: return std::sin(kTurn * phase + bend);
    case Wave::Triangle: return 1 - 4 * std::abs(phase - 0.5);
    case Wave::Saw: return 2 * phase - 1 - Corner(phase, step);
    case Wave::Square:
      return (phase < 0.5 ? 1 : -1) + Corner(phase, step) - Corner(phase < 0.5 ? phase + 0.5 : phase - 0.5, step);
    case Wave::Noise: return 0;
  }
  return 0;
}

struct Mouth {
  char letter;
  double hertz[3];
};
constexpr Mouth kMouths[] = {{'a', {800, 1150, 2800}},
                             {'e', {450, 1900, 2600}},
                             {'i', {320, 2200, 3000}},
                             {'o', {500, 850, 2700}},
                             {'u', {340, 750, 2500}},
                             // where it is when it leaves a consonant
                             {'b', {220, 650, 2100}},
                             {'d', {240, 1900, 2900}},
                             {'l', {330, 1250, 2900}},
                             {'m', {240, 1000, 2000}},
                             {'w', {280, 600, 2200}},
                             {'y', {260, 2400, 3200}}};
constexpr double kMouthLevels[3] = {1.5, 1.7, 1.9}, kThroat = 0.25, kMouthResonance = 0.91;

// Takes the letters in a circle: with six of them, note 3 asks for 6 and 7 and gets the first two
// again. sing must not be empty here.
Mouth MouthOf(const Instrument& its, size_t number) {
  const auto found = std::ranges::find(kMouths, its.sing[number % its.sing.size()], &Mouth::letter);
  if (found == std::end(kMouths)) throw std::runtime_error("nobody can sing " + its.sing);
  Mouth mouth = *found;
  for (double& hertz : mouth.hertz) hertz *= its.mouth;
  return mouth;
}

// How much to turn a note up or down, so that all letters are equally loud at all pitches.
double EvenVoice(const Mouth& mouth, double hertz) {
  using Complex = std::complex<double>;
  // Adds up the power that a saw keeps after the three resonances, harmonic n having 1/n of the
  // level. hertz must lie between 0 and 6000, so that there is a harmonic to count and an end to
  // them.
  double power = 0;
  for (int harmonic = 1; harmonic * hertz < 6000; ++harmonic) {
    const double f = harmonic * hertz;
    Complex heard = kThroat;
    for (int i = 0; i < 3; ++i) {
      const double center = mouth.hertz[i];
      // The response of Filter's band output times k, the form in which PlayNote() uses it. At the
      // center the fraction is 1 and the full level remains.
      const Complex width(0, 2 * (1 - kMouthResonance) * f * center);
      heard += kMouthLevels[i] * width / (center * center - f * f + width);
    }
    power += std::norm(heard) / (harmonic * harmonic);
  }
  return 1 / std::sqrt(power);
}

// A consonant comes before its beat: the mouth shuts, and what was sung until then ends.
void Shut(Sound& out, size_t begin, const Note& before, char letter) {
  const double open = letter == 'b' || letter == 'd' ? 0.06 : letter == 'm' || letter == 'l' ? 0.25 : 0.45;
  const size_t shut = Samples(std::min(0.055, 0.3 * before.length)), fade = Samples(0.012);
  // from stops at the start of the track, end half a second after the beat. Past the fade the
  // factor is 0, so release tails in that stretch are cut; the new note must be added afterwards.
  const size_t from = begin - std::min(begin, shut + fade), end = std::min(out.size(), begin + Samples(0.5));
  for (size_t i = from; i < end; ++i) {
    const double now = i < from + fade ? std::lerp(1.0, open, double(i - from) / fade)
                       : i < begin     ? open
                                       : open * std::max(0.0, 1 - double(i - begin) / fade);
    out.left[i] *= float(now), out.right[i] *= float(now);
  }
}

// Adds one note to out, sample by sample: oscillators, filters, mouth, then envelope. number is
// its place in the track; it seeds the noise and picks the letters. before may be null and serves
// for the glide and for shutting the mouth.
void PlayNote(const Instrument& its, const Note& note, const Note* before, int number, Sound& out) {
  constexpr size_t kControl = 16;   // samples between two changes of the filters
  constexpr double kOpening = 150;  // ms, from the consonant to the vowel
  const Wave wave = WaveOf(its.wave);
  const int voices = std::clamp(int(its.voices), 1, 9);
  Random random{0x9E3779B9u + uint32_t(number) * 7919u};
  std::vector<double> phase(voices), tune(voices), left(voices), right(voices);
  // One voice leads. Equal ones would cancel each other out again and again.
  const double lead = 1 / std::sqrt(1 + 0.25 * (voices - 1));
  for (int v = 0; v < voices; ++v) {
    const double place = voices == 1 ? 0 : 2.0 * v / (voices - 1) - 1, level = v == voices / 2 ? lead : lead / 2;
    phase[v] = voices == 1 ? 0 : (random.Next() + 1) / 2;
    tune[v] = std::exp2(place * its.detune / 2400);
    const double angle = (place * its.width * (v % 2 ? -1 : 1) + 1) * kPi / 4;
    left[v] = std::cos(angle) * level, right[v] = std::sin(angle) * level;
  }
  double sub_phase = 0, fm_phase = 0;

  Filter low[2], high[2], mouth[2][3];
  double even = 1;
  Mouth closed{}, open{};
  if (its.highpass > 0)
    for (Filter& f : high) f.Tune(its.highpass, 0.3);
  if (!its.sing.empty()) {
    closed = MouthOf(its, 2 * size_t(number)), open = MouthOf(its, 2 * size_t(number) + 1);
    open.hertz[0] = std::max(open.hertz[0], Hertz(note.pitch));  // high notes open the mouth
  }

  const double from = before && its.glide > 0 && std::abs(before->start + before->length - note.start) < 0.02
                          ? before->pitch - note.pitch
                          : 0;
  const size_t begin = Samples(note.start);
  // A choir's single vowel doesn't shut.
  if (!its.sing.empty() && before && before->start < note.start && std::strchr("bdlmwy", closed.letter))
    Shut(out, begin, *before, closed.letter);
  const size_t held = std::max<size_t>(Samples(note.length), 1);
  // The release is followed for 1.8 times its length, then 64 samples more for the last fade. The
  // end of the track cuts it short; a note that starts past it isn't played.
  const size_t end = std::min(held + Samples(its.release * 0.0018) + 64, out.size() > begin ? out.size() - begin : 0);
  // Multiplied in once a sample, this brings the level to e^-4, about 2%, after release ms.
  const double fade = std::exp(-4000.0 / (std::max(its.release, 1.0) * kRate));
  double step = 0, level = 0, released = 1;
  for (size_t i = 0; i < end; ++i) {
    const double ms = i * 1000.0 / kRate;
    // True for the first sample as well, so step and the filters are set before they are used.
    if (i % kControl == 0) {
      const double shake =
          its.vibrato * std::min(1.0, std::max(0.0, ms - 180) / 250) * std::sin(kTurn * its.vibrato_rate * ms / 1000);
      step = Hertz(note.pitch + from * std::exp(-4 * ms / std::max(its.glide, 1.0)) + shake +
                   its.fall * std::exp(-ms / its.fall_time)) /
             kRate;
      // Follows the pitch halfway: an octave above 60 raises the cutoff by half an octave. A
      // velocity of 0.86 leaves it as it is.
      const double cutoff =
          its.cutoff * std::exp2((note.pitch - 60) / 24.0 + its.sweep * std::exp(-3 * ms / its.sweep_time) +
                                 1.5 * (note.velocity - 0.86));  // softer notes are darker
      for (Filter& f : low) f.Tune(cutoff, its.resonance);
      // After 150 ms only 0.1% of the consonant's shape is left, so the mouth and its costly
      // evening out stay as they are.
      if (!its.sing.empty() && ms < kOpening) {
        Mouth now = open;
        for (int f = 0; f < 3; ++f) {
          now.hertz[f] = std::lerp(open.hertz[f], closed.hertz[f], std::exp(-ms / 22));
          for (auto& side : mouth) side[f].Tune(now.hertz[f], kMouthResonance);
        }
        even = EvenVoice(now, step * kRate);
      }
    }
    if (i < held) {
      level = ms < its.attack ? ms / its.attack
                              : its.sustain + (1 - its.sustain) * std::exp(-3 * (ms - its.attack) / its.decay);
    } else {
      released *= fade;
    }
    // The last 64 samples run down in a line, so that even a note cut off by the track's end
    // doesn't click.
    const double envelope = level * released * std::min(1.0, (end - i) / 64.0) * note.velocity;

    double bend = 0;
    if (its.fm > 0) {
      bend = its.fm * std::exp(-3 * ms / its.fm_decay) * std::sin(kTurn * fm_phase);
      fm_phase += step * its.fm_ratio, fm_phase -= std::floor(fm_phase);
    }
    double sound[2] = {};
    if (wave == Wave::Noise) {
      sound[0] = random.Next(), sound[1] = sound[0] * (1 - its.width) + random.Next() * its.width;
    } else {
      for (int v = 0; v < voices; ++v) {
        const double s = Sample(wave, phase[v], step * tune[v], bend);
        sound[0] += s * left[v], sound[1] += s * right[v];
        phase[v] += step * tune[v], phase[v] -= std::floor(phase[v]);
      }
    }
    if (its.sub > 0) {
      const double s = its.sub * std::sin(kTurn * sub_phase);
      sound[0] += s, sound[1] += s;
      sub_phase += step / 2, sub_phase -= std::floor(sub_phase);
    }
    if (its.noise > 0 && ms < 250) {
      const double s = its.noise * random.Next() * std::exp(-ms / 25);
      sound[0] += s, sound[1] += s;
    }
    for (int c = 0; c < 2; ++c) {
      double s = sound[c];
      if (its.cutoff < 20000) s = low[c].Run(s).low;
      if (its.highpass > 0) s = high[c].Run(s).high;
      if (!its.sing.empty()) {
        double sung = kThroat * s;
        for (int f = 0; f < 3; ++f) sung += kMouthLevels[f] * mouth[c][f].k * mouth[c][f].Run(s).band;
        s = sung * even;
      }
      (c ? out.right : out.left)[begin + i] += float(s * envelope);
    }
  }
}

void Chorus(Sound& sound, double amount) {
  // Read from a copy, so that the added voices aren't delayed again. Each side hears the other
  // one, 11 or 14 ms late and drifting by up to 3 ms.
  const Sound dry = sound;
  const auto at = [](const std::vector<float>& in, double place) {
    if (place < 0) return 0.0;
    const size_t i = size_t(place);
    return i + 1 < in.size() ? in[i] + (in[i + 1] - in[i]) * (place - i) : 0.0;
  };
  for (size_t i = 0; i < sound.size(); ++i) {
    const double turn = std::sin(kTurn * 0.6 * i / kRate), other = std::sin(kTurn * 0.83 * i / kRate + 1.5);
    sound.left[i] += float(amount * at(dry.right, i - (0.011 + 0.0025 * turn) * kRate));
    sound.right[i] += float(amount * at(dry.left, i - (0.014 + 0.0030 * other) * kRate));
  }
}

// Echoes that go from side to side, each darker than the last.
void AddEchoes(const Sound& in, double seconds, Sound& out) {
  const size_t length = Samples(seconds);
  std::vector<double> left(length), right(length);
  double dark_left = 0, dark_right = 0;
  for (size_t i = 0; i < in.size(); ++i) {
    // A ring that is read before it is written, so what comes out is length samples old. length
    // must be at least 1.
    double &l = left[i % length], &r = right[i % length];
    dark_left += 0.35 * (l - dark_left), dark_right += 0.35 * (r - dark_right);
    out.left[i] += float(dark_left), out.right[i] += float(dark_right);
    // The input enters on the left only. But for the darkening, an echo sounds there at 1, then on
    // the right at 0.9, then left again at 0.42 * 0.9 = 0.378.
    l = (in.left[i] + in.right[i]) * 0.5 + 0.42 * dark_right;
    r = 0.9 * dark_left;
  }
}

// Blurs a sound without colouring it.
struct Diffuser {
  std::vector<double> line;
  size_t at = 0;
  explicit Diffuser(size_t length) : line(length) {}
  double Run(double in) {
    // An all-pass: a single 1 gives -0.6 at once, 0.64 one length later, then 0.384. old still
    // refers to the place read, though at has moved on.
    double& old = line[at];
    at = (at + 1) % line.size();
    const double out = old - 0.6 * in;
    old = in + 0.6 * out;
    return out;
  }
};

// A room: eight delay lines that feed each other.
void AddRoom(const Sound& in, Sound& out) {
  constexpr int kLines = 8;
  constexpr size_t kLengths[kLines] = {1423, 1637, 1873, 2089, 2311, 2593, 2887, 3121};
  std::vector<double> lines[kLines];
  double dark[kLines] = {};
  for (int i = 0; i < kLines; ++i) lines[i].resize(kLengths[i]);
  Filter floor[2];
  for (Filter& f : floor) f.Tune(300, 0.3);
  Diffuser blur[2][3] = {{Diffuser(223), Diffuser(347), Diffuser(557)}, {Diffuser(241), Diffuser(367), Diffuser(523)}};
  constexpr size_t kBefore = kRate / 50;
  for (size_t n = kBefore; n < in.size(); ++n) {
    double source[2] = {floor[0].Run(in.left[n - kBefore]).high, floor[1].Run(in.right[n - kBefore]).high};
    for (int side = 0; side < 2; ++side)
      for (Diffuser& step : blur[side]) source[side] = step.Run(source[side]);
    double sum = 0, tap[kLines];
    for (int i = 0; i < kLines; ++i) {
      dark[i] += 0.55 * (lines[i][n % kLengths[i]] - dark[i]);
      sum += tap[i] = dark[i];
    }
    // Needs the taps of all lines, hence the second loop. A 1 in one tap comes back as 0.75 in its
    // own line and -0.25 in the other seven, whose squares add up to 1: mixing keeps the power,
    // and 0.8 lets it die away.
    for (int i = 0; i < kLines; ++i) lines[i][n % kLengths[i]] = source[i % 2] + 0.8 * (tap[i] - sum * 2 / kLines);
    out.left[n] += float(0.5 * (tap[0] + tap[2] - tap[4] - tap[6]));
    out.right[n] += float(0.5 * (tap[1] + tap[3] - tap[5] - tap[7]));
  }
}

std::vector<float> KickPressure(const std::map<std::string, std::vector<Note>>& tracks, const Mix& mix, size_t length) {
  std::vector<float> pressure(length);
  const auto kicks = tracks.find("kick");
  if (kicks == tracks.end()) return pressure;
  const int before = kRate / 200, after = int(Samples(mix.beat * 0.85));
  for (const Note& kick : kicks->second) {
    for (int i = -before; i < after; ++i) {
      const int64_t at = int64_t(Samples(kick.start)) + i;
      if (at < 0 || at >= int64_t(length)) continue;
      const double fade = i < 0 ? 1.0 + double(i) / before : std::pow(1 - double(i) / after, 1.6);
      // The larger one counts: overlapping kicks don't add up, and the pressure stays between 0
      // and 1.
      pressure[at] = std::max(pressure[at], float(fade * std::min(kick.velocity, 1.0)));
    }
  }
  return pressure;
}

// in must be at least as long as out.
void AddTo(Sound& out, const Sound& in, double left, double right) {
  for (size_t i = 0; i < out.size(); ++i)
    out.left[i] += float(in.left[i] * left), out.right[i] += float(in.right[i] * right);
}

}  // namespace

Sound Play(const std::map<std::string, Instrument>& instruments, const std::map<std::string, std::vector<Note>>& tracks,
           const Mix& mix) {
  // A loop gets 6 seconds more for its tails, which are folded back onto its start below.
  const size_t heard = Samples(mix.seconds), length = heard + (mix.loop ? Samples(6) : 0);
  Sound out(length), echoes(length), room(length), track(length);
  const std::vector<float> pressure = KickPressure(tracks, mix, length);
  for (const auto& [name, notes] : tracks) {
    const Instrument& its = instruments.at(name);
    for (std::vector<float>* side : {&track.left, &track.right}) std::ranges::fill(*side, 0.f);
    // Notes have to come in time order, as a consonant mutes what the track holds by then and a
    // glide looks at the note before.
    for (size_t i = 0; i < notes.size(); ++i) PlayNote(its, notes[i], i ? &notes[i - 1] : nullptr, int(i), track);
    const double gain = Decibels(its.gain);
    for (std::vector<float>* side : {&track.left, &track.right}) {
      Saturation saturation;
      for (size_t i = 0; i < length; ++i) {
        double s = (*side)[i];
        // With a drive of 1 quiet sounds become 6 / 2.5 = 2.4 times as loud, while loud ones stop
        // at 0.4.
        if (its.drive > 0) s = saturation.Run(s * (1 + 5 * its.drive)) / (1 + 1.5 * its.drive);
        (*side)[i] = float(s * gain * (1 - its.duck * pressure[i]));
      }
    }
    if (its.chorus > 0) Chorus(track, its.chorus);
    const double left = std::min(1.0, 1 - its.pan), right = std::min(1.0, 1 + its.pan);
    AddTo(out, track, left, right);
    if (its.delay > 0) AddTo(echoes, track, its.delay * left, its.delay * right);
    if (its.reverb > 0) AddTo(room, track, its.reverb * left, its.reverb * right);
  }
  Sound echoed(length);
  // Three sixteenths: 0.375 s at a beat of 0.5 s. The echoes have to be in the room's input before
  // it runs.
  AddEchoes(echoes, mix.beat * 0.75, echoed);
  AddTo(out, echoed, 1, 1);
  AddTo(room, echoed, 0.25, 0.25);
  AddRoom(room, out);
  for (std::vector<float>* side : {&out.left, &out.right}) {
    for (size_t i = heard; i < length; ++i) (*side)[i - heard] += (*side)[i];
    side->resize(heard);
  }
  return out;
}

double Loudness(const Sound& sound) {
  // The ear's weighting of ITU-R BS.1770: a shelf for the head, and less bass.
  struct Stage {
    double b0, b1, b2, a1, a2, x1 = 0, x2 = 0, y1 = 0, y2 = 0;
    double Run(double x) {
      const double y = b0 * x + b1 * x1 + b2 * x2 - a1 * y1 - a2 * y2;
      x2 = x1, x1 = x, y2 = y1, y1 = y;
      return y;
    }
  };
  const auto stage = [](double hertz, double q, double top, double middle) {
    const double k = std::tan(kPi * hertz / kRate), a0 = 1 + k / q + k * k;
    const double low = top > 1 ? k * k : 0, slope = top > 1 ? middle * k / q : 0;
    return Stage{(top + slope + low) / a0, 2 * (low - top) / a0, (top - slope + low) / a0, 2 * (k * k - 1) / a0,
                 (1 - k / q + k * k) / a0};
  };
  double power = 0;
  for (const std::vector<float>* side : {&sound.left, &sound.right}) {
    Stage shelf = stage(1681.97445, 0.70717524, 1.58486, 1.25872), floor = stage(38.1354709, 0.50032704, 1, 0);
    for (const float s : *side) {
      const double weighted = floor.Run(shelf.Run(s));
      power += weighted * weighted;
    }
  }
  // The powers of both sides are added, not averaged. The floor gives silence -120.691 instead of
  // minus infinity, which keeps the gain in Master() finite.
  return -0.691 + 10 * std::log10(std::max(power / std::max<size_t>(sound.size(), 1), 1e-12));
}

void Master(Sound& sound, double loudness) {
  Filter floor[2];
  for (Filter& f : floor) f.Tune(28, 0.3);
  double low = 0, dark[2] = {};
  for (size_t i = 0; i < sound.size(); ++i) {
    const double left = floor[0].Run(sound.left[i]).high, right = floor[1].Run(sound.right[i]).high;
    const double side = (left - right) / 2;
    low += 0.035 * (side - low);                    // below 250 Hz
    const double wide = 0.25 * (side - low);        // the bass stays in the middle
    const auto air = [](double s, double& under) {  // lifts what lies above 2.5 kHz
      under += 0.3 * (s - under);
      return float(s + 0.8 * (s - under));
    };
    sound.left[i] = air(left + wide, dark[0]), sound.right[i] = air(right - wide, dark[1]);
  }
  const double ceiling = Decibels(-1.8);  // what is bright peaks between the samples, too
  constexpr size_t kAhead = kRate / 250;  // the limiter sees a peak 4 ms before it sounds
  for (int pass = 0; pass < 2; ++pass) {  // the second makes up for what the limiter took
    const float gain = float(Decibels(loudness - Loudness(sound)));
    for (float& s : sound.left) s *= gain;
    for (float& s : sound.right) s *= gain;

    const size_t length = sound.size();
    // The gain that each sample can bear: a peak of twice the ceiling needs 0.5. The extra places
    // at the end stay 1.
    std::vector<double> need(length + kAhead, 1);
    for (size_t i = 0; i < length; ++i) {
      const double peak = std::max(std::abs(sound.left[i]), std::abs(sound.right[i]));
      if (peak > ceiling) need[i] = ceiling / peak;
    }
    std::deque<size_t> lowest;  // places of the window's falling minima, smallest first
    std::vector<double> least(length + kAhead);
    for (size_t i = 0; i < need.size(); ++i) {
      while (!lowest.empty() && need[lowest.back()] >= need[i]) lowest.pop_back();
      lowest.push_back(i);
      // The window is this place and the 192 before it. An earlier place with a larger need can't
      // be its minimum again, so it was dropped above.
      if (lowest.front() + kAhead < i) lowest.pop_front();
      least[i] = need[lowest.front()];
    }
    double sum = kAhead + 1, held = 1;
    std::vector<double> smooth(length + kAhead, 1);
    for (size_t i = 0; i < least.size(); ++i) {
      held = std::min(least[i], held + (1 - held) * 0.0004);  // lets go within 60 ms
      smooth[i] = held;
    }
    for (size_t i = 0; i < least.size(); ++i) {
      // A running mean of 193 gains. Each of them was held down to what sample i - kAhead needs,
      // since that lies in the window of each, so their mean keeps it under the ceiling and still
      // changes smoothly.
      sum += smooth[i] - (i > kAhead ? smooth[i - kAhead - 1] : 1);
      if (i < kAhead) continue;
      const float g = float(std::min(sum / (kAhead + 1), 1.0));
      sound.left[i - kAhead] *= g, sound.right[i - kAhead] *= g;
    }
  }
}
