#pragma once
// What the features remember: one record of each type, made at first use. One that has a name is kept between runs:
//
//   struct Favorites {
//     static constexpr const char* kKept = "favorites";
//     std::map<std::string, int64_t> since;  // by the song's id
//     void Json(JsonFields& f) { f("since", since); }
//   };
//
// Such records hold ids and numbers, never addresses: the port changes. The next version reads what this one wrote, so
// a field never changes its kind or meaning: it gets a new name, and is filled from the old one.

#include <map>
#include <memory>
#include <string>
#include <typeindex>
#include <vector>

#include "devserver/store.h"
#include "platform/data/json.h"

namespace game::devserver {

using platform::Json;
using platform::JsonFields;

class Memory {
 public:
  Memory(Store& store, std::string account) : store_(store), account_(std::move(account)) {}
  template <class T>
  T& Of();

  // For the server, between two requests.
  std::vector<Kept> Changes();  // of the records that were used
  void Settle(bool kept);       // else they are again as the store has them

 private:
  struct Record {
    std::shared_ptr<void> value;
    bool used = false;
    std::string name, stored, text;  // no name: not kept. What the store has; what it is to have
    void (*read)(const std::string& text, void* value) = nullptr;
    std::string (*write)(const void* value) = nullptr;
  };
  void Begin(Record& record);

  Store& store_;
  std::string account_;
  std::map<std::type_index, Record> records_;
};

template <class T>
T& Memory::Of() {
  Record& record = records_[typeid(T)];
  if (!record.value) {
    record.value = std::make_shared<T>();
    if constexpr (requires { T::kKept; }) {
      record.read = [](const std::string& text, void* value) {
        *static_cast<T*>(value) = text.empty() ? T() : platform::ParseJson<T>(text);
      };
      record.write = [](const void* value) { return platform::ToJson(*static_cast<const T*>(value)); };
      record.name = T::kKept;
      Begin(record);
    }
  }
  record.used = true;
  return *static_cast<T*>(record.value.get());
}

}  // namespace game::devserver
