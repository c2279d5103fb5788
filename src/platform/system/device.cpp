/*
 * Gathers facts about a Linux machine from its system files and the environment. ReadFacts fills
 * one DeviceFacts at the first call of Device(), and later calls share it, while available and
 * used memory are read anew each time. A fact that a system file doesn't hold becomes an empty
 * text or -1, not an error.
 */
#include "platform/system/device.h"

#include <unistd.h>

#include <algorithm>
#include <cctype>
#include <cstdlib>
#include <ctime>
#include <fstream>
#include <thread>

namespace platform {
namespace {

// The value of "name: value" or NAME="value" in a file of the system; "" when there is none.
std::string SystemFact(const char* file, const std::string& name) {
  std::ifstream lines(file);
  for (std::string line; std::getline(lines, line);) {
    // The first line that begins with the name counts, so a name must not be the beginning of an
    // earlier one. Of several processors this takes the first.
    if (!line.starts_with(name)) continue;
    const size_t from = line.find_first_not_of(" \t:=\"", name.size()), to = line.find_last_not_of(" \t\"");
    return from == line.npos ? "" : line.substr(from, to - from + 1);
  }
  return "";
}

// Reading stops at the first character that is no digit: "22.04" gives 22.
int Number(const std::string& text) { return text.empty() ? -1 : std::atoi(text.c_str()); }
int KilobytesToMB(const std::string& text) {
  return text.empty() ? -1 : static_cast<int>(std::atol(text.c_str()) / 1024);
}

// "de:en_US.UTF-8" becomes "de,en-US".
std::string Languages() {
  for (const char* name : {"LANGUAGE", "LC_ALL", "LC_MESSAGES", "LANG"}) {
    const char* value = std::getenv(name);
    if (!value || !std::isalpha(static_cast<unsigned char>(*value))) continue;
    std::string tags;
    bool skipping = false;
    for (const char c : std::string(value)) {
      // Drops an encoding up to the next colon. "C.UTF-8" so becomes "C", which names no language,
      // and the next variable is tried.
      skipping = c != ':' && (skipping || c == '.' || c == '@');
      if (!skipping) tags += c;
    }
    std::ranges::replace(tags, ':', ',');
    std::ranges::replace(tags, '_', '-');
    if (tags != "C" && tags != "POSIX") return tags;
  }
  return "en";
}

DeviceFacts ReadFacts() {
  DeviceFacts facts;
  std::ifstream model("/sys/devices/virtual/dmi/id/product_name");
  std::getline(model, facts.model);
  facts.os = SystemFact("/etc/os-release", "PRETTY_NAME");
  facts.os_version = Number(SystemFact("/etc/os-release", "VERSION_ID"));
  facts.languages = Languages();
  facts.memory_mb = KilobytesToMB(SystemFact("/proc/meminfo", "MemTotal"));
  facts.processor = SystemFact("/proc/cpuinfo", "model name");
  facts.processor_count = static_cast<int>(std::thread::hardware_concurrency());
  facts.processor_mhz = Number(SystemFact("/proc/cpuinfo", "cpu MHz"));
  return facts;
}

}  // namespace

DeviceFacts& Device() {
  static DeviceFacts facts = ReadFacts();
  return facts;
}

int UtcOffset() {
  ::tzset();
  // The system counts seconds west of UTC, so -3600 gives 60 minutes.
  return static_cast<int>(-::timezone / 60);
}

int AvailableMemoryMB() { return KilobytesToMB(SystemFact("/proc/meminfo", "MemAvailable")); }
int UsedMemoryMB() { return KilobytesToMB(SystemFact("/proc/self/status", "VmRSS")); }

}  // namespace platform
