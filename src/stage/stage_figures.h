#pragma once

#include <vector>

#include "songs/play.h"
#include "stage/backdrop.h"

namespace game {

// Who and what a stage shows. Its configuration names them; the chart calls them by their places in these lists. An
// entry may be empty: it keeps its place.
struct StageFigures {
  StageFigures(const StageMetaModel& stage, PlayAssets& assets);
  std::vector<TemplatePtr> bf, gf, boss;  // each has at least one
  std::vector<Background> background;
  std::vector<std::vector<TemplatePtr>> others;  // the extra characters, by group
};

// The films of a stage's backgrounds, written out of its bundle while the play loads: their paths, by the background.
struct StageFilms : std::map<std::string, std::string> {};

void PlaceCamera(PlayAssets& assets);  // and where it leans to, as the stage's bundle says

}  // namespace game
