#include "solo/song_cell.h"

#include <algorithm>

#include "shell/user_profile_manager.h"
#include "songs/songs_manager.h"
#include "songs/storaged_sprites_manager.h"

namespace game {
namespace {

constexpr int kStars = 3;

// What a picture looks like from afar: the mean of its pixels, where the colourful ones count most.
Color MainColor(const Texture& picture) {
  constexpr int kSteps = 16;  // samples along each side
  float red = 0, green = 0, blue = 0, all = 0;
  for (int i = 0; i < kSteps * kSteps; ++i) {
    const int x = picture.Width() * (i % kSteps) / kSteps, y = picture.Height() * (i / kSteps) / kSteps;
    const uint8_t* pixel = &picture.Pixels()[(size_t(y) * picture.Width() + x) * 4];
    const auto [low, high] = std::minmax({pixel[0], pixel[1], pixel[2]});
    const float weight = 1 + float(high - low);
    red += weight * pixel[0], green += weight * pixel[1], blue += weight * pixel[2], all += weight * 255;
  }
  return {red / all, green / all, blue / all};
}

}  // namespace

int StarsOf(const StageModel& stage) { return std::max(0, stage.Achievement.TopProgress.value_or(0) * kStars / 100); }

void SongCellView::Created() {
  for (const Button& button : {play, ad, surface})
    button.OnClick([this] { if (selected_ && song_) selected_(Song(song_)); });
  surface.part()->pressed.Subscribe(this, [this] { surface.SetGraphicColor(Color().WithAlpha(0.07f)); });
  surface.part()->released.Subscribe(this, [this] { surface.SetGraphicColor(Color().WithAlpha(0)); });
}

void SongCellView::Refresh(Song song) {
  song_ = std::move(song);
  if (!song_) return;
  const StageMetaModel& meta = song_->MetaModel;
  const bool unlocked = song_->Restriction && song_->Restriction->UnlockStatus;
  ShowCover();
  RefreshStars();
  play.SetActive(unlocked);
  ad.SetActive(!unlocked);
  stars.SetActive(unlocked);

  songText = meta.Title;
  artistText = meta.Artist;
  badge->Refresh(meta.CurrentDifficulty());
  const bool hot = std::ranges::count(SongsManager::RecommendedSongSids(), meta.Sid) > 0;
  hotTag.SetActive(hot);
  newTag.SetActive(!hot && meta.SubMark && meta.SubMark->Tag == SubMarkModel::New);
}

// The card takes on a little of its cover's colour.
void SongCellView::ShowCover() {
  const Color panel = StyleColor("panel"), raised = StyleColor("raised");
  const auto tint = [=, this](Color colour, float share) {
    card.SetColor(Mix(raised, colour, share));
    card.part()->lower = Mix(panel, colour, share / 3);
  };
  tint(panel, 0);
  coverIcon.SetActive(false);
  defaultCover.SetActive(true);
  StoragedSpritesManager::LoadTextureCommon(coverIcon, song_->MetaModel.Cover, [=, this](bool arrived) {
    defaultCover.SetActive(!arrived);
    if (arrived) tint(MainColor(*coverIcon.Sprite()->texture), 0.3f);
  });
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
  const bool own = icons && UserProfileManager::Instance().MatchUserTs();
  StoragedSpritesManager::LoadTextureCommon(star, !own ? CoverModel() : lit ? icons->Light : icons->Dark,
                                            [=](bool arrived) { if (arrived) star.SetColor(Color().WithAlpha(lit ? 1 : 0.3f)); });
}

}  // namespace game
