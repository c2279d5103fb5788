#pragma once
// Directories and whole files. Paths are plain texts without a trailing slash; bytes are std::string. What cannot be
// done throws FileError. From any thread.

#include <cstdint>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

namespace platform {

struct FileError : std::runtime_error {
  using std::runtime_error::runtime_error;
};
struct DiskFullError : FileError {
  using FileError::FileError;
};

const std::string& PersistentDirectory();             // what the player keeps
const std::string& TemporaryDirectory();              // may be emptied between runs
const std::string& PackageDirectory();                // what the game ships with: holds assets/
const std::string& ContentDirectory();                // what the build generates, beside the executable
void SetDataDirectory(const std::string& directory);  // holds the first two; before anything reads them

std::string ReadFile(const std::string& path);                    // whole; counts as an access
void WriteFile(const std::string& path, std::string_view bytes);  // whole: a crash leaves the old or the new file
void AppendFile(const std::string& path, std::string_view bytes);
bool FileExists(const std::string& path);
int64_t FileSize(const std::string& path);
void DeleteFile(const std::string& path);                       // nothing when there is none
void MoveFile(const std::string& from, const std::string& to);  // directories too; replaces a file, in one step
void CopyFile(const std::string& from, const std::string& to);  // never replaces
std::string PrivateName(const std::string& path);               // a new name beside it that no one else uses
void DeleteAbandoned(const std::string& directory);             // what killed runs had begun to write there

bool DirectoryExists(const std::string& path);
void MakeDirectory(const std::string& path);    // with its parents; nothing when it exists
void DeleteDirectory(const std::string& path);  // with all in it; follows no links
// Paths, sorted; none when the directory is missing.
std::vector<std::string> ListFiles(const std::string& directory, bool deep = false);
std::vector<std::string> ListDirectories(const std::string& directory);

int64_t LastAccess(const std::string& path);            // ms since 1970
void StampAccess(const std::string& path, int64_t ms);  // mounts often do not do it themselves
int64_t FreeSpaceMB();                                  // for the player's files

// May a name that came from outside become the name of a file? Not when it is a path, or too long to carry a suffix.
bool SafeName(std::string_view name);

}  // namespace platform
