// The page after a song or a story: what the player reached, what it brought, and what to play next.

#include <span>

#include "foundation/notifications.h"
#include "foundation/sounds.h"
#include "platform/list.h"
#include "platform/scene.h"
#include "shell/beginner_guider_helper.h"
#include "shell/scene_helper.h"
#include "solo/results/diamonds.h"
#include "solo/results/result_reporter.h"
#include "solo/results/result_tracker.h"
#include "solo/song_cell.h"
#include "solo/unlock.h"
#include "songs/play_room_center.h"
#include "songs/storaged_sprites_manager.h"
#include "telemetry/ad_helper.h"

namespace game {
namespace {
using namespace platform;

using Reporter = std::shared_ptr<SingleplayerResultReporter>;
using Log = SingleplayerResultTracker;
using Song = SongCellView::Song;

constexpr double kCountSeconds = 1.1;  // of the score; the marks come after it
constexpr int kStars = 3;
constexpr float kSpacing = 8;

bool IsStory() {
  const PlayRoomCenter& center = PlayRoomCenter::Instance();
  return center.CurrentPlayMode == PlayMode::Story && center.currentStoryModel;
}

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
  float FillHeight(float room);  // as far as it needs no more; the height that it takes

 private:
  void ShowStars(int count);
  double UntilCounted() const { return std::max(0., counted_at_ - RunningTime()); }

  Object art = ui("art"), glow = ui("glow"), defaultCover = ui("defaultCover"), stars = ui("stars");
  Image coverIcon = ui("coverIcon");
  Text title = ui("title"), artist = ui("artist"), score = ui("score");
  Text prefectNum = ui("prefectNum"), greatNum = ui("greatNum"), goodNum = ui("goodNum"), comboNum = ui("comboNum");
  Object diaZone = ui("diaZone"), newRecord = ui("newRecord"), combo = ui("combo"), combos = ui("combos");
  Object storyClear = ui("storyClear"), continueImage = ui("continueImage");
  DifficultyBadge* badge = Object(ui("DifficultyBadge")).Add<DifficultyBadge>();
  ResultDiamondPart* diamonds = object.Add<ResultDiamondPart>();

