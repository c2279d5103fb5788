#include "solo/song_cell.h"

#include <algorithm>

#include "shell/user_profile_manager.h"
#include "songs/pictures.h"
#include "songs/songs_manager.h"

namespace game {
namespace {
constexpr int kStars = 3;
}

int StarsOf(const StageModel& stage) { return std::max(0, stage.Achievement.TopProgress.value_or(0) * kStars / 100); }

void SongCellView::Refresh(Song song, const char* event) {
  song_ = std::move(song);
  if (!song_) return;
  const StageMetaModel& meta = song_->MetaModel;
  ShowCover(meta.Cover);
  ShowLock(song_->Restriction);
  stars.SetActive(song_->Restriction && song_->Restriction->UnlockStatus);
  RefreshStars();

  songText = meta.Title;
  artistText = meta.Artist;
  heart->Show(*song_, event);
  badge->Refresh(meta.CurrentDifficulty());
  const auto& recommended = SongsManager::RecommendedSongSids();
  const bool hot = std::ranges::count(recommended, meta.Sid) > 0;
  const bool next = recommended.empty() || recommended.front() == meta.Sid;  // one button has the accent's colour
  hotTag.SetActive(hot);
  const Object play = object.FindBelow("play");
  play.SetGraphicColor(StyleColor(next ? "accent" : "pressed"));
  play.Child(0).SetGraphicColor(StyleColor(next ? "on_accent" : "accent"));
  newTag.SetActive(!hot && meta.SubMark && meta.SubMark->Tag == SubMarkModel::New);
}

void SongCellView::RefreshStars() {
  int earned = StarsOf(*song_), versions = 1;
  for (const StageModel& version : song_->MoreStageModels) {
    earned += StarsOf(version);
    if (version.MetaModel.GetPlayType() != PlayType::None) ++versions;
  }
  const bool group = !song_->MoreStageModels.empty();
  for (int i = 0; i < kStars; ++i) {
    starList[i].SetActive(i == 0 || !group);
    Light(starList[i], i < earned);
  }
  starNumberText.SetActive(group);
  starNumberText = std::to_string(earned) + "/" + std::to_string(kStars * versions);
}

// Some songs bring their own icons for the progress.
void SongCellView::Light(Image star, bool lit) {
  star.SetSprite(star_);
  star.SetColor(StyleColor(lit ? "accent" : "ink").WithAlpha(lit ? 1 : 0.3f));
  const auto& icons = song_->MetaModel.ProgressIcon;
  const bool own = icons && star.Active() && UserProfileManager::Instance().MatchUserTs();
  Pictures::Load(star,
                 !own  ? CoverModel()
                 : lit ? icons->Light
                       : icons->Dark,
                 [=](bool arrived) {
                   if (arrived) star.SetColor(Color().WithAlpha(lit ? 1 : 0.3f));
                 });
}

}  // namespace game
