#include "solo/song_list.h"

#include <algorithm>

#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/screen_helpers.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "platform/tree/tween.h"
#include "shell/boot.h"
#include "shell/scene_helper.h"
#include "shell/server_prompt.h"
#include "shell/store_review.h"
#include "solo/choice_level.h"
#include "solo/filter_banner.h"
#include "solo/song_cell.h"
#include "solo/story_cell.h"
#include "solo/unlock.h"
#include "solo/way_to_top.h"
#include "songs/pictures.h"
#include "songs/songs_manager.h"
#include "songs/stories_manager.h"
#include "telemetry/ad_helper.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kTopBar = 136;                                  // what stays on top of the list
constexpr float kStage = 600;                                   // the room above the headings, at least
constexpr float kHeadings = 120, kFilters = 96, kNotice = 112;  // their heights
constexpr float kHeaderMost = 1500;                             // when there are few songs
constexpr float kFoot = 136;                                    // the way up stands there
constexpr float kSeenBelow = 85;   // a row that has left the view by less is still the first one
constexpr float kShelfFade = 80;   // the way on which the ground of the headings appears
constexpr float kStageFade = 160;  // and on which the buttons over the stage leave
constexpr size_t kFirstCovers = 6;
constexpr double kSwitch = 0.25;  // s between songs and stories

// The first picture of the main room is complete when its songs and their covers are on the way before it opens.
Task<> Prefetch(SongsManager& songs) {
  if (!co_await songs.Fetch()) co_return;  // the list asks again, and tells the player
  const auto& first = songs.CurrentStageModels();
  for (size_t i = 0; i < std::min(kFirstCovers, first.size()); ++i) Pictures::Load(first[i]->MetaModel.Cover);
}
const BootStep kPrefetch(BootPhase::Player, [] {
  Prefetch(SongsManager::Instance());
  StoriesManager::Instance().Fetch();
  return Task<>();
});

Task<bool> UnlockSong(StageModel stage) {
  Tracker::Send("home_song_list", "click_unlock_play", {{"sid", stage.MetaModel.Sid}});
  Tracker::Send("v2_home_song_list", "click_unlock_play");
  co_return co_await Earn(std::move(stage), PlacementAtHome());
}
Task<bool> UnlockStory(std::shared_ptr<StoryModel> story) {
  const Json::Object extra{{"story_id", story->StoryID}};
  Tracker::SendBoth("home_story_list", "click_unlock_play_week", extra);
  co_return co_await ADHelper::Watch(ADPlacement::manual) && co_await Unlock(std::move(story));
}

void Mark(Button mode, bool chosen) {
  mode.SetAlpha(chosen ? 1 : 0.45f);
  mode.Find("mark").SetActive(chosen);
}

}  // namespace

void SongList::Created() {
  Node& list = *songList.node();  // above the tabs, which keep clear of the screen's lower edge
  list.size_offset.y -= ScreenUtils::GetCanvasOutsideBottom();
  list.position.y += ScreenUtils::GetCanvasOutsideBottom() / 2;
  songList.SetSource({[this] { return CountRows(); },
                      [this](int row) { return row < Banners() ? FilterBanner::kHeight : CoverCard::kHeight; },
                      [this](int row) { return FillRow(row); }});
  songList.OnScroll([this](float offset) { PlaceTopView(offset); });
  for (const Button& mode : {freePlayButton, storyModeButton}) {
    mode.SetWidth(mode.GetBelow<TextPart>()->OwnSize().x + 32);  // as wide as its language makes it
    const bool free = mode == freePlayButton;
    mode.OnClick([=, this] {
      Tracker::Send("home_mode_selector", free ? "click_free_play" : "click_story_mode");
      SoundManager::Instance().Play(SoundType::Next);
      ShowMode(free);
    });
  }
  storyModeButton.SetActive(!AppConfigManager::CloseStoryMode());
  scrollToUpButton.OnClick([] {
    Tracker::Send("v2_home_other", "click_back_top");
    SoundManager::Instance().Play(SoundType::Next);
  });
  songList.Add<WayToTop>(scrollToUpButton);
  NotificationCenter::PlayBGMIfNeeded.Subscribe(this, [] { SoundManager::Instance().PlayBGM(); });
  NotificationCenter::StopBGMIfNeeded.Subscribe(this, [] { SoundManager::Instance().StopBGM(); });
  NotificationCenter::FilterOrSearchStatusChanged.Subscribe(this, [this] { LoadUIData(); });
  SongsManager::Instance().FavoritesChanged.Subscribe(this, [this] { songList.Refresh(); });
}

