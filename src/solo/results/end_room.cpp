// The page after a song or a story: what the player reached, what it brought, and what to play next.

#include <span>

#include "foundation/head_icon_manager.h"
#include "foundation/i18n.h"
#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "platform/tree/scene.h"
#include "platform/ui/list.h"
#include "shell/beginner_guider_helper.h"
#include "shell/scene_helper.h"
#include "shell/store_review.h"
#include "shell/user_profile_manager.h"
#include "shell/widgets/rewards.h"
#include "solo/choice_level.h"
#include "solo/favorite_button.h"
#include "solo/free_song.h"
#include "solo/results/diamonds.h"
#include "solo/results/result_reporter.h"
#include "solo/results/result_tracker.h"
#include "solo/song_cell.h"
#include "solo/story_cell.h"
#include "solo/unlock.h"
#include "solo/way_to_top.h"
#include "songs/pictures.h"
#include "songs/play.h"
#include "songs/stories_manager.h"
#include "telemetry/ad_helper.h"

namespace game {
namespace {
using namespace platform;

using Reporter = std::shared_ptr<SingleplayerResultReporter>;
using Log = SingleplayerResultTracker;
using Song = SongCellView::Song;
using Story = StoryCellView::Story;

constexpr double kCountSeconds = 1.1;  // of the score; the marks come after it
constexpr double kPatience = 3;        // s, with a server that takes long to count
constexpr int kStars = 3;
constexpr float kSpacing = 8, kLeastArt = 0.5f;
constexpr float kBar = 1000, kNarrow = 160;  // of the buttons; of one with its gap
constexpr float kGap = 40;                   // between the songs of a story and the next stories

void Pop(Object object, double after) {
  const Vec2 size = object.Scale();
  object.SetActive(true);
  object.SetScale(0);
  ScaleTo(object, size * 1.25f, 0.14).Next(ScaleTo(object, size, 0.12)).After(after);
}

// --- the result ---

class CellViewResultHeader : public View {
 public:
  void Show(Reporter reporter);
  float FillHeight(float room, float most);  // the height that it takes: the room if it can, else at most what is seen

 private:
  void ShowStars(int count);
  void ShowLost(int progress);  // percent of the song
  void ShowHeads(const StageMetaModel& stage);
  double UntilCounted() const { return std::max(0., counted_at_ - RunningTime()); }

  Object art = ui("art"), glow = ui("glow"), defaultCover = ui("defaultCover"), stars = ui("stars");
  Image coverIcon = ui("coverIcon");
  Text title = ui("title"), artist = ui("artist"), score = ui("score");
  Text prefectNum = ui("prefectNum"), greatNum = ui("greatNum"), goodNum = ui("goodNum"), comboNum = ui("comboNum"),
       missNum = ui("missNum");
  Object diaZone = ui("diaZone"), newRecord = ui("newRecord"), combo = ui("combo"), combos = ui("combos");
  Object lost = ui("lost");
  Object waits = ui("waits"), storyClear = ui("storyClear"), continueImage = ui("continueImage");
  DifficultyBadge* badge = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
  FavoriteButton* heart = Object(ui("FavoriteButton")).Add<FavoriteButton>();
  ResultDiamondPart* diamonds = object.Add<ResultDiamondPart>();

