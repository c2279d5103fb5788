#include "devserver/content.h"

#include <sys/stat.h>

#include <mutex>
#include <sstream>

#include "platform/data/bundle.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "songs/cipher.h"

namespace game::devserver {
namespace {

const std::string kRoot = "/content/";

// A start names all songs, films and bundles by their digests, and asks for few. So the digests are kept until one of the
// files changes of which content is made.
class KnownDigests {
 public:
  KnownDigests() {
    if (!platform::FileExists(path_)) return;
    std::istringstream lines(platform::ReadFile(path_));
    for (std::string sources, name, digest; lines >> sources >> name >> digest;)
      if (sources == sources_) digests_[name] = digest;
    if (digests_.empty()) platform::DeleteFile(path_);
  }
  std::string Find(const std::string& name) const {
    const auto known = digests_.find(name);
    return known == digests_.end() ? "" : known->second;
  }
  void Add(const std::string& name, const std::string& digest) const {
    platform::Guarded([&] { platform::AppendFile(path_, sources_ + " " + name + " " + digest + "\n"); });
  }

 private:
  static std::string Sources() {
    std::string facts;
    const auto add = [&](const std::string& file) {
      struct stat now{};
      ::stat(file.c_str(), &now);
      facts += file + std::to_string(now.st_size) + "/" + std::to_string(now.st_mtim.tv_sec) + "." +
               std::to_string(now.st_mtim.tv_nsec);
    };
    add("/proc/self/exe");
    for (const std::string& folder : {platform::PackageDirectory() + "/assets/bundles", platform::ContentDirectory()})
      for (const std::string& file : platform::ListFiles(folder, true)) add(file);
    return platform::Md5(facts);
  }

  const std::string path_ = platform::TemporaryDirectory() + "/content_digests", sources_ = Sources();
  std::map<std::string, std::string> digests_;
};

struct Content {
  Maker make;  // until somebody asks for the bytes
  std::string bytes, digest;
};

// Shared by all servers of the process: tests start many, and a song takes a while to encipher.
class Shelf {
 public:
  std::string Add(const std::string& name, const Maker& make) {
    const std::lock_guard lock(mutex_);
    if (const auto file = files_.find(name); file != files_.end()) return file->second.digest;
    Content content{.make = make, .digest = known_.Find(name)};
    if (content.digest.empty()) {
      Make(content);
      content.digest = platform::Md5(content.bytes);
      known_.Add(name, content.digest);
    }
    return files_.emplace(name, std::move(content)).first->second.digest;
  }
  const Content* Find(const std::string& name) {
    const std::lock_guard lock(mutex_);
    const auto file = files_.find(name);
    if (file == files_.end()) return nullptr;
    Make(file->second);
    return &file->second;
  }

 private:
  static void Make(Content& content) {
    if (content.make) content.bytes = content.make();
    content.make = nullptr;
  }

  std::mutex mutex_;
  const KnownDigests known_;
  std::map<std::string, Content> files_;  // never changed, once made
};

Shelf& Files() {
  static Shelf shelf;
  return shelf;
}

std::string FilmPath(const std::string& name) { return platform::ContentDirectory() + "/videos/" + name + ".mp4"; }

const Route content("GET", "/content/*", [](const Request& request) {
  const Content* file = Files().Find(request.path.substr(kRoot.size()));
  if (!file) return NotFound();
  return Reply{
      .body = file->bytes,
      .headers = {
          {"Content-Type", "application/octet-stream"}, {"ETag", file->digest}, {"Cache-Control", "max-age=600"}}};
});

}  // namespace

RemoteLocationModel Published(const Request& request, const std::string& name, const Maker& make) {
  return {.URLStr = request.server->Origin() + kRoot + name, .MD5 = Files().Add(name, make)};
}

RemoteLocationModel Enciphered(const Request& request, const std::string& name, const Maker& make) {
  return Published(request, name, [=] { return Encipher(GetFileName(name), make()); });
}

CoverModel Picture(const Request& request, const std::string& name, const Maker& make) {
  const RemoteLocationModel file = Published(request, name, make);
  return {.Uri = name, .Urls = {file.URLStr + "?" + file.MD5}};  // a repainted one shows at once
}

CoverModel Painted(const Request& request, const std::string& name) {
  const std::string file = platform::ContentDirectory() + "/characters/" + name + ".png";
  if (!platform::FileExists(file)) return {};
  return Picture(request, "characters/" + name + ".png", [=] { return platform::ReadFile(file); });
}

RemoteLocationModel Film(const Request& request, const std::string& name) {
  const std::string file = FilmPath(name);
  if (!platform::FileExists(file)) return {};
  return Enciphered(request, "videos/" + name, [=] { return platform::ReadFile(file); });
}

std::vector<std::string> BundleNames(const std::string& kind) {
  const std::string folder = platform::PackageDirectory() + "/assets/bundles/" + kind;
  std::vector<std::string> names = platform::ListDirectories(folder);
  if (names.empty()) names = platform::ListFiles(folder);  // borders are single files
  for (std::string& name : names) {
    name.erase(0, name.rfind('/') + 1);
    name = name.substr(0, name.find('.'));
  }
  return names;
}

std::string TitleOf(std::string name) {
  if (name == "wind_up_frog") return "Wind-up Frog";
  if (name == "rain_for_one") return "Rain for One";
  for (size_t i = 0; i < name.size(); ++i) {
    if (name[i] == '_') name[i] = ' ';
    else if (i == 0 || name[i - 1] == ' ') name[i] = static_cast<char>(std::toupper(name[i]));
  }
  return name;
}

RemoteLocationModel BundleOf(const Request& request, const std::string& folder, const std::string& background) {
  const std::string film = FilmPath(background);
  const bool has_film = platform::FileExists(film);
  return Published(request, "bundles/" + folder + (has_film ? "/" + background : ""), [=] {
    const std::string directory = platform::PackageDirectory() + "/assets/bundles/" + folder;
    struct Heard {
      const char *shown, *file, *ending, *sound;
    };
    constexpr Heard kHeard[] = {{"bf_death", "/sounds/Call_", ".wav", "bf_death_sound"},
                                {"emoji_prefab", "/sounds/Mood_", ".wav", "emoji_sound"},
                                {"HolidayDialog", "/music/", ".mp3", "HolidayDialog.mp3"}};
    std::map<std::string, std::string> more;
    for (const auto& [shown, file, ending, sound] : kHeard) {
      const std::string path = platform::ContentDirectory() + file + GetFileName(folder) + ending;
      if (platform::FileExists(directory + "/" + shown + ".txt") && platform::FileExists(path))
        more[sound] = platform::ReadFile(path);
    }
    if (has_film) more[background + "_video"] = platform::ReadFile(film);
    return platform::PackDirectory(directory, std::move(more));
  });
}

}  // namespace game::devserver
