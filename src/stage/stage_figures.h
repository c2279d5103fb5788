#pragma once

#include <vector>

#include "platform/tree/template.h"
#include "songs/play.h"

namespace game {

// Who and what a stage shows. Its configuration names them; the chart calls them by their places in these lists. An
// entry may be empty: it keeps its place.
struct StageFigures {
  StageFigures(const StageMetaModel& stage, PlayAssets& assets);
  std::vector<TemplatePtr> bf, gf, boss, background;  // each has at least one
  std::vector<std::vector<TemplatePtr>> others;       // the extra characters, by group
};

void PlaceCamera(PlayAssets& assets);  // and where it leans to, as the stage's bundle says

}  // namespace game