  Reporter reporter_;
  double counted_at_ = 0;
};

void CellViewResultHeader::Show(Reporter reporter) {
  if (reporter_ || !reporter->CurrentStageModel) return;  // it has been counted already
  reporter_ = reporter;
  const Play& play = *Play::Latest;
  const StageMetaModel& stage = reporter->CurrentStageModel->MetaModel;
  const bool story = play.story.has_value();
  const ResultSummary result = story ? play.Total() : reporter->CurrentResultSummary;
  const int progress = story ? play.StoryProgress() : result.progress;

  title = story ? play.story->Title : stage.Title;
  artist = story ? "" : stage.Artist;
  badge->Refresh(stage.CurrentDifficulty());
  badge->object.SetActive(!story);
  heart->object.SetActive(!story && stage.Sid != BeginnerGuiderHelper::SID);
  const auto known = SongsManager::Instance().Find(stage.Sid);  // it may have become a favorite since it was chosen
  heart->Show(known ? known->SelectForSid(stage.Sid) : *reporter->CurrentStageModel, "v2_game_room_song_end_page");
  combos.SetActive(!story);
  Pictures::Show(coverIcon, story ? play.story->Cover : stage.Cover, defaultCover);

  counted_at_ = RunningTime() + kCountSeconds;
  const std::pair<Text, int> counts[] = {{score, result.score},    {prefectNum, result.perfect},
                                         {greatNum, result.great}, {goodNum, result.good},
                                         {missNum, result.miss},   {comboNum, result.maxCombo}};
  for (const auto& [text, count] : counts) CountUp(text, count, kCountSeconds);
  if (!story && UserProfileManager::Instance().MatchUserTs()) ShowHeads(stage);
  ShowStars(std::min(kStars, progress * kStars / 100));

  const ResultSummary& last = reporter->CurrentResultSummary;
  if (last.blood <= 0 && last.progress < 100) ShowLost(last.progress);
  else if (story) Pop(progress >= 100 ? storyClear : continueImage, kCountSeconds);
  else if (result.allCombo) Pop(combo, kCountSeconds);
  reporter->NewRecord.Subscribe(this, [=, this](bool record) {
    if (record && !story) Pop(newRecord, UntilCounted());
  });
  reporter->Waits.Subscribe(this, [=, this](bool waiting) {
    if (waiting) Pop(waits, UntilCounted());
  });
  reporter->Diamonds.Subscribe(this, [=, this](int won) {
    if (won <= 0 || stage.Sid == BeginnerGuiderHelper::SID) return;
    diamonds->Show(won, reporter_->LastDiamonds, reporter_->Multiples, UntilCounted());
    Pop(diaZone, UntilCounted());
  });
}

// Without the light of a triumph.
void CellViewResultHeader::ShowLost(int progress) {
  Text(lost.Child(0)) = I18N::Text("result_lost") + " \u00B7 " + std::to_string(progress) + " %";
  Pop(lost, 0.3);
  glow.SetActive(false);
  coverIcon.SetAlpha(0.45f);
  score.SetGraphicColor(StyleColor("quiet"));
}

void CellViewResultHeader::ShowStars(int count) {
  static constexpr int kPlaces[kStars] = {0, 2, 1};  // from the left; the large one is drawn last
  for (int i = 0; i < count; ++i) {
    const Object lit = stars.Child(kPlaces[i]).Find("lit");
    Pop(lit, 0.3 + i * 0.25);
    ScaleTo(lit, 1.05f, 0.15, Ease::Linear)
        .Next(ScaleTo(lit, 0.95f, 0.3, Ease::Linear))
        .Next(ScaleTo(lit, 1, 0.15, Ease::Linear))
        .Repeat()
        .After(kCountSeconds);
  }
  glow.SetActive(count > 0);
}

// Half of the players see the rival's head in place of the stars.
void CellViewResultHeader::ShowHeads(const StageMetaModel& stage) {
  const TexturePtr lit = HeadIconManager::Instance().OfStage(stage, "_iconO"),
                   dim = HeadIconManager::Instance().OfStage(stage, "_iconG");
  if (!lit || !dim) return;
  for (int i = 0; i < kStars; ++i) {
    const Object star = stars.Child(i);
    star.Find("rim").SetActive(false);
    for (const auto& [name, head] : {std::pair("lit", lit), std::pair("dim", dim)}) {
      const Image image(star.Find(name));
      image.SetTexture(head);
      image.SetColor({});
    }
  }
}

// In spare room the picture grows, and the lines move apart. Where there is none, the picture gives way.
float CellViewResultHeader::FillHeight(float room, float most) {
  LayoutGroup& column = *object.Get<LayoutGroup>();
  column.spacing = kSpacing;
  art.SetScale(1);
  LayOut(object);
  const float needed = column.ContentLength(), spare = std::max(0.f, room - needed);
  if (needed > most) {
    art.SetScale(std::max(kLeastArt, 1 - (needed - most) / art.Size().y));
    return column.ContentLength();
  }
  const float growth = std::min(0.12f, spare / 1000);
  art.SetScale(1 + growth);
  column.spacing += std::min(72.f, (spare - growth * art.Size().y) / 8);
  return needed + spare;
}

// --- the page ---

class CellViewFooter : public View {};  // empty

class EndRoom : public View {
  struct Row {
    float size;
    std::function<View*()> view;
  };

