// The home page's list: what its rows show, and the ways from a tap to a play.

#include "solo/song_list.h"
#include "foundation/app_state.h"

#include "devserver/songs.h"
#include "net/time_correction.h"
#include "net/udid_manager.h"
#include "shell/links.h"
#include "shell/push.h"
#include "shell/scene_helper.h"
#include "solo/free_song.h"
#include "solo/song_cell.h"
#include "songs/play.h"
#include "songs/songs_manager.h"
#include "songs/stories_manager.h"
#include "telemetry/ad_helper.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class SongLists : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
  }
  void TearDown() override {
    LocalGame::TearDown();
    ADHelper::Service = nullptr;
  }
  static void OpenMainRoom() {
    SceneHelper::ShowMainList();
    StepFrame(0.016);  // an earlier one is gone
    Do("wait songList/0/play");
  }
  size_t Sent(const char* path) { return server.Served(path).size(); }
};

TEST_F(SongLists, PlaysTheChosenVersion) {
  OpenMainRoom();
  Do("tap songList/1/play; tap itemTransform/1/play; wait Loading");
  const StageModel& group = *SongsManager::Instance().CurrentStageModels().at(1);
  EXPECT_EQ(Play::Latest->song->MetaModel.Sid, group.MetaModel.Sid);
  EXPECT_EQ(Play::Latest->Meta().Sid, group.MoreStageModels.at(0).MetaModel.Sid);
}

TEST_F(SongLists, UnlocksASongOnlyForAnAdThatTheServerAccepts) {
  static bool seen;
  ADHelper::Service = [](ADPlacement) -> Task<bool> { co_return seen; };
  server.Do([&] { server.Common().Of<devserver::Locks>().songs = {devserver::Songs().at(3).id}; });
  OpenMainRoom();
  const auto refused = [&](const char* why, size_t requests) {
    Do("tap songList/3/ad");
    EXPECT_TRUE(FramesUntil([&] { return Sent(ApiPaths::STAGE_UNLOCK) == requests; })) << why;
    Do("sleep 0.2");
    EXPECT_TRUE(FindVisible("songList/3/ad")) << why;
  };
  seen = false;
  refused("closed early", 0);
  seen = true;
  server.Fail(ApiPaths::STAGE_UNLOCK, {.code = 50});
  refused("refused", 1);
  Do("gone ToastMessageParent 10; tap songList/3/ad; wait Loading");
  EXPECT_EQ(Play::Latest->Meta().Sid, SongsManager::Instance().CurrentStageModels().at(3)->MetaModel.Sid);
}

TEST_F(SongLists, AsksAgainUntilThereAreSongs) {
  server.Fail("/korvandel/stage/list", {.times = 2, .status = 500});
  LoadScene("MainRoom");
  Do("tap ErrorDialog/cancelButton; gone ErrorDialog; tap ErrorDialog/doneButton; wait songList/0");
}

TEST_F(SongLists, LeadsBackToTheSongsWhereThereAreNoStories) {
  StoriesManager::Instance().mainStoryModels.clear();
  server.Fail("/korvandel/story/list", {.times = 0, .status = 500});
  OpenMainRoom();
  Do("tap storyModeButton; tap ErrorDialog/cancelButton; wait songList/0/songText");
}

TEST_F(SongLists, FindsSongsByNameDifficultyAndHeart) {
  const auto shown = [] { return SongsManager::Instance().CurrentStageModels(); };
  OpenMainRoom();
  const std::string liked = shown().at(1)->MetaModel.Sid;
  Do("tap songList/1/FavoriteButton; wait ErrorTipWithCanvasDialog; tap chips/1");
  ASSERT_TRUE(FramesUntil([&] { return shown().size() == 1; }));
  EXPECT_EQ(shown().at(0)->MetaModel.Sid, liked);
  EXPECT_EQ(Last("/korvandel/favorite/add").body["sids"].Items().size(), 3u);  // with its other versions
  Do("gone ErrorTipWithCanvasDialog; tap songList/0/FavoriteButton; wait ErrorTipWithCanvasDialog; tap chips/0; "
     "tap chips/1; wait notice");

  Do("tap chips/0; tap difficultyButton; tap levels/3; tap DifficultySelector/doneButton; wait difficulties");
  EXPECT_LT(shown().size(), SongsManager::Instance().mainStageModels.size());
  Do("tap searchButton; type searchField NEON");
  ASSERT_TRUE(FramesUntil([&] { return shown().size() == 1; }));
  EXPECT_EQ(shown().at(0)->MetaModel.Title, "Neon Tide");
  Do("type searchField x; wait notice");
  EXPECT_EQ(shown().size(), SongsManager::Instance().mainStageModels.size());
}

