// Paints the characters, decorations, emoticons, entry effects and festivals of all bundles, without a ground:
//
//   NAME.png        all of it, or the template "cover" in its place
//   NAME_iconO.png  a character's head, for small places
//   NAME_iconG.png  the same, dim
//
// NAME is the template's in the bundle of the stage, and the folder's elsewhere. The borders of names, the badges of
// guilds, the pictures of the adventure and the notes of lane skins are painted whole, as NAME.png.

#include <algorithm>
#include <cstdio>

#include "platform/data/files.h"
#include "platform/draw/path.h"
#include "platform/tree/scene.h"
#include "platform/tree/template.h"

using namespace platform;

namespace {

constexpr float kCover = 512, kIcon = 160;  // pixels of a side
constexpr float kRoom = 1.06f;              // around what is drawn
constexpr double kArrived = 1.05;           // when an entry effect is at its best, in seconds

// Lights and shadows reach beyond a figure, and can be seen through; nothing else counts.
Rect Outline(Object figure) {
  Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
  for (const Graphic* part : figure.AllBelow<Graphic>()) {
    if (!part->object.ActiveInTree() || part->color.a < 1) continue;
    const Rect place = part->WorldBounds();
    low = {std::min(low.x, place.x), std::min(low.y, place.y)};
    high = {std::max(high.x, place.Right()), std::max(high.y, place.Top())};
  }
  return {low.x, low.y, high.x - low.x, high.y - low.y};
}

TexturePtr Paint(Vec2 pixels, Vec2 middle, float half_height) {
  SetScreenSize(pixels);
  const Object camera = Object::Make("camera");
  camera.SetPosition(middle);
  camera.Add<Camera>()->size = half_height;
  DrawList list;
  DrawScene(list);
  camera.Destroy();
  return PaintPicture(list, {0, 0, 0, 0});
}

TexturePtr Paint(Object figure, float side) {
  const Rect outline = Outline(figure);
  return Paint({side, side}, outline.Center(), std::max(outline.w, outline.h) / 2 * kRoom);
}

TexturePtr Dim(const Texture& picture) {
  auto pixels = picture.Pixels();
  for (size_t i = 0; i < pixels.size(); i += 4) {
    const int grey = (pixels[i] * 2 + pixels[i + 1] * 5 + pixels[i + 2]) / 8;
    for (size_t k = i; k < i + 3; ++k) pixels[k] = uint8_t((grey * 2 + pixels[k]) / 6);
  }
  return std::make_shared<Texture>(picture.Width(), picture.Height(), std::move(pixels));
}

void PaintPortrait(const Bundle& bundle, const std::string& name, const std::string& file) {
  Object figure = Template::Take(bundle, name)->Make();
  if (name == "entry_effect") StepFrame(0), StepFrame(kArrived);
  while (const Object glow = figure.FindBelow("glow")) glow.SetParent({}), glow.Destroy();
  SavePicture(*Paint(figure, kCover), file + ".png");
  if (const Object head = figure.FindBelow("head")) {  // else all of it stands for the head
    head.SetParent({});
    figure.Destroy();
    figure = head;
  }
  const TexturePtr icon = Paint(figure, kIcon);
  SavePicture(*icon, file + "_iconO.png");
  SavePicture(*Dim(*icon), file + "_iconG.png");
  ClearWorld();
}

void PaintStage(const std::string& folder, const std::string& out) {
  const auto bundle = Bundle::Read(PackDirectory(folder));
  for (const std::string& part : bundle->Names()) {
    const std::string name = part.substr(0, part.rfind('.'));
    if (!part.ends_with(".txt") || name.ends_with("moves") || name.starts_with("BG_")) continue;
    PaintPortrait(*bundle, name, out + "/" + name);
  }
}

// What else lies there, such as a shield, isn't what the bundle is known by.
void PaintFolder(const std::string& folder, const std::string& out) {
  const auto bundle = Bundle::Read(PackDirectory(folder));
  for (const char* name : {"cover", "bf_play", "gf_play", "bf_death", "Decor", "emoji_prefab", "entry_effect"})
    if (bundle->Take(name + std::string(".txt")))
      return PaintPortrait(*bundle, name, out + folder.substr(folder.rfind('/')));
  throw std::runtime_error("nothing to be seen in " + folder);
}

// One template of each folder stands for all of it.
void PaintOne(const std::string& kind, const std::string& name, const std::string& out, Vec2 pixels, Vec2 middle,
              float half_height) {
  for (const std::string& folder : ListDirectories(kind)) {
    Template::Take(*Bundle::Read(PackDirectory(folder)), name)->Make();
    SavePicture(*Paint(pixels, middle, half_height), out + folder.substr(folder.rfind('/')) + ".png");
    ClearWorld();
  }
}

// Pictures with a frame of their own.
void PaintFramed(const std::string& folder, const std::string& out, Vec2 pixels, float half_height) {
  const auto bundle = Bundle::Read(PackDirectory(folder));
  for (const std::string& part : bundle->Names()) {
    const std::string name = part.substr(0, part.rfind('.'));
    Template::Take(*bundle, name)->Make();
    SavePicture(*Paint(pixels, {}, half_height), out + "/" + name + ".png");
    ClearWorld();
  }
}

// Skins of the lanes, by the heads of their notes.
void PaintSkin(const std::string& folder, const std::string& out) {
  const Object skin = Template::Take(*Bundle::Read(PackDirectory(folder)), "keyboard_note")->Make();
  for (int lane = 0; lane < 4; ++lane) {
    const Object head = skin.Find("lane" + std::to_string(lane)).Find("head");
    head.SetParent({});
    head.SetPosition({180 * (static_cast<float>(lane) - 1.5f), 0});
  }
  skin.Destroy();
  SavePicture(*Paint({720, 200}, {}, 100), out + folder.substr(folder.rfind('/')) + ".png");
  ClearWorld();
}

}  // namespace

int main(int argc, char** argv) try {
  if (argc != 3) throw std::runtime_error("wanted: BUNDLES OUT");
  const std::string bundles = argv[1], out = argv[2];
  MakeDirectory(out);
  PaintStage(bundles + "/stage", out);
  for (const char* kind : {"/roles", "/decors", "/emoticons", "/effects", "/festivals"})
    for (const std::string& folder : ListDirectories(bundles + kind)) PaintFolder(folder, out);
  for (const std::string& folder : ListDirectories(bundles + "/skins")) PaintSkin(folder, out);
  PaintOne(bundles + "/rooms", "Decor", out, {408, 260}, {0, 380}, 344);  // as wide as a private room
  PaintOne(bundles + "/seasons", "trouble", out, {1008, 1080}, {0, 0.2f}, 3);
  PaintFramed(bundles + "/borders", out, {880, 208}, 52);
  PaintFramed(bundles + "/badges", out, {220, 220}, 110);
  PaintFramed(bundles + "/adventure", out, {1008, 1080}, 3);
} catch (const std::exception& error) {
  std::fprintf(stderr, "make_portraits: %s\n", error.what());
  return 1;
}
