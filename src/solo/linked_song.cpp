// A link that opened the game, or came with a tapped notification, leads to its song or story, "local://freestage" to the
// song of the day: the first thing that comes up in the main room.

#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "shell/links.h"
#include "shell/places.h"
#include "shell/push.h"
#include "shell/scene_helper.h"
#include "solo/free_song.h"
#include "solo/song_list.h"
#include "solo/song_portrait.h"
#include "solo/unlock.h"
#include "songs/songs_manager.h"
#include "songs/stories_manager.h"
#include "telemetry/ad_helper.h"
#include "telemetry/server_log_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

using Song = std::shared_ptr<StageModel>;
using Story = std::shared_ptr<StoryModel>;

class LinkedSongDialog : public BaseDialog {
 public:
  bool chosen = false;
  SongPortrait* song = Open<SongPortrait>(ui("song"));

  void ShowFor(bool locked, std::function<Task<bool>()> unlock) {
    Tracker::Send("v2_home_push", "enter");
    SetTitle(I18N::Text("link_title"));
    ui_if("messageLabel").operator Object().SetActive(false);
    ui_if("ADIcon").operator Object().SetActive(locked);
    doneButton.SetCaption(I18N::Text(locked ? "link_unlock" : "link_play"));
    cancelButton.SetCaption(I18N::Text("link_later"));
    doneButton.SetTask([=, this] { return Choose(locked, unlock); });
    for (const Button& button : {closeButton, cancelButton})
      button.SetClick([this] {
        Tracker::Send("v2_home_push", "click_later");
        DismissWithOKSE();
      });
    Show();
  }

 private:
  Task<> Choose(bool locked, std::function<Task<bool>()> unlock) {
    Tracker::Send("v2_home_push", locked ? "click_unlock_play" : "click_play");
    if (locked && !co_await unlock()) co_return;  // he may try once more
    chosen = true;
    Dismiss();
  }
};

Task<bool> UnlockSong(Song song, StageModel version) {
  Tracker::Send("home_push", "click_unlock_play", {{"sid", version.MetaModel.Sid}});
  if (!co_await Earn(std::move(version), PlacementAtHome())) co_return false;
  if (song->Restriction) song->Restriction->UnlockStatus = true;  // no catalogue may have it
  co_return true;
}
Task<bool> UnlockStory(Story story) {
  co_return co_await ADHelper::Watch(ADPlacement::manual) && co_await Unlock(std::move(story));
}

// True when the player wants to play it, and may.
template <class Record>
Task<bool> Offer(Record record, std::function<Task<bool>()> unlock) {
  auto* dialog = DialogManager::GetDialog<LinkedSongDialog>();
  dialog->song->Show(record);
  dialog->ShowFor(NeedsAd(record.Restriction), std::move(unlock));
  auto chosen = std::make_shared<bool>(false);
  dialog->OnDismissAction([=] { *chosen = dialog->chosen; });
  co_await dialog->WaitForDismiss();
  co_return *chosen;
}

template <class Record>
Task<std::shared_ptr<Record>> Ask(const char* path, const char* key, std::string id) {
  const auto found = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(
      [=] { return NetworkHelper::TrySimpleGetRequestAsync<Record>(path, {{key, id}}); });
  co_return found ? std::make_shared<Record>(*found) : nullptr;
}

Task<Song> FindSong(std::string sid) {
  auto& songs = SongsManager::Instance();
  if (songs.mainStageModels.empty()) co_await songs.Fetch();
  if (const Song known = songs.Find(sid)) co_return known;
  const Song sent = co_await Ask<StageModel>("/korvandel/stage/info", "sid", sid);
  if (!sent || sent->MetaModel.Sid.empty()) co_return nullptr;
  if (!sent->MetaModel.GameConfig || sent->MetaModel.Audition.IsNull()) co_return sent;
  songs.AddSongInModelList(*sent);
  NotificationCenter::FilterOrSearchStatusChanged();
  co_return songs.Find(sid);
}

Task<Story> FindStory(std::string id) {
  auto& stories = StoriesManager::Instance();
  if (stories.mainStoryModels.empty()) co_await stories.Fetch();
  const auto known = std::ranges::find(stories.mainStoryModels, id, [](const Story& story) { return story->StoryID; });
  if (known != stories.mainStoryModels.end()) co_return *known;
  co_return co_await Ask<StoryModel>("/korvandel/story/info", "story_id", id);
}

std::string pushed;  // the link of the last notification

void TellPushed(const std::string& link) {
  Tracker::Send("sv_push", "open", {{"open_url", link}, {"refer", link}});
  LogEvent event = LogEvent::Create("push", "open");
  event.openURL = link;
  ServerLogManager::Log(std::move(event));
}

bool LeadsToFreeSong(const std::string& link) { return link.starts_with("local://freestage"); }

SongList* TheList() {  // also while another tab hides it
  const auto lists = Object(&SceneRoot()).AllBelow<SongList>();
  return lists.empty() ? nullptr : lists.front();
}

// False when the player went to play.
Task<bool> OpenLinked() {
  const std::string link = std::exchange(Links::AtLaunch, "");
  if (LeadsToFreeSong(link)) co_return co_await ShowFreeSong();
  if (link == pushed) TellPushed(link);
  LinkQuery query = QueryOf(link);
  const std::string id = query["sid"];
  if (query["is_story"] == "true") {
    const Story story = co_await FindStory(id);
    if (!story || !co_await Offer(*story, [=] { return UnlockStory(story); })) co_return true;
    const auto stages = story->ChildStages();
    auto* list = TheList();
    if (list && !stages.empty()) list->DealStoryCellSelected(story, stages.front()->MetaModel.Sid);
    co_return false;
  }
  const Song song = co_await FindSong(id);
  if (!song) co_return true;
  StageModel version = song->SelectForSid(id);
  version.Restriction = song->Restriction;  // the lock is the song's
  const bool chosen = id != song->MetaModel.Sid || NeedsAd(song->Restriction);
  if (!co_await Offer(version, [=] { return UnlockSong(song, version); })) co_return true;
  if (chosen) SongList::ShowPlayRoom(*song, id);
  else if (auto* list = TheList()) list->DealCellSelected(song);  // asks which version
  co_return false;
}

bool Due() { return LeadsToFreeSong(Links::AtLaunch) || !QueryOf(Links::AtLaunch)["sid"].empty(); }
const Popup kLinked(Popup::Home, -1, {.due = Due, .show = OpenLinked});

// Nobody is torn out of a song for it: elsewhere it waits for the main room.
const Install kPushes([] {
  PushManager::Opened = [](const std::string& link) {
    Links::AtLaunch = pushed = link;
    if (SceneHelper::IsInScene("MainRoom") && Due()) OpenLinked();
  };
});

}  // namespace
}  // namespace game
