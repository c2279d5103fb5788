#pragma once
// A strict server: of each kind of reply every second one lacks what may be absent, so that no game comes to need it.

#include "devserver/server.h"

namespace game::devserver {

inline bool strict = false;  // until the setting "strict" says otherwise

bool IsStrict(Server& server);
Json Lean(Server& server, const std::string& kind, const Json& reply);  // the kind: a path, the type of a message

}  // namespace game::devserver
