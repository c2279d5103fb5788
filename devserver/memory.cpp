#include "devserver/memory.h"

#include <cstdio>
#include <cstdlib>

namespace game::devserver {

void Memory::Begin(Record& record) {
  for (const auto& [type, other] : records_) {
    if (&other == &record || other.name != record.name) continue;
    std::fprintf(stderr, "Two records of the local server are named %s.\n", record.name.c_str());
    std::abort();
  }
  const auto text = store_.Read(account_, record.name);
  record.stored = text.value_or(record.write(record.value.get()));
  try {
    record.read(record.stored, record.value.get());
  } catch (const platform::JsonError& error) {
    std::fprintf(stderr, "The local server can't read \"%s\" any more: %s\n", record.name.c_str(), error.what());
    store_.Write({{account_, record.name + ".unreadable", record.stored}});
    record.stored.clear();
    record.read(record.stored, record.value.get());
  }
}

std::vector<Kept> Memory::Changes() {
  std::vector<Kept> changes;
  for (auto& [type, record] : records_) {
    if (!record.used || record.name.empty()) continue;
    record.text = record.write(record.value.get());
    if (record.text != record.stored) changes.push_back({account_, record.name, record.text});
  }
  return changes;
}

void Memory::Settle(bool kept) {
  for (auto& [type, record] : records_) {
    if (!std::exchange(record.used, false) || record.name.empty()) continue;
    if (kept) record.stored = std::move(record.text);
    else record.read(record.stored, record.value.get());
  }
}

}  // namespace game::devserver
