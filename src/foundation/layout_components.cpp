#include "foundation/layout_components.h"

#include "foundation/languages.h"
#include "foundation/screen_helpers.h"
#include "foundation/sounds.h"
#include "platform/tree/animator.h"

namespace game {
namespace {

const LayoutComponent<SafeAreaController> kSafeArea("SafeArea");
const LayoutComponent<MarqueeForText> kMarquee("Marquee");
const LayoutComponent<ScaledToParent> kScaledToParent("ScaledToParent");
const LayoutComponent<LocalizedImage> kLocalizedImage("LocalizedImage");
const LayoutComponent<EmoticonAnimHandler> kEmoticonSound("EmoticonAnimHandler");

}  // namespace

Task<> SafeAreaController::Start() {
  const float top = ScreenUtils::GetCanvasOutsideTop(), bottom = ScreenUtils::GetCanvasOutsideBottom();
  Node& node = *object.node();
  node.size_offset.y -= top + bottom;
  node.position.y += bottom * (1 - node.pivot.y) - top * node.pivot.y;
  return {};
}

void ScaledToParent::Late() {
  const Vec2 room = object.Parent().Size();
  if (std::exchange(room_, room) == room || room.x <= 0 || room.y <= 0) return;
  const float scale = std::min(room.x / drawn_for_.x, room.y / drawn_for_.y);
  object.SetScale(scale);
  object.SetSize(room * (1 / scale));
}

void LocalizedImage::Created() {
  const std::string_view language = ToDescription(LocalizationManager::Instance().CurrentLang);
  const Object own = object.Find(language), shown = own ? own : object.Find(ToDescription(Lang::EN));
  for (const Object& picture : object.Children()) picture.SetActive(picture == shown);
}

void EmoticonAnimHandler::Created() {
  Animator(object).OnEvent("OnPlaySound", [this] { OnPlaySound(); });
}
void EmoticonAnimHandler::OnPlaySound() const { SEPlayer::Instance().PlaySpecifiedClip(Sound); }

Task<> MarqueeForText::Start() {
  started_ = true;
  place_ = object.Position();
  StartMarquee();
  return {};
}

void MarqueeForText::StartMarquee() {
  auto* shown = object.Get<TextPart>();
  if (!started_ || !shown) return;
  running_.Kill();
  object.SetPosition(place_);
  if (shown->text != doubled_) text_ = shown->text;
  shown->wrap = shown->shrink = false;
  shown->text = text_;
  doubled_.clear();
  if (shown->OwnSize().x <= object.Size().x) return;
  const std::string gap(8, ' ');
  shown->text = text_ + gap + text_;
  const float way = shown->OwnSize().x;
  shown->text = text_;
  const float period = way - shown->OwnSize().x;  // the text with its gap
  shown->text = doubled_ = text_ + gap + text_;
  running_ =
      Sequence().Hold(delay).Next(MoveXTo(object, place_.x - period, period / speed, Ease::Linear)).Repeat().Link(this);
}

}  // namespace game
