#include "foundation/text_line.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "foundation/languages.h"
#include "platform/draw/unicode.h"

namespace game {
namespace {

constexpr size_t kLongest = 40;  // letters of a name: about two lines of a dialog

// Blanks at the ends of a piece keep their place.
std::string KeepBlanks(std::string text) {
  constexpr const char* kFixedBlank = "\u00A0";
  if (text.ends_with(' ')) text.replace(text.size() - 1, 1, kFixedBlank);
  if (text.starts_with(' ')) text.replace(0, 1, kFixedBlank);
  return text;
}

Text AddCopy(Object row, const Text& pattern, const std::string& text) {
  const Text copy(Object::Make("piece", row));
  const TextPart& from = *pattern.part();
  copy.part()->style = from.style;
  copy.part()->color = from.color;
  copy.part()->middle = from.middle;
  copy.part()->wrap = false;
  copy = KeepBlanks(text);
  copy.SetSize(copy.part()->OwnSize());
  return copy;
}

}  // namespace

std::string NameAsWritten(std::string_view name) {
  const std::string_view start = CutToUtf16(name, kLongest);
  std::string line = AsWritten(start) + (start.size() < name.size() ? "…" : "");
  std::ranges::replace_if(line, [](char letter) { return static_cast<unsigned char>(letter) < ' '; }, ' ');
  return line;
}

void I18NUtils::AssembleSplittedTextByText(Object row, Text plain, const std::vector<Text>& arguments,
                                           const std::string& text, const std::vector<std::string>& args) {
  std::vector<Text> patterns = arguments;
  patterns.push_back(plain);
  for (const Object& child : row.Children())
    if (std::ranges::find(patterns, child) == patterns.end()) child.Destroy();
  std::vector<Text> shown;  // of the arguments
  float surplus = -row.Size().x;
  for (const auto& piece : LocalizationManager::Split(text, args)) {
    if (piece.ArgIndex >= std::ssize(arguments)) continue;
    const Text& pattern = piece.ArgIndex < 0 ? plain : arguments[piece.ArgIndex];
    if (!pattern.part()) continue;
    const Text copy = AddCopy(row, pattern, piece.Splitted);
    surplus += copy.Size().x;
    if (piece.ArgIndex >= 0) shown.push_back(copy);
  }
  for (const Text& argument : shown)  // a long name ends early, not what is said of it
    if (surplus > 0 && row.Size().x > 0)
      argument.SetWidth(std::max(0.f, argument.Size().x - surplus / float(shown.size())));
  for (const Text& pattern : patterns) pattern.SetActive(false);
}

}  // namespace game