  Reporter reporter_;
  double counted_at_ = 0;
};

void CellViewResultHeader::Show(Reporter reporter) {
  if (reporter_ || !reporter->CurrentStageModel) return;  // it has been counted already
  reporter_ = reporter;
  const PlayRoomCenter& center = PlayRoomCenter::Instance();
  const StageMetaModel& stage = reporter->CurrentStageModel->MetaModel;
  const bool story = IsStory();
  const ResultSummary result = story ? center.GetStoryResultTotalSummary() : reporter->CurrentResultSummary;
  const int progress = story ? center.GetStoryProgress() : result.progress;

  title = story ? center.currentStoryModel->Title : stage.Title;
  artist = story ? "" : stage.Artist;
  badge->Refresh(stage.CurrentDifficulty());
  badge->object.SetActive(!story);
  combos.SetActive(!story);
  StoragedSpritesManager::LoadStoryCover(coverIcon, story ? center.currentStoryModel->Cover : stage.Cover, defaultCover);

  counted_at_ = RunningTime() + kCountSeconds;
  const std::pair<Text, int> counts[] = {{score, result.score},
                                         {prefectNum, result.perfect},
                                         {greatNum, result.great},
                                         {goodNum, result.good},
                                         {comboNum, result.maxCombo}};
  for (const auto& [text, count] : counts) CountUp(text, count, kCountSeconds);
  ShowStars(std::min(kStars, progress * kStars / 100));

  if (story) Pop(progress >= 100 ? storyClear : continueImage, kCountSeconds);
  else if (result.allCombo) Pop(combo, kCountSeconds);
  reporter->NewRecord.Subscribe(this, [=, this](bool record) {
    if (record && !story) Pop(newRecord, UntilCounted());
  });
  reporter->Diamonds.Subscribe(this, [=, this](int won) {
    if (won <= 0 || stage.Sid == BeginnerGuiderHelper::SID) return;
    diamonds->Show(won, reporter_->Multiples, UntilCounted());
    Pop(diaZone, UntilCounted());
  });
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

// In spare room the picture grows, and the lines move apart.
float CellViewResultHeader::FillHeight(float room) {
  LayoutGroup& column = *object.Get<LayoutGroup>();
  column.spacing = kSpacing;
  art.SetScale(1);
  LayOut(object);
  const float needed = column.ContentLength(), spare = std::max(0.f, room - needed);
  const float growth = std::min(0.5f, spare / 1000);
  art.SetScale(1 + growth);
  column.spacing += std::min(72.f, (spare - growth * art.Size().y) / 8);
  return needed + spare;
}

// --- the page ---

class EndRoom : public View {
  struct Row {
    float size;
    std::function<View*()> view;
  };

  PlayRoomCenter& center = PlayRoomCenter::Instance();
  const Reporter reporter = std::make_shared<SingleplayerResultReporter>();
  List scroller = ui("scroller");
  Button returnHome = ui("returnHome"), replay = ui("replay"), playNext = ui("playNext"), pgUpButton = ui("pgUpButton");
  std::vector<Row> rows;  // the first is the result
  Tween gliding;

  void Created() override {
    NotificationCenter::PlayBGMIfNeeded.Subscribe(this, [] { SoundManager::Instance().PlayBGM(); });
    NotificationCenter::StopBGMIfNeeded.Subscribe(this, [] { SoundManager::Instance().StopBGM(); });
    returnHome.OnClick([this] { ReturnToHome(); });
    playNext.OnClick([this] { PlayNext(); });
    replay.OnClick([this] { Replay(); });
    pgUpButton.OnClick([this] { PageUp(); });
    scroller.part()->scrolled.Subscribe(this, [this](float offset) { pgUpButton.SetActive(offset > 1); });
    scroller.part()->drag_began.Subscribe(this, [this] { gliding.Kill(); });

    AddRow<CellViewResultHeader>(1, [this](auto& header) { header.Show(reporter); });
    if (IsStory())
      for (const ChapterModel& chapter : center.currentStoryModel->ChapterModels)
        AddSong(std::make_shared<StageModel>(chapter.Stage));
    else
      for (const Song& song : reporter->RecommendedStageModels) AddSong(song);
    scroller.SetSource({[this] { return static_cast<int>(rows.size()); }, [this](int row) { return rows[row].size; },
                        [this](int row) { return rows[row].view(); }});

    playNext.SetActive(NextSong() != nullptr);
    Emphasize(NextSong() && reporter->CurrentResultSummary.blood > 0 ? playNext : replay);
  }

  Task<> Start() override {
    PlaceRows();
    Log::SendEnterLogs(*reporter);
    co_await SingleplayerResultReporter::ReportResult(reporter);
    if (ResultDiamondPart::Offered(reporter->Diamonds, reporter->Multiples)) PlaceRows();
    Log::SendEndPageEnterLog();
    SoundManager::Instance().PlayBGM();
  }

  template <class V>
  void AddRow(float size, std::function<void(V&)> fill) {
    rows.push_back({size, [this, fill = std::move(fill)] {
                      V* view = scroller.Take<V>();
                      fill(*view);
                      return view;
                    }});
  }
  void AddSong(Song song) {
    AddRow<SongCellView>(SongCellView::kHeight, [this, song](SongCellView& row) {
      row.SetSelectedHandler([this](const Song& chosen) { Select(chosen); });
      row.Refresh(song);
    });
  }

  // The result fills the screen as far as the rows below it leave room.
  void PlaceRows() {
    scroller.Reload();
    float room = scroller.part()->ViewLength();
    for (const Row& row : std::span(rows).subspan(1)) room -= row.size;
    rows[0].size = scroller.Row(0).Get<CellViewResultHeader>()->FillHeight(room);
    scroller.Reload();
  }

  // One button is wide, in the accent's colour, and says what it does: what the player most likely wants.
  void Emphasize(Button wide) {
    for (const Button& button : {replay, playNext}) {
      button.Find("icon").SetActive(!(button == wide));
      button.Find("caption").SetActive(button == wide);
    }
    wide.SetGraphicColor(StyleColor("accent"));
    wide.SetWidth(playNext.Active() ? 680 : 840);
    wide.SetIndex(-1);
  }

  void PageUp() {
    ScrollPart* list = scroller.part();
    list->speed = 0;
    gliding = TweenTo(
        list, [=] { return list->Offset(); }, [=](float offset) { list->SetOffset(offset); }, 0.f, 0.5, Ease::OutCubic);
  }

  // --- where to go from here ---

  void ReturnToHome() {
    Log::Clicked(Log::Button::Home);
    SoundManager::Instance().Play(SoundType::Back);
    SceneHelper::ShowMainList();
  }

  Song NextSong() const {
    return IsStory() || reporter->RecommendedStageModels.empty() ? nullptr : reporter->RecommendedStageModels.front();
  }
  void PlayNext() {
    Log::Clicked(Log::Button::Next);
    Select(NextSong());
  }

  void Replay() {
    Log::Clicked(Log::Button::Replay);
    SoundManager::Instance().Play(SoundType::Play);
    if (IsStory()) {
      const auto songs = center.currentStoryModel->ChildStages();
      if (!songs.empty())
        SceneHelper::TryShowPlayRoomWithLoading(*center.currentStoryModel, songs.front()->MetaModel.Sid, "result");
    } else if (center.currentStageModel) {
      SceneHelper::TryShowPlayRoomWithLoading(*center.currentStageModel, center.PlayingSid, "result");
    }
  }

  Task<> Select(Song song) {
    const bool locked = !song->Restriction || song->Restriction->Locked();
    Log::Selected(*song, locked);
    if (locked && !(co_await ADHelper::Watch(ADPlacement::manual) && co_await Unlock(*song))) co_return;
    Play(*song, song->MetaModel.Sid);
  }
  void Play(StageModel song, std::string sid) {
    Log::Played(sid);
    SoundManager::Instance().Play(SoundType::Play);
    SceneHelper::TryShowPlayRoomWithLoading(std::move(song), std::move(sid), "result");
  }
};
const SceneType<EndRoom> kEndRoom;

}  // namespace
}  // namespace game