  const std::shared_ptr<Play> play = Play::Latest;
  const Reporter reporter = std::make_shared<SingleplayerResultReporter>();
  const bool first_song = play->Meta().Sid == BeginnerGuiderHelper::SID;
  const Records<StoryModel> stories = StoriesManager::Instance().RecommendedStoryModels();
  List scroller = ui("scroller");
  Button returnHome = ui("returnHome"), replay = ui("replay"), playNext = ui("playNext"), pgUpButton = ui("pgUpButton");
  std::vector<Row> rows;  // the first is the result

  void Created() override {
    NotificationCenter::PlayBGMIfNeeded.Subscribe(this, [] { SoundManager::Instance().PlayBGM(); });
    NotificationCenter::StopBGMIfNeeded.Subscribe(this, [] { SoundManager::Instance().StopBGM(); });
    SongsManager::Instance().FavoritesChanged.Subscribe(this, [this] { scroller.Refresh(); });
    returnHome.OnClick([this] { ReturnToHome(); });
    playNext.OnClick([this] { PlayNext(); });
    replay.OnClick([this] { Replay(); });
    scroller.Add<WayToTop>(pgUpButton);

    rows.push_back({1, [this] {
                      auto* header = scroller.Take<CellViewResultHeader>();
                      header->Show(reporter);
                      return header;
                    }});
    if (play->story) {
      for (const ChapterModel& chapter : play->story->ChapterModels) {
        const Song known = SongsManager::Instance().Find(chapter.Stage.MetaModel.Sid);  // with its new stars
        AddRow<SongCellView>(known ? known : std::make_shared<StageModel>(chapter.Stage));
      }
      if (!stories.empty()) rows.push_back({kGap, [this] { return scroller.Take<CellViewFooter>(); }});
      for (const Story& story : stories) AddRow<StoryCellView>(story);
    } else {
      for (const Song& song : reporter->RecommendedStageModels) AddRow<SongCellView>(song);
    }
    if (first_song) rows.resize(1);
    scroller.SetSource({[this] { return static_cast<int>(rows.size()); }, [this](int row) { return rows[row].size; },
                        [this](int row) { return rows[row].view(); }});

    if (first_song) return LeadHome();
    const bool more = play->story ? !stories.empty() : !reporter->RecommendedStageModels.empty();
    playNext.SetActive(more);
    Emphasize(more && reporter->CurrentResultSummary.blood > 0 ? playNext : replay);
  }

  Task<> Start() override {
    PlaceRows();
    Log::SendEnterLogs(*reporter);
    const Task<> report = SingleplayerResultReporter::ReportResult(reporter);
    {
      const Scope held = HoldButtons(WaysOut());  // there may be a prize
      const double since = RunningTime();
      co_await Until([&] { return report.Ended() || RunningTime() - since > kPatience; });
    }
    co_await report;
    if (ResultDiamondPart::Offered(reporter->LastDiamonds, reporter->Multiples)) PlaceRows();
    Scope held = reporter->Rewards.empty() ? Scope() : HoldButtons(WaysOut());
    Log::SendEndPageEnterLog();
    StoreReview::AskIfDue();
    SoundManager::Instance().PlayBGM();
    co_await Delay(kCountSeconds * 1000 + 1400);  // the marks are seen first
    if (!reporter->Rewards.empty()) co_await reporter->ShowPrizes();
    held.Close();
    if (reporter->CurrentStageModel && play->Meta().Sid != BeginnerGuiderHelper::SID) co_await IntroduceFreeSong();
  }

  const char* heart = play->mode == PlayMode::Story ? "v2_game_room_week_end_page" : "v2_game_room_song_end_page";

