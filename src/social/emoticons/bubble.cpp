#include "social/emoticons/bubble.h"

#include <algorithm>
#include <deque>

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
// ones come. Before these are known, nothing is.
bool MayLoad(const RemoteLocationModel& file) {
  const auto is_hex = [](unsigned char digit) { return std::isxdigit(digit) != 0; };
  const bool from_network = file.URLStr.starts_with("https://") || file.URLStr.starts_with("http://");
  const auto& own = Emoticons::Instance().All;
  const bool known = std::ranges::any_of(
      own, [&](const EmoticonInfoModel& one) { return Site(one.Asset.android.URLStr) == Site(file.URLStr); });
  return from_network && known && file.MD5.size() == 32 && std::ranges::all_of(file.MD5, is_hex);
}

// It comes from another player's game: it may draw a little, and nothing else.
bool OnlyDraws(const Bundle& bundle) {
  static constexpr const char* kRefused[] = {" order=", " layer=", " catch",  " +",
                                             " use ",   " button", " scroll", " list"};
  constexpr size_t kLongest = 64 << 10;  // more would stop the game while it is read
  for (const char* part : {"emoji_prefab.txt", "emoji_prefab.moves.txt", "moves.txt"})
    if (bundle.Take(part).value_or("").size() > kLongest) return false;
  std::string layout = "\n" + bundle.Take("emoji_prefab.txt").value_or("");
  std::ranges::replace(layout, '\n', ' ');
  return std::ranges::none_of(kRefused, [&](const char* word) { return layout.find(word) != std::string::npos; });
}

// None when it can't be had.
Task<std::optional<LoadedEmoticon>> Loaded(EmoticonInfoModel emoticon) {
  static std::deque<LoadedEmoticon> loaded;  // the oldest first
  const RemoteLocationModel file = emoticon.Asset.android;
  if (emoticon.EID.empty() || !MayLoad(file)) co_return std::nullopt;
  if (const auto known = std::ranges::find(loaded, file.MD5, &LoadedEmoticon::digest); known != loaded.end())
    co_return *known;
  try {
    const Bundle bundle = co_await AssetUtils::LoadBundleAsync(file, AssetPathCenter::EmojiDirectory);
    if (!OnlyDraws(bundle)) co_return std::nullopt;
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
  const auto loaded = co_await Loaded(std::move(emoticon));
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
