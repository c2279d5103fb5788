#pragma once

#include <string>

namespace platform {

// Of UTF-8, in all alphabets that have small letters: Latin, Greek, Cyrillic.
std::string LowerCase(std::string text);

}  // namespace platform
