#pragma once
// Lengths of texts, as players and servers count them: in UTF-16 units. The texts themselves are UTF-8.

#include <cstdint>
#include <string>
#include <string_view>

namespace platform {

// Units of the character that begins with this byte; the bytes that follow it count nothing.
constexpr size_t Utf16Units(char byte) {
  const auto code = static_cast<unsigned char>(byte);
  if ((code & 0xC0) == 0x80) return 0;
  return code >= 0xF0 ? 2 : 1;
}

// The beginning of the text, without a broken character at its end.
constexpr std::string_view CutToUtf16(std::string_view text, size_t units) {
  for (size_t i = 0; i < text.size(); ++i) {
    const size_t more = Utf16Units(text[i]);
    if (more > units) return text.substr(0, i);
    units -= more;
  }
  return text;
}

// Takes the text's first character; U+FFFD for a broken one.
inline char32_t NextCode(std::string_view& text) {
  const auto first = uint8_t(text[0]);
  text.remove_prefix(1);
  if (first < 0x80) return first;
  if (first < 0xC0) return 0xFFFD;
  const int more = 1 + (first >= 0xE0) + (first >= 0xF0);
  char32_t code = first & (0x3F >> more);
  for (int i = 0; i < more; ++i) {
    if (text.empty() || (uint8_t(text[0]) & 0xC0) != 0x80) return 0xFFFD;
    code = code << 6 | (uint8_t(text[0]) & 0x3F);
    text.remove_prefix(1);
  }
  return code;
}

// The text as somebody wrote it: no tag in it changes a colour or a size.
inline std::string AsWritten(std::string_view text) {
  std::string shown;
  for (const char letter : text) {
    shown += letter;
    if (letter == '<') shown += "\u200C";  // has no width, and is no part of a tag
  }
  return shown;
}

}  // namespace platform