TEST_F(SongLists, FollowsTheLinkThatOpenedTheGame) {
  server.Do([&] { server.Common().Of<devserver::Locks>().songs = {devserver::Songs().at(2).id}; });
  ADHelper::Service = [](ADPlacement) -> Task<bool> { co_return true; };
  const std::string open = devserver::Songs().at(1).versions.at(1).sid,
                    locked = devserver::Songs().at(2).versions[0].sid;
  SHHelper::SH = false;
  for (const std::string& sid : {open, locked}) {
    Links::AtLaunch = "local://song?sid=" + sid;
    OpenMainRoom();
    Do("tap LinkedSongDialog/doneButton; wait Loading");
    EXPECT_EQ(Play::Latest->Meta().Sid, sid);
  }
  OpenMainRoom();
  Do("tap shop; gone songList");
  PushManager::Opened("local://song?sid=" + devserver::Songs().at(1).versions[0].sid);
  Do("tap LinkedSongDialog/doneButton; wait ChoiceLevelCanvasDialog");
}

TEST_F(SongLists, GivesTheSongOfTheDayOnce) {
  FreeSong& today = FreeSong::Instance();
  Await(today.Load());
  ASSERT_TRUE(today.Due());
  OpenMainRoom();
  server.Fail("/korvandel/stage/unlocking", {.code = 50});
  Do("tap FreeSongButton; tap FreeSongDialog/doneButton; wait ErrorTipWithCanvasDialog; tap FreeSongDialog/doneButton; "
     "wait Loading");
  EXPECT_EQ(Play::Latest->Meta().Sid, today.Offer->MetaModel.Sid);
  EXPECT_EQ(Last("/korvandel/stage/unlocking").body["reason"], Json("daily_free"));
  EXPECT_FALSE(today.Due());
  OpenMainRoom();
  Do("tap FreeSongButton; wait countDown; tap FreeSongDialog/cancelButton; gone FreeSongDialog");
  server.Later(24 * 60 * 60 * 1000);
  Await(TimeCorrectionManager::FetchServerTimeDeltaAsync());
  Do("tap FreeSongButton; wait FreeSongDialog/doneButton; tap FreeSongDialog/closeButton; gone FreeSongDialog");
}

TEST_F(SongLists, ReturnsToWhatThePlayerLeft) {
  SongList::Seen::Instance().row = 400;  // of a longer list
  OpenMainRoom();
  AppState::Mode = PlayMode::Story;
  OpenMainRoom();
  EXPECT_TRUE(FindVisible("songList/storyText"));
  StoriesManager::Instance().mainStoryModels.at(0)->ChapterModels.clear();
  Do("tap songList/0/play; sleep 0.1");  // a story without songs
  EXPECT_EQ(ActiveScene(), "MainRoom");
}

// --- a row ---

StageModel Stage(std::optional<int> best, PlayType side = PlayType::Bf) {
  StageModel stage;
  stage.MetaModel.PlayTypeValue = static_cast<int>(side);
  stage.Achievement.TopProgress = best;
  stage.Restriction = RestrictionModel{.UnlockStatus = true};
  return stage;
}

TEST_F(SongLists, ARowSumsTheStarsOfItsVersions) {
  const struct {
    StageModel song;
    std::vector<StageModel> versions;
    const char* sum;  // "" for a song that shows its own stars
    int lit;
  } cases[] = {
      {Stage({}), {}, "", 0},
      {Stage(33), {}, "", 0},
      {Stage(34), {}, "", 1},
      {Stage(100), {}, "", 3},
      {Stage(100), {Stage(67), Stage(0)}, "5/9", 1},
      {Stage(0), {Stage(0)}, "0/6", 0},
      {Stage(0), {Stage(34, PlayType::None)}, "1/3", 1},  // no longer played, but its star stays
  };
  auto* row = Open<SongCellView>(Object::Make("canvas"));
  for (const auto& c : cases) {
    auto song = std::make_shared<StageModel>(c.song);
    song->MoreStageModels = c.versions;
    row->Refresh(song);
    const Text sum(row->object.FindBelow("starNumberText"));
    EXPECT_EQ(sum.Active() ? sum.Get() : "", c.sum);
    int lit = 0;
    for (const char* star : {"star0", "star1", "star2"}) {
      const Object shown = row->object.FindBelow(star);
      lit += shown.Active() && shown.GraphicColor().a == 1;
    }
    EXPECT_EQ(lit, c.lit) << c.sum;
  }
}

}  // namespace
}  // namespace game
