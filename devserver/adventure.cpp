#include "devserver/adventure.h"

#include "devserver/plays.h"

namespace game::devserver {
namespace {

// Only a report from the place where the player stands moves on.
const PlayListener move([](const Request& request, const CountedPlay& play, Json&) {
  const Json& told = play.report["adventure"];
  AdventurePlace& place = request.Mine<AdventurePlace>();
  if (play.report["blood"].Int() <= 0 || told["chapter_id"].Int() != place.chapter ||
      told["section_id"].Int() != place.section)
    return;
  if (told["clear"].Bool()) ++place.chapter, place.section = 1;
  else ++place.section;
});

const Route chapters("GET", "/korvandel/adventure/info", [](const Request&) {
  return Ok(Json::Object{{"chapters", Json::Object{}}});
});

}  // namespace
}  // namespace game::devserver
