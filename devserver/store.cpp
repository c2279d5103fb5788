#include "devserver/store.h"

#include <sqlite3.h>

#include <cstdio>
#include <stdexcept>
#include <utility>

#include "platform/data/files.h"
#include "platform/data/json.h"
#include "platform/run/life.h"

namespace game::devserver {
namespace {

// A kill loses nothing that was written; a power cut may lose the last seconds, never the file.
constexpr const char* kOpen = R"(
  PRAGMA locking_mode = EXCLUSIVE;
  PRAGMA journal_mode = WAL;
  PRAGMA synchronous = NORMAL;
  CREATE TABLE IF NOT EXISTS kept (account TEXT, name TEXT, json TEXT, PRIMARY KEY (account, name)) WITHOUT ROWID;
  BEGIN IMMEDIATE;
  COMMIT)";

struct StoreError : std::runtime_error {
  explicit StoreError(sqlite3* base) : std::runtime_error(sqlite3_errmsg(base)), code(sqlite3_errcode(base)) {}
  explicit StoreError(int damage) : std::runtime_error(sqlite3_errstr(damage)), code(damage) {}
  bool Damaged() const { return code == SQLITE_CORRUPT || code == SQLITE_NOTADB; }
  bool Held() const { return code == SQLITE_BUSY || code == SQLITE_LOCKED; }
  int code;
};

class Statement {
 public:
  Statement(sqlite3* base, const char* sql) : base_(base) {
    if (sqlite3_prepare_v2(base, sql, -1, &statement_, nullptr) != SQLITE_OK) throw StoreError(base);
  }
  ~Statement() { sqlite3_finalize(statement_); }
  Statement(const Statement&) = delete;

  Statement& Bind(int place, const std::string& text) {
    sqlite3_bind_text64(statement_, place, text.data(), text.size(), SQLITE_STATIC, SQLITE_UTF8);
    return *this;
  }
  bool Step() {  // is there a row?
    const int result = sqlite3_step(statement_);
    if (result != SQLITE_ROW && result != SQLITE_DONE) throw StoreError(base_);
    return result == SQLITE_ROW;
  }
  std::string Text() const {
    const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(statement_, 0));
    return text ? std::string(text, static_cast<size_t>(sqlite3_column_bytes(statement_, 0))) : "";
  }

 private:
  sqlite3* base_;
  sqlite3_stmt* statement_ = nullptr;
};

void Run(sqlite3* base, const char* sql) {
  if (sqlite3_exec(base, sql, nullptr, nullptr, nullptr) != SQLITE_OK) throw StoreError(base);
}

// The base's own check doesn't mind a changed letter. What was put aside stays as it is.
bool AllReadable(sqlite3* base) {
  Statement texts(base, "SELECT json FROM kept WHERE name NOT LIKE '%.unreadable'");
  try {
    while (texts.Step()) platform::Json::Parse(texts.Text());
    return true;
  } catch (const platform::JsonError&) {
    return false;
  }
}

std::string CopyOf(const std::string& file) { return file + ".last"; }

// Somebody or something has emptied it: there was a game before.
bool IsGone(const std::string& file) {
  return platform::FileExists(CopyOf(file)) && (!platform::FileExists(file) || platform::FileSize(file) == 0);
}

void PutAside(const std::string& file) {
  for (const std::string part : {"", "-wal"})
    if (platform::FileExists(file + part)) platform::MoveFile(file + part, file + ".damaged" + part);
}

}  // namespace

Store::Store(const std::string& file) {
  try {
    try {
      IsGone(file) ? Restore(file) : Open(file);
    } catch (const StoreError& error) {
      if (!error.Damaged()) throw;
      std::fprintf(stderr, "%s: %s\n", file.c_str(), error.what());
      Restore(file);
    }
  } catch (const StoreError& error) {
    if (error.Held()) {
      sqlite3_close(std::exchange(base_, nullptr));
      throw std::runtime_error("The game is already open.");
    }
    Forget(error);
  } catch (const platform::FileError& error) {  // there is no room for the copy
    Forget(error);
  }
  if (file != kNoFile && opened == Opened::Sound) platform::Guarded([&] { Copy(file); });  // it may do without one
}

void Store::Forget(const std::exception& why) {
  std::fprintf(stderr, "The local server forgets at its end what happens from now on: %s\n", why.what());
  Open(kNoFile);
  opened = Opened::Forgets;
}

void Store::Restore(const std::string& file) {
  PutAside(file);
  try {
    opened = platform::FileExists(CopyOf(file)) ? Opened::Copied : Opened::Lost;
    if (opened == Opened::Copied) platform::WriteFile(file, platform::ReadFile(CopyOf(file)));
    Open(file);
  } catch (const StoreError& error) {
    if (!error.Damaged()) throw;
    platform::DeleteFile(file);  // the copy, too
    opened = Opened::Lost;
    Open(file);
  }
}

Store::~Store() { sqlite3_close(base_); }

void Store::Open(const std::string& file) {
  sqlite3_close(std::exchange(base_, nullptr));
  if (file != kNoFile) platform::MakeDirectory(file.substr(0, file.rfind('/')));
  if (sqlite3_open(file.c_str(), &base_) != SQLITE_OK) throw StoreError(base_);
  Run(base_, kOpen);
  Statement check(base_, "PRAGMA quick_check(1)");
  if (!check.Step() || check.Text() != "ok" || !AllReadable(base_)) throw StoreError(SQLITE_CORRUPT);
}

void Store::Copy(const std::string& file) {
  const std::string copy = CopyOf(file), half = copy + ".new";
  platform::DeleteFile(half);
  Statement(base_, "VACUUM INTO ?").Bind(1, half).Step();
  platform::MoveFile(half, copy);
}

std::optional<std::string> Store::Read(const std::string& account, const std::string& name) const {
  Statement row(base_, "SELECT json FROM kept WHERE account = ? AND name = ?");
  if (!row.Bind(1, account).Bind(2, name).Step()) return std::nullopt;
  return row.Text();
}

void Store::Write(const std::vector<Kept>& texts) {
  if (texts.empty()) return;
  Run(base_, "BEGIN");
  try {
    for (const Kept& kept : texts)
      Statement(base_, "REPLACE INTO kept VALUES (?, ?, ?)")
          .Bind(1, kept.account)
          .Bind(2, kept.name)
          .Bind(3, kept.text)
          .Step();
    Run(base_, "COMMIT");
  } catch (...) {
    sqlite3_exec(base_, "ROLLBACK", nullptr, nullptr, nullptr);
    throw;
  }
}

}  // namespace game::devserver
