#include "platform/data/files.h"

#include <fcntl.h>
#include <signal.h>
#include <sys/stat.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <climits>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <system_error>
#include <utility>

namespace fs = std::filesystem;

namespace platform {
namespace {

[[noreturn]] void Fail(const char* what, const std::string& path, int error = errno) {
  const std::string text = std::string("cannot ") + what + " " + path + ": " + std::generic_category().message(error);
  if (error == ENOSPC || error == EDQUOT) throw DiskFullError(text);
  throw FileError(text);
}

void Check(const std::error_code& error, const char* what, const std::string& path) {
  if (error) Fail(what, path, error.value());
}

class Descriptor {
 public:
  Descriptor(const char* what, const std::string& path, int flags)
      : path_(path), fd_(::open(path.c_str(), flags | O_CLOEXEC, 0644)) {
    if (fd_ < 0) Fail(what, path);
  }
  Descriptor(const Descriptor&) = delete;
  ~Descriptor() {
    if (fd_ >= 0) ::close(fd_);
  }
  operator int() const { return fd_; }

  void Write(std::string_view bytes) {
    while (!bytes.empty()) {
      const ssize_t written = ::write(fd_, bytes.data(), bytes.size());
      if (written < 0 && errno != EINTR) Fail("write", path_);
      if (written > 0) bytes.remove_prefix(static_cast<size_t>(written));
    }
  }
  void Sync() {
    if (::fsync(fd_) != 0) Fail("write", path_);
  }
  void Close() {
    if (::close(std::exchange(fd_, -1)) != 0) Fail("write", path_);
  }

 private:
  const std::string& path_;
  int fd_;
};

std::string Parent(const std::string& path) {
  const std::string parent = fs::path(path).parent_path();
  return parent.empty() ? "." : parent;
}

std::string ExecutableDirectory() {
  char path[PATH_MAX];
  const ssize_t length = ::readlink("/proc/self/exe", path, sizeof(path));
  return length < 0 ? "." : Parent(std::string(path, static_cast<size_t>(length)));
}

std::string FindPackage() {
  for (fs::path at = ExecutableDirectory();; at = at.parent_path()) {
    if (fs::is_directory(at / "assets")) return at;
    if (at == at.parent_path()) return ExecutableDirectory();
  }
}

std::string DefaultDataDirectory() {
  if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data == '/') return std::string(data) + "/korvandel";
  const char* home = std::getenv("HOME");
  return std::string(home ? home : "/tmp") + "/.local/share/korvandel";
}

struct DataDirectories {
  std::string persistent, temporary;
  void Set(const std::string& directory) {
    persistent = directory + "/data";
    temporary = directory + "/temporary";
  }
  DataDirectories() { Set(DefaultDataDirectory()); }
};
DataDirectories& Data() {
  static DataDirectories directories;
  return directories;
}

}  // namespace

const std::string& PersistentDirectory() { return Data().persistent; }
const std::string& TemporaryDirectory() { return Data().temporary; }
const std::string& PackageDirectory() {
  static const std::string directory = FindPackage();
  return directory;
}
const std::string& ContentDirectory() {
  static const std::string directory = ExecutableDirectory() + "/content";
  return directory;
}
void SetDataDirectory(const std::string& directory) { Data().Set(fs::absolute(directory).lexically_normal()); }

std::string ReadFile(const std::string& path) {
  const Descriptor file("read", path, O_RDONLY);
  struct stat facts;
  if (::fstat(file, &facts) != 0) Fail("read", path);
  std::string bytes(static_cast<size_t>(facts.st_size) + 1, '\0');  // one more: the end is found without growing
  size_t have = 0;
  while (true) {  // a file may be longer than it said, as those of /proc are
    if (have == bytes.size()) bytes.resize(have + 4096);
    const ssize_t got = ::read(file, bytes.data() + have, bytes.size() - have);
    if (got < 0 && errno != EINTR) Fail("read", path);
    if (got == 0) break;
    if (got > 0) have += static_cast<size_t>(got);
  }
  bytes.resize(have);
  const timespec stamps[2] = {{0, UTIME_NOW}, {0, UTIME_OMIT}};
  ::futimens(file, stamps);  // refused for what is not ours, which no one cleans up either
  return bytes;
}

constexpr const char* kUnfinished = ".new-";

std::string PrivateName(const std::string& path) {
  static std::atomic<int> last = 0;
  return path + kUnfinished + std::to_string(::getpid()) + "-" + std::to_string(++last);
}

