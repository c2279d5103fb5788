#include "solo/choice_level.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "platform/tree/tween.h"
#include "solo/song_cell.h"
#include "solo/unlock.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kRow = 160, kMostRows = 6.5f;  // that are seen at once

// One version, in a look of its own.
class ChoiceLevelItem : public SongCellView {};

class ChoiceLevelCanvasDialog : public BaseDialog {
 public:
  void Refresh(const StageModel& group);
  std::function<Task<bool>(StageModel)> unlock;
  std::function<void(const std::string&)> play;  // the dialog stays until a version can be played

 private:
  Task<> Start() override;
  void Appear() override;
  Task<> Choose(StageModel version);

  Text songText = ui("songText"), artistText = ui("artistText");
  Image coverIcon = ui("coverIcon");
  Object itemTransform = ui("itemTransform"), levels = ui("levels"), sheet = ui("sheet");
};

Task<> ChoiceLevelCanvasDialog::Start() {
  Tracker::Send("v2_home_song_version_list", "enter");
  closeButton.SetClick([this] { Dismiss(); });
  return {};
}

void ChoiceLevelCanvasDialog::Refresh(const StageModel& group) {
  songText = group.MetaModel.Title;
  artistText = group.MetaModel.Artist;
  Pictures::Load(coverIcon, group.MetaModel.Cover);

  std::vector<std::shared_ptr<StageModel>> versions{std::make_shared<StageModel>(group)};
  versions[0]->MoreStageModels.clear();
  for (const StageModel& version : group.MoreStageModels)
    if (version.MetaModel.GetPlayType() != PlayType::None) versions.push_back(std::make_shared<StageModel>(version));
  levels.SetHeight(kRow * std::min(kMostRows, float(versions.size())));
  itemTransform.DestroyChildren();
  for (const auto& version : versions) {
    auto* item = Open<ChoiceLevelItem>(itemTransform);
    item->object.SetName(std::to_string(item->object.Index()));
    item->SetSelectedHandler([this](const SongCellView::Song& chosen) { Choose(*chosen); });
    item->Refresh(version);
    item->object.FindBelow("songText").SetActive(version->MetaModel.Title != group.MetaModel.Title);
  }
}

Task<> ChoiceLevelCanvasDialog::Choose(StageModel version) {
  const bool unlocked = version.Restriction && version.Restriction->UnlockStatus;
  Tracker::Send("v2_home_song_version_list", unlocked ? "click_play" : "click_unlock_play");
  if (NeedsAd(version.Restriction) && !co_await unlock(version)) co_return;
  Dismiss();
  play(version.MetaModel.Sid);
}

// The sheet rises from the lower edge.
void ChoiceLevelCanvasDialog::Appear() {
  object.SetAlpha(0);
  FadeTo(object, 1, 0.2, Ease::OutCubic).Unscaled();
  const float place = sheet.Position().y;
  sheet.SetPosition({sheet.Position().x, place - 400});
  MoveYTo(sheet, place, 0.2, Ease::OutCubic).Unscaled();
}

}  // namespace

Task<> PlayChosenLevel(View&, std::shared_ptr<StageModel> song, std::function<Task<bool>(StageModel)> unlock,
                       std::function<void(const std::string&)> play) {
  if (NeedsAd(song->Restriction)) {
    if (co_await unlock(*song)) play(song->MetaModel.Sid);
  } else if (song->MoreStageModels.empty()) {
    play(song->MetaModel.Sid);
  } else {
    auto* dialog = DialogManager::GetDialog<ChoiceLevelCanvasDialog>();
    dialog->unlock = std::move(unlock);
    dialog->play = std::move(play);
    dialog->Refresh(*song);
    dialog->Show();
  }
}

}  // namespace game