  // To play next.
  template <class V, class Record>
  void AddRow(Record record) {
    rows.push_back({CoverCard::kHeight, [=, this] {
                      V* row = scroller.Take<V>();
                      row->SetSelectedHandler([this](const Record& chosen) { Select(chosen); });
                      if constexpr (std::is_same_v<V, SongCellView>) row->Refresh(record, heart);
                      else row->Refresh(record);
                      return row;
                    }});
  }

  // The result fills the screen as far as the rows below it leave room.
  void PlaceRows() {
    scroller.Reload();
    const float view = scroller.part()->ViewLength();
    float room = view;
    for (const Row& row : std::span(rows).subspan(1)) room -= row.size;
    rows[0].size = scroller.Row(0).Get<CellViewResultHeader>()->FillHeight(room, view);
    scroller.Reload();
  }

  std::vector<Object> WaysOut() const {
    std::vector<Object> ways{returnHome, replay, playNext};
    for (int row = 1; const Object card = scroller.Row(row); ++row) ways.push_back(card);
    return ways;
  }

  // Songs can be chosen in the city, which a newcomer hasn't seen.
  void LeadHome() {
    returnHome.SetActive(false);
    replay.SetActive(false);
    playNext.SetClick([this] { ReturnToHome(); });
    Text(playNext.Find("caption")) = I18N::Text("result_home");
    Emphasize(playNext);
  }

  // One button is wide, in the accent's colour, and says what it does: what the player most likely wants.
  void Emphasize(Button wide) {
    for (const Button& button : {replay, playNext}) {
      button.Find("icon").SetActive(!(button == wide));
      button.Find("caption").SetActive(button == wide);
    }
    wide.SetGraphicColor(StyleColor("accent"));
    float width = kBar;
    for (const Button& button : {returnHome, replay, playNext})
      if (button.Active() && !(button == wide)) width -= kNarrow;
    wide.SetWidth(width);
    wide.SetIndex(-1);
  }

  // --- where to go from here ---

  void ReturnToHome() {
    Log::Clicked(Log::Button::Home);
    SoundManager::Instance().Play(SoundType::Back);
    SceneHelper::ShowMainList();
  }

  void PlayNext() {
    Log::Clicked(Log::Button::Next);
    if (play->story) Select(stories.front());
    else Select(reporter->RecommendedStageModels.front());
  }

  void Replay() {
    Log::Clicked(Log::Button::Replay);
    SoundManager::Instance().Play(SoundType::Play);
    if (play->story) {
      const auto songs = play->story->ChildStages();
      if (!songs.empty()) SceneHelper::TryShowPlayRoomWithLoading(*play->story, songs.front()->MetaModel.Sid, "result");
    } else if (play->song) {
      SceneHelper::TryShowPlayRoomWithLoading(*play->song, play->Meta().Sid, "result");
    }
  }

  void Select(Song song) {
    Log::Selected(*song, NeedsAd(song->Restriction));
    PlayChosenLevel(*this, song, UnlockSong, [=](const std::string& sid) { Play(*song, sid); });
  }
  static Task<bool> UnlockSong(StageModel song) {
    Log::Unlocking(song);
    co_return co_await Earn(std::move(song), ADPlacement::manual, "unlock_3");
  }
  static void Play(const StageModel& song, const std::string& sid) {
    Log::Played(sid);
    SoundManager::Instance().Play(SoundType::Play);
    SceneHelper::TryShowPlayRoomWithLoading(song, sid, "result");
  }

  Task<> Select(Story story) {
    const bool locked = NeedsAd(story->Restriction);
    Log::Selected(*story, locked);
    if (locked && !(co_await ADHelper::Watch(ADPlacement::manual) && co_await Unlock(story))) co_return;
    const auto songs = story->ChildStages();
    if (songs.empty()) co_return;
    const std::string sid = songs.front()->MetaModel.Sid;
    Log::Played(*story, sid);
    SoundManager::Instance().Play(SoundType::Play);
    SceneHelper::TryShowPlayRoomWithLoading(*story, sid, "result");
  }
};
const SceneType<EndRoom> kEndRoom;

}  // namespace
}  // namespace game
