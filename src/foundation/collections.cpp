#include "foundation/collections.h"

#include <utility>

namespace game {

std::string IntToRoman(int number) {
  static constexpr std::pair<int, const char*> kNumerals[] = {
      {1000, "M"}, {900, "CM"}, {500, "D"}, {400, "CD"}, {100, "C"}, {90, "XC"}, {50, "L"},
      {40, "XL"},  {10, "X"},   {9, "IX"},  {5, "V"},    {4, "IV"},  {1, "I"}};
  std::string roman;
  for (const auto& [value, numeral] : kNumerals)
    for (; number >= value; number -= value) roman += numeral;
  return roman;
}

std::string FirstLetters(std::string text, size_t bytes) {
  if (text.size() <= bytes) return text;
  while (bytes > 0 && (text[bytes] & 0xC0) == 0x80) --bytes;
  text.resize(bytes);
  return text;
}

}  // namespace game
