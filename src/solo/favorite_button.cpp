#include "solo/favorite_button.h"

#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "platform/tree/tween.h"
#include "songs/songs_manager.h"
#include "telemetry/tracker.h"

namespace game {

void FavoriteButton::Created() {
  Button(object).SetTask([this] { return Toggle(); });
}

void FavoriteButton::Show(const IFavoriteSids& song, std::string event, bool inner) {
  sids_ = inner ? std::vector{song.GetSelfSid()} : song.GetAllSids();
  event_ = std::move(event);
  Light(song.IsFavorite(inner));
}

void FavoriteButton::Light(bool on) {
  on_ = on;
  heart.SetColor(on ? StyleColor("warn") : StyleColor("ink").WithAlpha(0.3f));
}

Task<> FavoriteButton::Toggle() {
  const auto sids = sids_;
  const bool on = !on_;
  if (!event_.empty()) Tracker::Send(event_.c_str(), on ? "click_add_favorite_song" : "click_remove_favorite_song");
  const bool done = co_await SongsManager::Instance().SetFavorite(sids, on);
  const char* changed = on ? TextKey("favorites_added") : TextKey("favorites_removed");
  ToastManager::Show(I18N::Text(done ? changed : "vs_network_error"), 1);
  if (!done || sids != sids_) co_return;  // the row may show another song by now
  Light(on);
  if (on) ScaleTo(heart, 1.35f, 0.1).Next(ScaleTo(heart, 1, 0.15));
}

}  // namespace game
