#pragma once
// What survives the end of the server: texts with a name, for each account, in one SQLite file.

#include <optional>
#include <string>
#include <vector>

struct sqlite3;

namespace game::devserver {

struct Kept {
  std::string account, name, text;
};

class Store {
 public:
  static constexpr const char* kNoFile = ":memory:";  // texts live as long as the store

  // Each start keeps a copy. A damaged file is put aside, and the copy takes its place; without one it begins anew.
  // Throws std::runtime_error when another game holds the file.
  explicit Store(const std::string& file);
  enum class Opened { Sound, Copied, Lost, Forgets };  // the last one: the file can't be used, but may be sound
  Opened opened = Opened::Sound;
  ~Store();
  Store(const Store&) = delete;

  std::optional<std::string> Read(const std::string& account, const std::string& name) const;
  void Write(const std::vector<Kept>& texts);  // all of them or, with an exception, none

 private:
  void Open(const std::string& file);
  void Restore(const std::string& file);
  void Forget(const std::exception& why);  // the file can't be used
  void Copy(const std::string& file);
  sqlite3* base_ = nullptr;
};

}  // namespace game::devserver