Task<> SongList::Start() {
  const int remembered = Seen::Instance().row;
  ShowMode(AppState::Mode != PlayMode::Story);
  if (remembered > 0) songList.JumpTo(std::min(remembered, CountRows()) - 1, 0.5f);
  SongsManager::Instance().RenewFavorites();  // a result page has a heart, too
  StoreReview::AskIfDue();
  ShowServerPrompt(*this);
  return {};
}

// --- the list ---

void SongList::ShowMode(bool free) {
  freeTryMode = free;
  Mark(freePlayButton, free);
  Mark(storyModeButton, !free);
  songList.Clear();
  notice.SetActive(false);
  KillTweens(filters->object);
  filters->object.SetActive(true);
  FadeTo(filters->object, free ? 1 : 0, kSwitch, Ease::Linear).OnEnd([=, this] { filters->object.SetActive(free); });
  FadeTo(storyLight, free ? 0 : 1, kSwitch, Ease::Linear);
  topView.SetHeight(kHeadings + (free ? kFilters : 0));
  backdrop.Find("stage").SetPosition({0, topView.Size().y - 30});
  loading_.Cancel();
  loading_ = Load();
}

Task<> SongList::Load() {
  auto& songs = SongsManager::Instance();
  auto& stories = StoriesManager::Instance();
  const auto missing = [&] { return freeTryMode ? songs.mainStageModels.empty() : stories.mainStoryModels.empty(); };
  while (missing()) {
    loadingObj.SetActive(true);
    const Task<bool> wanted = freeTryMode ? songs.Fetch() : stories.Fetch();
    const Task<bool> other = freeTryMode ? stories.Fetch() : songs.Fetch();
    const bool loaded = co_await wanted;
    loadingObj.SetActive(false);
    if (loaded) break;
    co_await Until([this] { return object.ActiveInTree(); });  // on another tab he isn't asked
    const bool retry = co_await Prompt::Retry({});
    const bool others = freeTryMode ? !stories.mainStoryModels.empty() : !songs.mainStageModels.empty();
    if (!retry && others) co_return ShowMode(!freeTryMode);  // else there is nothing to do here
  }
  loadingObj.SetActive(false);
  LoadUIData();
  for (int row = 0; Object card = songList.Row(row); ++row) {  // they come in one after another
    card.SetAlpha(0);
    card.SetScale(0.9f);
    FadeTo(card, 1, 0.2, Ease::OutCubic).After(row * 0.05);
    ScaleTo(card, 1, 0.2, Ease::OutCubic).After(row * 0.05);
  }
}

void SongList::LoadUIData() {
  const auto& filter = SongsManager::Instance().FreeFilterModel;
  entryModel = filter ? filter->entryModel : std::nullopt;
  if (entryModel) entryModel->id = filter->id;

  if (freeTryMode) filters->Refresh();
  const char* told = Notice();
  notice.SetActive(*told);
  notice = I18N::Text(told);
  const float seen = songList.part()->Offset();
  auto* padding = songList.Get<LayoutGroup>();
  // All songs count, not those that a filter leaves: nothing jumps.
  const float all = float(SongsManager::Instance().mainStageModels.size()) * CoverCard::kHeight;
  const float least = kStage + topView.Size().y + ScreenUtils::GetCanvasOutsideTop();
  padding->top = std::clamp(songList.part()->ViewLength() - all - kFoot, least, kHeaderMost);
  backdrop.SetHeight(padding->top);
  if (*told) padding->top += kNotice;
  // The headings stay while the player types, however few songs are left below them.
  const float wanted = std::min(seen, Docked());
  const float rows = float(Banners()) * FilterBanner::kHeight + float(CountRows() - Banners()) * CoverCard::kHeight;
  padding->bottom = std::max(kFoot, wanted + songList.part()->ViewLength() - padding->top - rows);
  songList.Reload();
  songList.part()->SetOffset(wanted);
  PlaceTopView(songList.part()->Offset());
}

