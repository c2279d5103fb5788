#pragma once
// The seasons of the versus mode, and how far each player has climbed in them.

#include "devserver/server.h"
#include "models/season.h"
#include "platform/run/registry.h"

namespace game::devserver {

constexpr int kFirstSeason = 20;  // from here on a season has all that the game knows of

// Seasons by their folders in assets/bundles/, in their order; after the last one they begin anew. Each is the theme of its
// place, see VSSeasonModel::ThemeType.
constexpr const char* kSeasons[] = {"street_and_sea", "ink_and_chalk", "the_last_tram",
                                    "salt_and_sugar", "big_and_small", "confetti_and_brooms"};
// A season's row in the table of a feature, by its number. A shorter table has to repeat evenly.
template <class Row, size_t kRows>
constexpr const Row& OfSeason(const Row (&table)[kRows], int number) {
  static_assert(std::size(kSeasons) % kRows == 0, "some season has the row of another one");
  return table[static_cast<size_t>(number - 1) % kRows];
}

struct SeasonTime {
  int number = 1, id = 0;  // the first season has the number 1; players and requests know the id
  int64_t start = 0, end = 0;
  VSSeasonModel::ThemeType theme{};
};
SeasonTime SeasonOf(const Request& request);  // the one that is running

VSRankModel RankOf(const Request& who);  // on the ladder
int HeightOf(const Request& who);        // stars above its bottom
double SkillAt(int height);              // of a singer of the server's own who has climbed so far; from 0 to 1

// A ranked match is over: moves the player on the ladder, once for each match.
enum class Verdict { Lost, Drawn, Won };
void Settle(const Request& request, const std::string& match, Verdict verdict);

// What else a season tells the player: a feature adds its members to the reply.
struct SeasonPart {
  explicit SeasonPart(std::function<void(const Request&, Json& season)> add);
};

// What else is received under "/korvandel/battle/reward"; none: nothing is due.
enum class ClaimType { Rank, Pass, Arena = 3, BossFight };
struct SeasonClaim : platform::Registered<SeasonClaim, ClaimType> {
  std::optional<Rewards> (*take)(const Request&);
};

// What a season or a mode adds to a match, wherever it is made: phases, NPCs.
struct MatchPart {
  struct About {
    std::string sid, room;  // the song; the kind of its room, none: against a record
  };
  explicit MatchPart(std::function<void(const Request&, const About&, Json& match)> add);
  static Json AddAll(const Request& request, const About& about, Json match);
};

}  // namespace game::devserver
