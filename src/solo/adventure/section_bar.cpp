#include "solo/adventure/section_bar.h"

#include "foundation/head_icon_manager.h"
#include "shell/user_profile_manager.h"
#include "songs/pictures.h"

namespace game {
using namespace platform;

namespace {

// Half of the players see the rivals' heads in place of the lamps.
void ShowHead(Image head, const AdventureSection& section) {
  head.SetActive(false);
  if (!UserProfileManager::Instance().MatchUserTs()) return;
  if (const TexturePtr known = HeadIconManager::Instance().OfStage(section.Stage, "_iconO")) {
    head.SetTexture(known);
    head.SetActive(true);
  } else {
    Pictures::Load(head, section.Cover, {}, head.Size());
  }
}

}  // namespace

void SectionBar::Show(const AdventureChapter& chapter, int passed, bool here) {
  const int count = int(chapter.Sections.size());
  const auto place = [&](int section) { return count > 1 ? float(section) / float(count - 1) : 0; };
  marks.DestroyChildren();
  for (int i = 0; i < count; ++i) {
    const Object mark = MakeLayout("SectionMark", marks);
    mark.SetAnchors({place(i), 0.5f}, {place(i), 0.5f});
    mark.SetPosition({0, 0});
    mark.Find("lit").SetActive(i < passed);
    mark.Find("next").SetActive(here && i == passed);
    ShowHead(Image(mark.Find("head")), chapter.Sections[size_t(i)]);
  }
  KillTweens(bar);
  bar.SetAmount(place(std::min(passed, count - 1)));
  gift.SetActive(passed < count);
}

Tween SectionBar::RunToEnd(double seconds) {
  return StartTween(this, seconds, Ease::Linear, [this](float way) {
    bar.SetAmount(way);
    const int last = marks.ChildCount() - 1;
    for (int i = 0; i <= last; ++i) marks.Child(i).Find("lit").SetActive(way * float(last) >= float(i));
    gift.SetActive(way < 1);
  });
}

}  // namespace game
