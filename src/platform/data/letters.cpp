#include "platform/data/letters.h"

namespace platform {
namespace {

// Large letters lie in runs: each a fixed way before its small one, or each directly before it.
struct Run {
  int first, last, way;
  bool pairs = false;
};
constexpr Run kRuns[] = {
    {'A', 'Z', 32},          {0xC0, 0xD6, 32},        {0xD8, 0xDE, 32},        {0x100, 0x12F, 1, true},
    {0x132, 0x137, 1, true}, {0x139, 0x148, 1, true}, {0x14A, 0x177, 1, true}, {0x178, 0x178, -121},
    {0x179, 0x17E, 1, true}, {0x386, 0x386, 38},      {0x388, 0x38A, 37},      {0x38C, 0x38C, 64},
    {0x38E, 0x38F, 63},      {0x391, 0x3A1, 32},      {0x3A3, 0x3AB, 32},      {0x400, 0x40F, 80},
    {0x410, 0x42F, 32},      {0x460, 0x481, 1, true}, {0x48A, 0x4BF, 1, true},
};

int Lower(int letter) {
  for (const Run& run : kRuns)
    if (letter >= run.first && letter <= run.last)
      return run.pairs && (letter - run.first) % 2 == 1 ? letter : letter + run.way;
  return letter;
}

}  // namespace

// All of these have one or two bytes, before and after.
std::string LowerCase(std::string text) {
  for (size_t i = 0; i < text.size(); ++i) {
    const int byte = static_cast<unsigned char>(text[i]);
    if (byte < 0x80) {
      text[i] = static_cast<char>(Lower(byte));
    } else if (byte >= 0xC0 && byte < 0xE0 && i + 1 < text.size()) {
      const int letter = Lower((byte & 0x1F) << 6 | (text[i + 1] & 0x3F));
      text[i] = static_cast<char>(0xC0 | letter >> 6);
      text[++i] = static_cast<char>(0x80 | (letter & 0x3F));
    }
  }
  return text;
}

}  // namespace platform
