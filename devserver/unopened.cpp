// Features that have nothing to offer yet. Whoever opens one moves its route to a file of its own.

#include "devserver/server.h"

namespace game::devserver {
namespace {

Reply Nothing(const Request&) { return Ok(); }

const Route season("GET", "/korvandel/battle/season", Nothing);

}  // namespace
}  // namespace game::devserver
