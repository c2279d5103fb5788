#pragma once
// Things that bring themselves: static objects, each in the file of its feature, found by their names. Nothing lists them.
//
//   struct RedDot : Registered<RedDot> {                     // a new kind of them
//     std::function<bool()> shines;
//   };
//   const RedDot kMail{"mail", [] { return Unread() > 0; }};  // one of it, in any file
//
//   if (const RedDot* dot = RedDot::Find("mail")) ...
//   for (const auto& [name, dot] : RedDot::All()) ...         // in the order of their names
//
// A second one of the same kind and name ends the program at its start, and says which.

#include <map>
#include <string>
#include <string_view>

#include "platform/run/life.h"

namespace platform {

template <class T>
std::string TypeName() {  // without its namespace
  std::string_view name = __PRETTY_FUNCTION__;
  name = name.substr(name.find("T = ") + 4);
  name = name.substr(0, name.find_first_of(";]"));
  return std::string(name.substr(name.rfind(':') + 1));
}

[[noreturn]] void EndForSecondEntry(const std::string& kind, const std::string& name);

template <class T, class Key = std::string>  // or an enumeration
class Registered {
 public:
  Registered(Key name) : key(std::move(name)) {
    if (!Entries().emplace(key, static_cast<const T*>(this)).second) EndForSecondEntry(TypeName<T>(), Text(key));
  }
  Registered(const char* name)
    requires std::is_same_v<Key, std::string>
      : Registered(std::string(name)) {}
  Registered(const Registered&) = delete;
  ~Registered() { Entries().erase(key); }

  const Key key;

  static const T* Find(const Key& key) {
    const auto found = Entries().find(key);
    return found == Entries().end() ? nullptr : found->second;
  }
  static const std::map<Key, const T*>& All() { return Entries(); }
  // For tests: as if there were none of that name, until the scope ends.
  [[nodiscard]] static Scope Hide(const Key& key) {
    const auto entry = std::make_shared<typename std::map<Key, const T*>::node_type>(Entries().extract(key));
    return Scope([entry] {
      if (*entry) Entries().insert(std::move(*entry));
    });
  }

 private:
  static std::map<Key, const T*>& Entries() {  // made by the first, before any static object of another file needs it
    static std::map<Key, const T*> entries;
    return entries;
  }
  static std::string Text(const Key& key) {
    if constexpr (std::is_enum_v<Key>) return std::to_string(static_cast<int>(key));
    else return key;
  }
};

}  // namespace platform
