// The kinds and words of layout files that make and dress the basic widgets.

#include "platform/draw/path.h"
#include "platform/tree/layout.h"
#include "platform/ui/widgets.h"

namespace platform {
namespace {

std::string Shown(const std::string& text) { return text.starts_with('@') ? TextOfKey(text.substr(1)) : text; }

ImagePart& ImageOf(Object object) { return *object.GetOrAdd<ImagePart>(); }

// A rounded box keeps its shape while the words of its line arrive one by one.
void SetShape(Object object, auto change) {
  ImagePart& image = ImageOf(object);
  Shape shape = image.sprite ? image.sprite->shape.value_or(Shape()) : Shape();
  change(shape);
  image.sprite = ShapeSprite(shape);
}

Object MakeCaption(Object button) {
  const Object caption = Object::Make("caption", button);
  caption.Fill();
  caption.SetEdges(16, 8, 16, 8);
  auto* text = caption.Add<TextPart>();
  text->style.weight = FontWeight::Bold;
  return caption;
}

TextPart* TextOf(Object object) {
  for (TextPart* text : object.AllBelow<TextPart>()) return text;
  return object.Get<ButtonPart>() ? MakeCaption(object).Get<TextPart>() : object.GetOrAdd<TextPart>();
}

LayoutGroup& GroupOf(Object object) { return *object.GetOrAdd<LayoutGroup>(); }

template <class E>
E OneOf(const LayoutValue& value, std::initializer_list<std::pair<const char*, E>> names) {
  for (const auto& [name, item] : names)
    if (value.text == name) return item;
  throw std::invalid_argument("'" + value.text + "' is none of the choices");
}

const LayoutKind kKinds[] = {
    {"object", [](Object) {}},
    {"box", [](Object o) { ImageOf(o); }},
    {"image", [](Object o) { ImageOf(o).catches = false; }},
    {"path", [](Object o) { o.Add<PathPart>(); }},
    {"text", [](Object o) { o.Add<TextPart>(); }},
    {"button",
     [](Object o) {
       SetShape(o, [](Shape& s) { s.corner = LayoutValue{"corner"}.Number(); });
       o.SetGraphicColor(StyleColor("raised"));
       o.Add<ButtonPart>();
     }},
    {"row", [](Object o) { GroupOf(o).kind = LayoutGroup::Kind::Row; }},
    {"column", [](Object o) { GroupOf(o).kind = LayoutGroup::Kind::Column; }},
    {"grid", [](Object o) { GroupOf(o).kind = LayoutGroup::Kind::Grid; }},
};

const LayoutWord kWords[] = {
    // any object
    {"hidden", [](Object o, const LayoutValue& v) { o.SetActive(!v.Flag()); }},
    {"pivot", [](Object o, const LayoutValue& v) { o.SetPivot(v.Pair()); }},
    {"angle", [](Object o, const LayoutValue& v) { o.SetAngle(v.Number()); }},
    {"scale", [](Object o, const LayoutValue& v) { o.SetScale(v.Pair()); }},
    {"alpha", [](Object o, const LayoutValue& v) { o.SetAlpha(v.Number()); }},
    {"clip", [](Object o, const LayoutValue& v) { o.SetClips(v.Flag()); }},
    {"order", [](Object o, const LayoutValue& v) { o.MakeCanvas(static_cast<int>(v.Number())); }},
    {"touch", [](Object o, const LayoutValue& v) { o.SetTakesTouches(v.Flag()); }},
    {"catch",
     [](Object o, const LayoutValue& v) {
       if (auto* g = o.node()->graphic) g->catches = v.Flag();
     }},
    {"tag", [](Object o, const LayoutValue& v) { o.SetTag(v.text); }},
    {"layer", [](Object o, const LayoutValue& v) { o.SetSorting(static_cast<int>(v.Number())); }},
    {"back", [](Object o, const LayoutValue& v) { Button(o).SetBack(v.Flag()); }},
    // pictures
    {"color", [](Object o,
                 const LayoutValue& v) { (o.node()->graphic ? o.node()->graphic : &ImageOf(o))->color = v.ToColor(); }},
    {"lower",
     [](Object o, const LayoutValue& v) {
       if (auto* path = o.Get<PathPart>()) path->lower = v.ToColor();
       else ImageOf(o).lower = v.ToColor();
     }},
    {"corner", [](Object o, const LayoutValue& v) { SetShape(o, [&](Shape& s) { s.corner = v.Number(); }); }},
    {"line",
     [](Object o, const LayoutValue& v) {
       if (auto* path = o.Get<PathPart>()) path->SetLine(v.Number());
       else SetShape(o, [&](Shape& s) { s.line = v.Number(); });
     }},
    {"d",
     [](Object o, const LayoutValue& v) {
       if (auto* path = o.Get<PathPart>()) path->SetPath(v.text);
     }},
    {"edge",
     [](Object o, const LayoutValue& v) {
       if (auto* path = o.Get<PathPart>()) path->edge = v.ToColor();
     }},
    {"shape",
     [](Object o, const LayoutValue& v) {
       using enum Shape::Kind;
       const auto kind = OneOf<Shape::Kind>(v, {{"box", Box},
                                                {"circle", Circle},
                                                {"ring", Ring},
                                                {"triangle", Triangle},
                                                {"arrow", Arrow},
                                                {"star", Star},
                                                {"heart", Heart},
                                                {"diamond", Diamond},
                                                {"cross", Cross},
                                                {"glow", Glow},
                                                {"shadow", Shadow}});
       SetShape(o, [&](Shape& s) { s.kind = kind; });
     }},
    {"round", [](Object o, const LayoutValue& v) { ImageOf(o).round = v.Number(); }},
    {"aspect", [](Object o, const LayoutValue& v) { ImageOf(o).keep_aspect = v.Flag(); }},
    {"filled",
     [](Object o, const LayoutValue& v) {
       using enum ImagePart::From;
       ImageOf(o).mode = ImagePart::Mode::Filled;
       ImageOf(o).from =
           OneOf<ImagePart::From>(v, {{"left", Left}, {"right", Right}, {"bottom", Bottom}, {"top", Top}});
     }},
    // texts
    {"text", [](Object o, const LayoutValue& v) { TextOf(o)->text = Shown(v.text); }},
    {"font", [](Object o, const LayoutValue& v) { TextOf(o)->style.size = v.Number(); }},
    {"ink", [](Object o, const LayoutValue& v) { TextOf(o)->color = v.ToColor(); }},
    {"align",
     [](Object o, const LayoutValue& v) {
       TextOf(o)->style.align =
           OneOf<Align>(v, {{"left", Align::Left}, {"center", Align::Center}, {"right", Align::Right}});
     }},
    {"middle", [](Object o, const LayoutValue& v) { TextOf(o)->middle = v.Number(); }},
    {"weight",
     [](Object o, const LayoutValue& v) {
       using enum FontWeight;
       TextOf(o)->style.weight =
           OneOf<FontWeight>(v, {{"regular", Regular}, {"medium", Medium}, {"bold", Bold}, {"black", Black}});
     }},
    {"wrap", [](Object o, const LayoutValue& v) { TextOf(o)->wrap = v.Flag(); }},
    {"outline",
     [](Object o, const LayoutValue& v) {
       TextOf(o)->style.outline = v.ToColor();
       TextOf(o)->style.outline_width = 4;
     }},
    {"shadow",
     [](Object o, const LayoutValue& v) {
       TextOf(o)->style.shadow = v.ToColor();
       TextOf(o)->style.shadow_offset = {0, -4};
     }},
    // layout groups
    {"spacing", [](Object o, const LayoutValue& v) { GroupOf(o).spacing = GroupOf(o).line_spacing = v.Number(); }},
    {"padding",
     [](Object o, const LayoutValue& v) {
       const Vec2 pad = v.Pair();  // sides x top and bottom
       GroupOf(o).left = GroupOf(o).right = pad.x;
       GroupOf(o).top = GroupOf(o).bottom = pad.y;
     }},
    {"columns", [](Object o, const LayoutValue& v) { GroupOf(o).columns = static_cast<int>(v.Number()); }},
    {"across", [](Object o, const LayoutValue& v) { GroupOf(o).align = v.Number(); }},
    {"distribute", [](Object o, const LayoutValue& v) { GroupOf(o).distribute = v.Number(); }},
    {"stretch", [](Object o, const LayoutValue& v) { GroupOf(o).stretch = v.Flag(); }},
    {"reversed", [](Object o, const LayoutValue& v) { GroupOf(o).reversed = v.Flag(); }},
    // a text takes its height from its lines, a group from its children
    {"fit",
     [](Object o, const LayoutValue& v) {
       if (o.node()->layout_group) GroupOf(o).fit = v.Flag();
       else TextOf(o)->fit = v.Flag();
     }},
};

}  // namespace
}  // namespace platform
