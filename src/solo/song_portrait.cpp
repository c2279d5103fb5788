#include "solo/song_portrait.h"

#include "songs/pictures.h"
#include "songs/songs_manager.h"

namespace game {

void SongPortrait::Show(const StageModel& song) {
  songText = song.MetaModel.Title;
  artistText = song.MetaModel.Artist;
  badge->Refresh(song.MetaModel.CurrentDifficulty());
  const auto known = SongsManager::Instance().Find(song.MetaModel.Sid);  // with all its versions
  heart->Show(known ? *known : song, "");
  Pictures::Show(coverIcon, song.MetaModel.Cover, defaultCover);
}

void SongPortrait::Show(const StoryModel& story) {
  songText = story.Title;
  artistText = "";
  badge->object.SetActive(false);
  heart->object.SetActive(false);
  Pictures::Show(coverIcon, story.Cover, defaultCover);
}

}  // namespace game
