// For authors: where decorations stand around a character. The admin API knows the anchors of both:
//
//   ANCHOR_API=https://... ANCHOR_SECRET=... ./play --scene AnchorTool
//
// A character has up to three anchors, in units of the stage from its feet; a decoration's are offsets from those.

#include <array>
#include <cmath>
#include <cstdlib>

#include "content/downloads.h"
#include "foundation/preferences.h"
#include "net/exception_helper.h"
#include "platform/data/digest.h"
#include "platform/data/files.h"
#include "platform/draw/path.h"
#include "platform/net/http.h"
#include "platform/tree/scene.h"
#include "platform/tree/template.h"
#include "platform/ui/controls.h"

namespace game {
namespace {

using namespace platform;

constexpr size_t kPlaces = 3;
constexpr const char* kNames[kPlaces] = {"CenterTop", "LeftBottom", "RightBottom"};
constexpr int kTimeout = 10;  // s
const PlayerPrefNormalString kLastSinger{"DecorAnchorHelper.CurrentBFRid", ""},
    kLastDecor{"DecorAnchorHelper.CurrentDecorDid", ""};
using Anchors = std::array<std::optional<Vec2>, kPlaces>;

struct Kind {
  const char *path, *id;          // of the admin API
  const char *part, *other_part;  // of the bundle
};
constexpr Kind kSinger{"/korvandel/role", "rid", "bf_play", "bf_play_ugoku"};
constexpr Kind kDecor{"/korvandel/role_decor", "did", "Decor", ""};
constexpr Kind kPartner{"/korvandel/role", "rid", "gf_play", ""};

std::string Setting(const char* name) {
  const char* value = std::getenv(name);
  return value ? value : "";
}

std::optional<Anchors> ReadAnchors(const Json& sent) {  // an object, or its text
  const Json from = sent.IsString() && !sent.String().empty() ? Json::Parse(sent.String()) : sent;
  if (!from.IsObject()) return std::nullopt;
  Anchors anchors;
  for (size_t i = 0; i < kPlaces; ++i)
    if (const Json& at = from[kNames[i]]; at.Items().size() >= 2)
      anchors[i] = Vec2{float(at[size_t(0)].Double()), float(at[size_t(1)].Double())};
  return anchors;
}

Json WriteAnchors(const Anchors& anchors) {
  const auto rounded = [](float value) { return std::nearbyint(double(value) * 1e6) / 1e6; };
  Json to = Json::Object{};
  for (size_t i = 0; i < kPlaces; ++i)
    if (anchors[i]) to.Set(kNames[i], Json::Array{rounded(anchors[i]->x), rounded(anchors[i]->y)});
  return to;
}

struct Loaded {
  TemplatePtr figure;
  std::optional<Anchors> anchors;  // none: never set
};

Task<Loaded> Load(Kind kind, std::string id) {
  const std::string query = std::string("/info?") + kind.id + "=" + EscapeQuery(id);
  const HttpResult reply = co_await Fetch({.url = Setting("ANCHOR_API") + kind.path + query, .timeout = kTimeout});
  const Json item = Json::Parse(reply.body)["item"];
  const auto file = FromJson<RemoteLocationModel>(item["android"]);
  const Bundle bundle = co_await AssetUtils::LoadBundleAsync(file, PersistentDirectory() + "/editor/decor");
  Loaded loaded{Template::Take(bundle, kind.part), ReadAnchors(item["anchors"])};
  if (!loaded.figure) loaded.figure = Template::Take(bundle, kind.other_part);
  if (!loaded.figure) throw BundleNotFoundException(kind.part);
  co_return loaded;
}

Task<> Send(Kind kind, std::string id, Anchors anchors) {
  const Json body = Json::Object{{kind.id, id}, {"anchors", WriteAnchors(anchors)}};
  co_await Fetch({.url = Setting("ANCHOR_API") + kind.path + "/anchor",
                  .method = "POST",
                  .headers = {{"Content-Type", "application/json"}, {"Secret", Setting("ANCHOR_SECRET")}},
                  .body = body.Text(),
                  .timeout = kTimeout});
}

class Grip : public Component, public Touchable {  // moves with the finger, and all below it
 public:
  Signal<> moved;

 private:
  bool Drag(const Finger& finger) override {
    object.SetPosition(object.Parent().ToScreen().Inverse() * finger.point);
    moved();
    return true;
  }
};

class AnchorTool : public View {
  void Created() override {
    for (size_t i = 0; i < kPlaces; ++i) {
      grips[i]->moved.Subscribe(this, [this] { Tell(); });
      Toggle(places.Child(int(i))).OnChange([=, this](bool on) {
        if (on) PlaceDecor(i);
      });
    }
    decorGrip->moved.Subscribe(this, [this] { Tell(); });
    loadSinger.SetTask([this] { return Try(LoadSinger()); });
    loadDecor.SetTask([this] { return Try(LoadDecor()); });
    sendSinger.SetTask([this] { return Try(SendSinger()); });
    sendDecor.SetTask([this] { return Try(SendDecor()); });
    for (Grip* grip : grips) grip->object.SetActive(false);
    behind.OnChange([this](bool on) { decorGrip->object.SetIndex(on ? 0 : 1); });  // the singer is the other one
    rid.SetValue(kLastSinger);
    did.SetValue(kLastDecor);
  }

