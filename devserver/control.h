#pragma once

#include "devserver/server.h"

namespace game::devserver {

// What the world is like today, set by POST /control/set {"season": 2}, or a run's step "set season 2". Until then a
// feature goes by the date.
//
//   season, season_theme 0 to 5 (what it makes of a battle), season_id (of an old one), pass, festival on|plain|off
//   mechanic giants|visitor|ink|fate|kills|growth|shields|presents|storm|coins|boxes (what only old seasons had)
//   stars (of the player on the ladder), songs_alone (before ranked matches open), first_song (0: newcomers begin at home)
//   bossfight closed, boss me|bot, teamvs open|closed, worldboss normal|classes|closed, instrument 1 to 3 (against it),
//   trial picking|playing|waiting, arena_rival_leaves
//   summon (where a god is called to: room, bossfight, teamvs, godslaying; players: to whoever calls one)
//   ads, prompt, theme (a name in assets/bundles/themes), log_password (see console_log.cpp), strict (see strict.h)
struct Settings {
  Json values;
};
inline const Json& Setting(const Request& request, const char* name) { return request.Common<Settings>().values[name]; }

}  // namespace game::devserver