const char* SongList::Notice() const {
  const SongsManager& songs = SongsManager::Instance();
  const bool narrowed = freeTryMode && !songs.mainStageModels.empty();
  if (narrowed && songs.IsCurrentSearchingButNoResult()) return TextKey("search_nothing");
  if (CountRows() > Banners()) return "";
  if (!narrowed) return TextKey("home_no_songs");
  const bool favorites = songs.FreeFilterModel && songs.FreeFilterModel->filterType == FilterModel::Type::Favorite;
  return favorites && songs.Difficulties->empty() ? TextKey("favorites_nosongs") : TextKey("home_no_match");
}

int SongList::CountRows() const {
  const size_t count = freeTryMode ? SongsManager::Instance().CurrentStageModels().size()
                                   : StoriesManager::Instance().mainStoryModels.size();
  return static_cast<int>(count) + Banners();
}

View* SongList::FillRow(int row) {
  if (row < Banners()) {
    auto* banner = songList.Take<FilterBanner>();
    banner->Refresh(*entryModel);
    return banner;
  }
  if (freeTryMode) {
    auto* song = songList.Take<SongCellView>();
    song->SetSelectedHandler([this](const Song& chosen) { DealCellSelected(chosen); });
    song->Refresh(SongsManager::Instance().CurrentStageModels().at(row - Banners()));
    return song;
  }
  auto* story = songList.Take<StoryCellView>();
  story->SetSelectedHandler([this](const Story& chosen) {
    const auto stages = chosen->ChildStages();
    if (!stages.empty()) DealStoryCellSelected(chosen, stages.front()->MetaModel.Sid);
  });
  story->Refresh(StoriesManager::Instance().mainStoryModels.at(row));
  return story;
}

float SongList::Docked() const {
  return backdrop.Size().y - topView.Size().y - kTopBar - ScreenUtils::GetCanvasOutsideTop();
}

// The headings move with the rows until they reach the bar on top. The stage behind follows half as fast, and goes down
// behind the rows' ground.
void SongList::PlaceTopView(float offset) {
  const float rest = backdrop.Size().y - topView.Size().y;
  const float bar = rest - Docked(), top = std::max(rest - offset, bar);
  topView.SetPosition({0, -top - topView.Size().y / 2});
  veil.SetPosition({0, offset - rest - topView.Size().y});
  notice.SetAlpha(std::clamp(1 + (rest - offset - bar) / kShelfFade, 0.f, 1.f));
  shelf.SetAlpha(std::clamp(1 - (rest - offset - bar) / kShelfFade, 0.f, 1.f));
  backdrop.SetPosition({0, (offset - backdrop.Size().y) / 2});
  atTop = std::clamp(1 - offset / kStageFade, 0.f, 1.f);
}

void SongList::Frame() {
  if (!loading_.Ended()) return;
  const float seen = songList.part()->Offset() - kSeenBelow;
  Seen::Instance().row = seen < songList.Get<LayoutGroup>()->top ? 0 : songList.RowAt(seen) + 1;
}

// --- plays ---

void SongList::DealCellSelected(Song song) {
  if (!song) return;
  PlayChosenLevel(*this, song, UnlockSong, [=, list = songList](const std::string& sid) {
    ShowPlayRoom(*song, sid);
    list.Refresh();  // it may be unlocked now
  });
}

Task<> SongList::DealStoryCellSelected(Story story, std::string sid) {
  if (!story) co_return;
  if (NeedsAd(story->Restriction) && !co_await UnlockStory(story)) co_return;
  ShowStoryRoom(*story, sid);
  songList.Refresh();
}

void SongList::ShowPlayRoom(const StageModel& group, const std::string& sid) {
  const Json::Object extra{{"sid", sid}};
  Tracker::SendBoth("home_song_list", "click_play", extra);
  Tracker::Trace("play_1", sid);
  SoundManager::Instance().Play(SoundType::Play);
  SceneHelper::TryShowPlayRoomWithLoading(group, sid, "home");
}

void SongList::ShowStoryRoom(const StoryModel& story, const std::string& sid) {
  const Json::Object extra{{"story_id", story.StoryID}};
  Tracker::SendBoth("home_story_list", "click_play_week", extra);
  SoundManager::Instance().Play(SoundType::Play);
  SceneHelper::TryShowPlayRoomWithLoading(story, sid, "home");
}

}  // namespace game