  Task<> Try(Task<> work) {
    note = "...";
    try {
      co_await std::move(work);
      Tell();
    } catch (const std::exception& error) {
      note = error.what();
    }
  }

  Kind DecorKind() const { return partner.IsOn() ? kPartner : kDecor; }

  Task<> LoadSinger() {
    const std::string id = rid.Get();
    const Loaded loaded = co_await Load(kSinger, id);
    kLastSinger = singerId = id;
    singer.DestroyChildren();
    const Object made = loaded.figure->Make(singer);
    made.SetPosition({});
    for (const Object& part : made.Children()) part.SetPosition({});
    singerAnchors = loaded.anchors.value_or(Anchors());
    const Anchors outline = Outline(made);
    for (size_t i = 0; i < kPlaces; ++i) {
      grips[i]->object.SetActive(!loaded.anchors || singerAnchors[i]);
      grips[i]->object.SetPosition(singerAnchors[i].value_or(*outline[i]));
    }
  }

  Task<> LoadDecor() {
    const std::string id = did.Get();
    const Kind kind = DecorKind();
    const Loaded loaded = co_await Load(kind, id);
    kLastDecor = decorId = id;
    decorKind = kind;
    decor.DestroyChildren();
    loaded.figure->Make(decor).SetPosition({});
    decorAnchors = loaded.anchors.value_or(Anchors());
    for (size_t i = 0; i < kPlaces; ++i) mayStand[i] = !loaded.anchors || decorAnchors[i];
    decorGrip->object.SetPosition({});
  }

  Task<> SendSinger() {
    Anchors anchors;
    for (size_t i = 0; i < kPlaces; ++i)
      if (grips[i]->object.Active()) anchors[i] = grips[i]->object.Position();
    co_await Send(kSinger, singerId, anchors);
    singerAnchors = anchors;
  }

  Task<> SendDecor() {
    if (singerId.empty()) throw std::runtime_error("load a character first");
    const size_t at = place;
    const Vec2 anchor = decorGrip->object.Position() - singerAnchors[at].value_or(Vec2());
    Anchors anchors = decorAnchors;
    anchors[at] = anchor;
    for (size_t i = 0; i < kPlaces; ++i)
      if (!mayStand[i]) anchors[i].reset();
    co_await Send(decorKind, decorId, anchors);
    decorAnchors[at] = anchor;
  }

  void PlaceDecor(size_t new_place) {
    place = new_place;
    if (!singerId.empty())
      decorGrip->object.SetPosition(singerAnchors[place].value_or(Vec2()) + decorAnchors[place].value_or(Vec2()));
    Tell();
  }

  // Above the figure, and beside its feet.
  Anchors Outline(Object figure) const {
    const Transform to_stage = singer.ToWorld().Inverse();
    Vec2 low{1e9f, 1e9f}, high{-1e9f, -1e9f};
    for (const PathPart* path : figure.AllBelow<PathPart>()) {
      const Rect bounds = path->WorldBounds();
      const Vec2 a = to_stage * Vec2{bounds.x, bounds.y}, b = to_stage * Vec2{bounds.Right(), bounds.Top()};
      low = {std::min(low.x, a.x), std::min(low.y, a.y)};
      high = {std::max(high.x, b.x), std::max(high.y, b.y)};
    }
    if (low.x > high.x) return {Vec2(), Vec2(), Vec2()};
    return {Vec2{0, high.y}, low, Vec2{high.x, low.y}};
  }

  void Tell() {
    const auto& anchor = decorAnchors[place];
    note = std::string(kNames[place]) + " " +
           (anchor ? "x:" + std::to_string(anchor->x) + " y:" + std::to_string(anchor->y) : "未设置");
  }

  std::string singerId, decorId;
  Kind decorKind = kDecor;
  Anchors singerAnchors, decorAnchors;   // as the admin API has them
  std::array<bool, kPlaces> mayStand{};  // the decoration, there
  size_t place = 0;                      // where the decoration is being put

  TextInput rid = ui("rid"), did = ui("did");
  Button loadSinger = ui("loadSinger"), loadDecor = ui("loadDecor"), sendSinger = ui("sendSinger"),
         sendDecor = ui("sendDecor");
  Toggle partner = ui("partner"), behind = ui("behind");
  Object places = ui("places"), singer = ui("singer"), decor = ui("decor");
  Text note = ui("note");
  std::array<Grip*, kPlaces> grips{Object(ui("gripTop")).Add<Grip>(), Object(ui("gripLeft")).Add<Grip>(),
                                   Object(ui("gripRight")).Add<Grip>()};
  Grip* decorGrip = Object(ui("decorGrip")).Add<Grip>();
};
const SceneType<AnchorTool> kAnchorTool;

}  // namespace
}  // namespace game
