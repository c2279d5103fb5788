#pragma once
// A line of text whose arguments look different: "You won 20 diamonds", with the number in gold.

#include <string>
#include <string_view>
#include <vector>

#include "platform/tree/view.h"

namespace game {

// As a player wrote it, but short and on one line: no tag in it changes a colour or a size.
std::string NameAsWritten(std::string_view name);

struct I18NUtils {
  // Puts the pieces of the text side by side under a row, each as a copy of the plain text widget or of the widget of
  // its argument. These widgets are the patterns: they are hidden, and stay when the line is made anew.
  static void AssembleSplittedTextByText(Object row, Text plain, const std::vector<Text>& arguments,
                                         const std::string& text, const std::vector<std::string>& args);
};

}  // namespace game
