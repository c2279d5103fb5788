#include "social/emoticons/bubble.h"

#include <algorithm>
#include <deque>
#include <set>
#include <sstream>

#include "content/downloads.h"
#include "foundation/hooks.h"
#include "foundation/sounds.h"
#include "platform/tree/template.h"
#include "social/emoticons/emoticons.h"
#include "stage/role_decor_container.h"

namespace game {
namespace {

constexpr double kStays = 2;  // s
constexpr size_t kMostLoaded = 20;
constexpr float kOnStage = 0.0042f;  // units of the stage for one of the canvas
constexpr float kAboveHead = 0.65f;  // units of the stage

struct LoadedEmoticon {
  std::string digest;  // an id could be that of another one
  TemplatePtr figure;
  AudioClip sound;
};

std::string Site(const std::string& url) { return url.substr(0, url.find('/', url.find("://") + 3)); }

// Other players' games say where an emoticon is to be had: only what has a digest, and only from where the player's own
// ones come.
bool MayLoad(const RemoteLocationModel& file) {
  const auto is_hex = [](unsigned char digit) { return std::isxdigit(digit) != 0; };
  const bool from_network = file.URLStr.starts_with("https://") || file.URLStr.starts_with("http://");
  const bool known = std::ranges::any_of(Emoticons::Instance().All, [&](const EmoticonInfoModel& one) {
    return Site(one.Asset.android.URLStr) == Site(file.URLStr);
  });
  return from_network && known && file.MD5.size() == 32 && std::ranges::all_of(file.MD5, is_hex);
}

// A line of a layout, such as:  path hat x=4 d="M0 0 H9" line=7
bool OnlyDraws(std::string line) {
  static const std::set<std::string> kKinds{"object", "path", "image", "at", "use"},
      kWords{"x",     "y",      "width", "height", "size", "scale", "angle", "alpha",
             "color", "hidden", "shape", "d",      "line", "edge",  "lower"};
  bool quoted = false;
  std::erase_if(line, [&](char letter) {
    if (letter == '"') quoted = !quoted;
    return quoted && letter != '"';
  });
  std::istringstream words(line);
  std::string kind, word;
  if (!(words >> kind) || kind.starts_with("//")) return true;
  if (!kKinds.contains(kind)) return false;
  for (bool first = true; words >> word; first = false) {
    const bool names = first && word.find_first_of("=\"+") == word.npos;
    if (names ? kind == "use" && word != "PaperFriend" : !kWords.contains(word.substr(0, word.find('=')))) return false;
  }
  return true;
}

// It comes from another player's game: it may draw a little, and nothing else.
bool OnlyDraws(const Bundle& bundle) {
  constexpr size_t kLongest = 4 << 10;  // more would stop the game while it is made
  for (const char* part : {"emoji_prefab.txt", "emoji_prefab.moves.txt", "moves.txt"})
    if (bundle.Take(part).value_or("").size() > kLongest) return false;
  std::istringstream layout(bundle.Take("emoji_prefab.txt").value_or(""));
  for (std::string line; std::getline(layout, line);)
    if (!OnlyDraws(line)) return false;
  return true;
}

// None when it can't be had.
Task<std::optional<LoadedEmoticon>> Loaded(EmoticonInfoModel emoticon, bool offered) {
  static std::deque<LoadedEmoticon> loaded;  // the oldest first
  const RemoteLocationModel file = emoticon.Asset.android;
  if (emoticon.EID.empty()) co_return std::nullopt;
  if (!offered && Emoticons::Instance().All.empty()) co_await Emoticons::Instance().Fetch();
  if (!offered && !MayLoad(file)) co_return std::nullopt;
  if (const auto known = std::ranges::find(loaded, file.MD5, &LoadedEmoticon::digest); known != loaded.end())
    co_return *known;
  try {
    const Bundle bundle = co_await AssetUtils::LoadBundleAsync(file, AssetPathCenter::EmojiDirectory);
    if (!OnlyDraws(bundle)) throw std::invalid_argument("an emoticon that does more than draw a little");
    LoadedEmoticon taken{file.MD5, Template::Take(bundle, "emoji_prefab"), {}};
    if (const auto sound = bundle.Take("emoji_sound")) taken.sound = AudioClip("emoji_sound", *sound);
    if (!taken.figure) co_return std::nullopt;
    loaded.push_back(taken);
    if (loaded.size() > kMostLoaded) loaded.pop_front();
    co_return taken;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
    co_return std::nullopt;
  }
}

const Install kAboveSingers([] {
  RoleDecorContainer::LoadEmoticon = [](Object place, const EmoticonInfoModel& emoticon, bool auto_hide) {
    auto* bubble = place.ChildCount() > 0 ? place.Child(0).Get<EmoticonBubble>() : Open<EmoticonBubble>(place);
    bubble->object.SetScale(kOnStage);
    bubble->object.SetPosition({0, kAboveHead});
    bubble->Show(emoticon, {.stays = !auto_hide});
  };
});

}  // namespace

void EmoticonBubble::Show(const EmoticonInfoModel& emoticon, BubbleWay way) {
  CancelInvoke("hide");
  loading_.Cancel();
  place.DestroyChildren();
  sound_ = {};
  object.SetActive(true);
  balloon.SetActive(!way.bare);
  KillTweens(bubble);
  bubble.SetScale(0.5f);
  ScaleTo(bubble, 1, 0.15, Ease::OutCubic);
  spinner->ShowWithPlay();
  if (!way.stays) Invoke("hide", kStays, [this] { Hide(); });
  loading_ = Load(emoticon, way);
}

Task<> EmoticonBubble::Load(EmoticonInfoModel emoticon, BubbleWay way) {
  const auto loaded = co_await Loaded(std::move(emoticon), way.offered);
  spinner->HideWithPause();
  if (!loaded || !object.Active()) co_return;
  loaded->figure->Make(place);
  sound_ = loaded->sound;
  if (!way.silent) PlaySound();
}

void EmoticonBubble::PlaySound() const {
  if (sound_) SEPlayer::Instance().PlaySpecifiedClip(sound_);
}

}  // namespace game
