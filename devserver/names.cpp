#include "devserver/names.h"

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "platform/draw/unicode.h"

namespace game::devserver {
namespace {

constexpr int kPrice = 100;
constexpr int64_t kPause = 60'000;              // ms between two changes
constexpr size_t kShortest = 2, kLongest = 16;  // letters of any script
constexpr const char* kPlainBox = "__DEFAULT_BOX__";

enum Result { Success, Format, Rule, UpdateLimit, Interval, Length, NotChanged };

struct Name {
  static constexpr const char* kKept = "name";
  std::string name, box;
  int changes = 0;
  int64_t changed = 0;
  void Json(JsonFields& f) { f("name", name)("box", box)("changes", changes)("changed", changed); }
};

BoxModel Box(const Request& request, const std::string& id) {
  BoxModel box{.boxId = id, .boxTitle = TitleOf(id), .nameColor = "#F4F1FA", .unlockText = "From the shop"};
  box.boxImage = Painted(request, id);
  box.drawInfo = std::make_shared<BoxModel::DrawInfo>(1, std::vector<float>{100, 100, 100, 100});
  box.unlockStatus = Owns(request, "box/" + id);
  if (box.unlockStatus) box.unlockTs = request.Mine<Belongings>().since["box/" + id];
  return box;
}

const Route boxes("GET", "/korvandel/user/box/list", [](const Request& request) {
  Json items = Json::Array{};
  for (const std::string& id : BundleNames("borders"))
    if (Owns(request, "box/" + id)) items.Add(platform::WriteJson(Box(request, id)));
  return Ok(Json::Object{{"items", items}});
});

Reply Tell(Result result, int cost = 0) {
  return Ok(Json::Object{{"result", static_cast<int>(result)}, {"cost", cost}});
}

Result Judge(const Name& mine, const std::string& wanted, int64_t now) {
  const NameFlaw flaw = FlawOf(wanted, kLongest);
  if (flaw != NameFlaw::None) return flaw == NameFlaw::Length ? Length : Format;
  if (wanted == mine.name) return NotChanged;
  return std::abs(now - mine.changed) < kPause ? Interval : Success;  // the clock may have been put back
}

const auto kRename = Once([](const Request& request) {
  Name& mine = request.Mine<Name>();
  const std::string wanted = request.body["name"].String();
  const Result result = Judge(mine, wanted, request.Now());
  if (result != Success) return Tell(result);
  const int price = PriceOfAName(request);
  if (!Pay(request, PType::Diamond, price)) return TooPoor();
  mine = {.name = wanted, .box = mine.box, .changes = mine.changes + 1, .changed = request.Now()};
  return Tell(Success, price);
});

// {"type": "name", "name": ...} or {"type": "name_box", "box_id": ...}
const Route change("POST", "/korvandel/user/profile", [](const Request& request) {
  const std::string type = request.body["type"].String(), id = request.body["box_id"].String();
  if (type == "name") return kRename(request);
  if (type != "name_box" || (id != kPlainBox && !Owns(request, "box/" + id)))
    return Refuse(6, "There is no such name box.");
  request.Mine<Name>().box = id == kPlainBox ? "" : id;
  return Tell(Success);
});

}  // namespace

NameFlaw FlawOf(const std::string& name, size_t longest) {
  std::u32string letters;
  for (std::string_view rest = name; !rest.empty();) letters += platform::NextCode(rest);
  if (letters.size() < kShortest || letters.size() > longest) return NameFlaw::Length;
  const bool odd = std::ranges::any_of(letters, [](char32_t letter) {
    const bool picture = (letter >= 0x2600 && letter < 0x27C0) || (letter >= 0xFE00 && letter < 0xFE10) ||
                         (letter >= 0x1F000 && letter < 0x20000);  // no font of the game has these
    return picture || letter < ' ' || letter == '<' || letter == '>';
  });
  return odd || letters.front() == ' ' || letters.back() == ' ' ? NameFlaw::Format : NameFlaw::None;
}

std::string NameOf(const Request& who) {
  const std::string& name = who.Mine<Name>().name;
  return name.empty() ? "Player " + PlayerId(who.account).substr(5) : name;
}

Json NameBoxOf(const Request& who) {
  const std::string& box = who.Mine<Name>().box;
  return box.empty() ? Json() : platform::WriteJson(Box(who, box));
}

RewardModel BoxReward(const Request& request, const std::string& id) {
  return {.Type = RewardType::Border, .Quantity = 1, .Box = Box(request, id)};
}

int PriceOfAName(const Request& request) { return request.Mine<Name>().changes > 0 ? kPrice : 0; }

}  // namespace game::devserver
