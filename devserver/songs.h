#pragma once
// The songs that the build makes, as the server offers them.

#include <set>
#include <string>
#include <vector>

#include "devserver/server.h"
#include "models/stage.h"

namespace game::devserver {

struct Song {
  struct Version {
    int difficulty = 1;
    std::string chart;  // a file
    std::string sid;
    void Json(JsonFields& f) { f("difficulty", difficulty)("file", chart); }
  };
  std::string id, title, artist;
  std::string folder;      // of its files
  std::vector<int> marks;  // some of the player's notes bear these NoteActionFlags
  int64_t length = 0;      // ms
  struct Phase {           // a part that can be won by itself, in ms
    int start = 0, end = 0;
    void Json(JsonFields& f) { f("start", start)("end", end); }
  };
  std::vector<Phase> phases;
  std::vector<Version> versions;  // easiest first; the first one stands for the song
  void Json(JsonFields& f) {
    f("title", title)("artist", artist)("length", length)("phases", phases)("charts", versions);
  }
};

constexpr int kHp = 40;  // of every song: so many notes may be missed

// More songs that an advertisement opens, by id.
struct Locks {
  std::set<std::string> songs;
};

const std::vector<Song>& Songs();                           // of the song list
const std::vector<Song>& AllSongs();                        // and those that only other modes play
const Song* SongOf(const std::string& sid);                 // by the id of any version; null when absent
int DifficultyOf(const std::string& sid);                   // 0 for an unknown one
const Song* SongBy(const std::string& singer);              // null: he has none of his own
std::string SongFor(int rank, const std::string& of = "");  // as hard as the rank; that singer's own, if he has one
GameConfigure LookOf(const Song& song);  // who stands on its stage, without the bundle that brings them

bool IsOpen(const Request& request, const Song& song);  // to this player
// The song's chart, with such marks at some of the player's notes.
inline const std::vector<int> kHotAndGuarded{2, 4};  // what scores nothing, and what is to be guarded
std::string Marked(const std::string& chart, const std::vector<int>& marks);
RemoteLocationModel MarkedChart(const Request& request, const std::string& sid, const std::vector<int>& marks);
StageModel GroupOf(const Request& request, const Song& song);            // with all its versions
StageMetaModel StageOf(const Request& request, const std::string& sid);  // of a song that there is

}  // namespace game::devserver