void DeleteAbandoned(const std::string& directory) {
  for (const std::string& path : ListFiles(directory, true)) {
    const size_t mark = path.find(kUnfinished, path.rfind('/'));
    if (mark == path.npos) continue;
    const pid_t writer = std::atoi(path.c_str() + mark + std::strlen(kUnfinished));
    if (::kill(writer, 0) != 0 && errno == ESRCH) DeleteFile(path);
  }
}

void WriteFile(const std::string& path, std::string_view bytes) {
  const std::string parent = Parent(path), beside = PrivateName(path);
  MakeDirectory(parent);
  try {
    Descriptor file("write", beside, O_WRONLY | O_CREAT | O_TRUNC);
    file.Write(bytes);
    file.Sync();
    file.Close();
    MoveFile(beside, path);
  } catch (...) {
    ::unlink(beside.c_str());
    throw;
  }
  Descriptor("write", parent, O_RDONLY | O_DIRECTORY).Sync();
}

void AppendFile(const std::string& path, std::string_view bytes) {
  MakeDirectory(Parent(path));
  Descriptor file("write", path, O_WRONLY | O_CREAT | O_APPEND);
  file.Write(bytes);
  file.Close();
}

bool FileExists(const std::string& path) {
  std::error_code error;
  return fs::is_regular_file(path, error);
}

int64_t FileSize(const std::string& path) {
  std::error_code error;
  const auto size = fs::file_size(path, error);
  Check(error, "read", path);
  return static_cast<int64_t>(size);
}

void DeleteFile(const std::string& path) {
  if (::unlink(path.c_str()) != 0 && errno != ENOENT) Fail("delete", path);
}

void MoveFile(const std::string& from, const std::string& to) {
  if (::rename(from.c_str(), to.c_str()) != 0) Fail("move", from + " to " + to);
}

void CopyFile(const std::string& from, const std::string& to) {
  std::error_code error;
  fs::copy_file(from, to, error);
  Check(error, "copy", from + " to " + to);
}

bool DirectoryExists(const std::string& path) {
  std::error_code error;
  return fs::is_directory(path, error);
}

void MakeDirectory(const std::string& path) {
  std::error_code error;
  fs::create_directories(path, error);
  Check(error, "make", path);
}

void DeleteDirectory(const std::string& path) {
  std::error_code error;
  fs::remove_all(path, error);
  Check(error, "delete", path);
}

namespace {

template <class Iterator, class Wanted>
std::vector<std::string> List(const std::string& directory, Wanted wanted) {
  std::vector<std::string> paths;
  std::error_code error;
  // Files that vanish while we look are no error, nor is a directory that was never made.
  for (Iterator entry(directory, error); !error && entry != Iterator(); entry.increment(error)) {
    std::error_code gone;
    if (wanted(*entry, gone)) paths.push_back(entry->path());
  }
  if (error && error != std::errc::no_such_file_or_directory) Check(error, "list", directory);
  std::sort(paths.begin(), paths.end());
  return paths;
}

}  // namespace

std::vector<std::string> ListFiles(const std::string& directory, bool deep) {
  const auto file = [](const fs::directory_entry& entry, std::error_code& gone) { return entry.is_regular_file(gone); };
  return deep ? List<fs::recursive_directory_iterator>(directory, file) : List<fs::directory_iterator>(directory, file);
}

std::vector<std::string> ListDirectories(const std::string& directory) {
  return List<fs::directory_iterator>(
      directory, [](const fs::directory_entry& entry, std::error_code& gone) { return entry.is_directory(gone); });
}

int64_t LastAccess(const std::string& path) {
  struct stat facts;
  if (::stat(path.c_str(), &facts) != 0) Fail("read", path);
  return facts.st_atim.tv_sec * 1000 + facts.st_atim.tv_nsec / 1'000'000;
}

void StampAccess(const std::string& path, int64_t ms) {
  const timespec stamps[2] = {{ms / 1000, ms % 1000 * 1'000'000}, {0, UTIME_OMIT}};
  if (::utimensat(AT_FDCWD, path.c_str(), stamps, 0) != 0) Fail("touch", path);
}

int64_t FreeSpaceMB() {
  MakeDirectory(PersistentDirectory());
  std::error_code error;
  const auto space = fs::space(PersistentDirectory(), error);
  Check(error, "measure", PersistentDirectory());
  return static_cast<int64_t>(space.available / (1024 * 1024));
}

bool SafeName(std::string_view name) {
  return !name.empty() && name.size() <= 200 && name != "." && name != ".." &&
         name.find_first_of(std::string_view("/\\\0", 3)) == name.npos;
}

}  // namespace platform
