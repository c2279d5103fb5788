// What private rooms are decorated with. Some of it is for everybody, the rest is sold. A new room looks as its host's
// last one did.

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/rooms.h"
#include "devserver/shop.h"

namespace game::devserver {
namespace {

struct Piece {
  const char *id, *title;
  DecorDepth depth;
  bool free = false;
};
constexpr Piece kPieces[] = {{"harbour_night", "Harbour by night", DecorDepth::Background, true},
                             {"lantern_rows", "Paper lanterns", DecorDepth::Background},
                             {"flower_beds", "Flower beds", DecorDepth::Foreground, true},
                             {"loud_boxes", "Loudspeakers", DecorDepth::Foreground},
                             {"fireflies", "Fireflies", DecorDepth::ForegroundEffect}};

struct RoomLook {
  static constexpr const char* kKept = "room_look";
  std::vector<std::string> dids{"harbour_night"};
  void Json(JsonFields& f) { f("dids", dids); }
};

Goods<DecorModel> Offer(const Request& request, const Piece& piece) {
  auto offer = OnSale(request, std::string("room ") + piece.id, std::optional(RoomDecor(request, piece.id)));
  offer.owned = offer.owned || piece.free;
  return offer;
}

const Route offers("GET", "/korvandel/battle/room/config", [](const Request& request) {
  Json all = Json::Array{};
  for (const Piece& piece : kPieces) {
    Json offer = platform::WriteJson(Offer(request, piece));
    all.Add(std::move(offer.Set("ptype", static_cast<int>(PType::Diamond))));
  }
  return Ok(Json::Object{{"decors", all}});
});

const Route choice("POST", "/korvandel/battle/room/config", [](const Request& request) {
  Room* room = request.Common<Rooms>().Of(request.account);
  const Seat* host = room ? room->Of(request.account) : nullptr;
  if (!host || !host->host || request.body["room_id"] != Json(room->id)) return Refuse(6, "This is not your room.");
  std::vector<std::string>& look = request.Mine<RoomLook>().dids;
  look.clear();
  for (const Json& did : request.body["dids"].Items()) {
    const auto piece = std::ranges::find(kPieces, did.String(), &Piece::id);
    if (piece == std::end(kPieces) || !Offer(request, *piece).owned) return Refuse(6, "This is not yours.");
    look.push_back(did.String());
  }
  room->decors = RoomDecorsOf(request);
  room->Tell(RoomDecorSaved, *host);
  return Ok(Json::Object{{"result", 0}});
});

}  // namespace

DecorModel RoomDecor(const Request& request, const std::string& did) {
  const auto piece = std::ranges::find(kPieces, did, &Piece::id);
  return {.Did = did,
          .Title = piece == std::end(kPieces) ? TitleOf(did) : piece->title,
          .BelongingType = DecorBelongingType::PrivateRoom,
          .Icon = Painted(request, did),
          .Depth = piece == std::end(kPieces) ? DecorDepth::Background : piece->depth,
          .AnimationAsset = BundleOf(request, "rooms/" + did)};
}

Json RoomDecorsOf(const Request& host) {
  Json all = Json::Array{};
  for (const std::string& did : host.Mine<RoomLook>().dids) all.Add(platform::WriteJson(RoomDecor(host, did)));
  return all;
}

}  // namespace game::devserver
