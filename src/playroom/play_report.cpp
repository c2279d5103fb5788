#include "playroom/play_report.h"

#include "playroom/gamepad.h"
#include "songs/play_room_center.h"

namespace game {

Json PlayReport::Body(const ResultSummary& play) {
  PlayRoomCenter& center = PlayRoomCenter::Instance();
  const auto skin = center.Asset<GamePadAppearanceConfig>();
  Json body = Json::Object{
      {"client_id", center.RoundID},
      {"sid", play.sid},
      {"aid", play.aid},
      {"role", ToDescription(center.GameType)},
      {"progress", play.progress},
      {"score", play.score},
      {"perfect", play.perfect},
      {"great", play.great},
      {"good", play.good},
      {"miss", play.miss},
      {"has_full_combo", play.allCombo},
      {"blood", play.blood},
      {"full_score", play.maxScore},
      {"c_count", play.clickCount},
      {"game_mode", ToReportString(center.CurrentPlayMode)},
      {"arrow", (skin && skin->ArrowModel ? *skin->ArrowModel : ArrowModel()).ArrowID},
      {"click_effect", (skin && skin->ClickEffectModel ? *skin->ClickEffectModel : ClickEffectModel()).ClickEffectID},
  };
  AddRoles(body);
  AddDecors(body);
  return body;
}

Json PlayReport::StoryPart(bool over) {
  const PlayRoomCenter& center = PlayRoomCenter::Instance();
  const ResultSummary total = center.GetStoryResultTotalSummary();
  return Json::Object{
      {"story_id", center.currentStoryModel->StoryID},
      {"progress", center.GetStoryProgress()},
      {"score", total.score},
      {"perfect", total.perfect},
      {"great", total.great},
      {"good", total.good},
      {"miss", total.miss},
      {"c_count", total.clickCount},
      {"over", over},
      {"final", center.currentStoryModel->ChapterModels.size()},
  };
}

}  // namespace game
