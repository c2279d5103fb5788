#include "playroom/play_report.h"

#include "playroom/gamepad.h"
#include "songs/play.h"

namespace game {

Json PlayReport::Body(const Play& play, const ResultSummary& result) {
  const auto skin = play.assets->Of<GamePadAppearanceConfig>();
  Json body = Json::Object{
      {"client_id", play.id},
      {"sid", result.sid},
      {"aid", result.aid},
      {"role", ToDescription(play.Side())},
      {"progress", result.progress},
      {"score", result.score},
      {"perfect", result.perfect},
      {"great", result.great},
      {"good", result.good},
      {"miss", result.miss},
      {"has_full_combo", result.allCombo},
      {"blood", result.blood},
      {"full_score", result.maxScore},
      {"c_count", result.clickCount},
      {"game_mode", ToReportString(play.mode)},
      {"arrow", (skin && skin->ArrowModel ? *skin->ArrowModel : ArrowModel()).ArrowID},
      {"click_effect", (skin && skin->ClickEffectModel ? *skin->ClickEffectModel : ClickEffectModel()).ClickEffectID},
  };
  AddRoles(body);
  AddDecors(body);
  return body;
}

Json PlayReport::StoryPart(const Play& play, bool over) {
  const ResultSummary total = play.Total();
  return Json::Object{
      {"story_id", play.story->StoryID},
      {"progress", play.StoryProgress()},
      {"score", total.score},
      {"perfect", total.perfect},
      {"great", total.great},
      {"good", total.good},
      {"miss", total.miss},
      {"c_count", total.clickCount},
      {"over", over},
      {"final", play.story->ChapterModels.size()},
  };
}

}  // namespace game
