#include "songs/songs_manager.h"

#include "foundation/notifications.h"
#include "net/udid_manager.h"
#include "songs/play.h"
#include "songs/stories_manager.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

StageModel Song(const std::string& sid, const std::string& title = "", int difficulty = 1, int tag = 0) {
  StageModel song;
  song.MetaModel = {.Sid = sid, .Title = title, .Difficulty = difficulty, .CreateTs = std::stoi("0" + sid)};
  if (tag) song.MetaModel.SubMark = SubMarkModel{tag};
  return song;
}

std::string Sids(const SongsManager::Songs& songs) {
  std::string sids;
  for (const auto& song : songs) sids += song->MetaModel.Sid + " ";
  return sids;
}

class Catalogue : public LocalGame {
 protected:
  SongsManager& songs = SongsManager::Instance();
};

TEST_F(Catalogue, PutsRecommendedSongsInFront) {
  const auto id = [](const StageModel& song) { return song.MetaModel.Sid; };
  EXPECT_EQ(Sids(InOrder<StageModel>({Song("1"), Song("2"), Song("3"), Song("4"), Song("5")}, {"4", "2"}, id)),
            "4 2 1 3 5 ");
}

TEST_F(Catalogue, OutlivesAFailedFetch) {
  Await(UDIDManager::TryFetchAsync());
  ASSERT_TRUE(Await(songs.Fetch()));
  const size_t count = songs.mainStageModels.size();
  EXPECT_GT(count, 0u);
  server.Fail(ApiPaths::STAGE_LIST, {.code = 3});
  EXPECT_FALSE(Await(songs.Fetch()));
  EXPECT_TRUE(songs.hasError);
  EXPECT_EQ(songs.CurrentStageModels().size(), count);
  EXPECT_TRUE(Await(songs.Fetch()));
  EXPECT_FALSE(songs.hasError);
}

TEST_F(Catalogue, ShowsWhatIsChosen) {
  for (const StageModel& song : {Song("3", "Night Bus", 2, SubMarkModel::New), Song("2", "Tidal", 1),
                                 Song("4", "Neon Night", 1, SubMarkModel::New)})
    songs.AddSongInModelList(song);
  EXPECT_EQ(songs.UsedFilter, (std::vector{1, 2}));
  int told = 0;
  const Scope listen = NotificationCenter::FilterOrSearchStatusChanged.Subscribe([&] { ++told; });
  server.Fail("/korvandel/favorite/list", {.times = 0, .status = 500});  // then the known ones stay
  songs.RefreshFavoritesList({"2", "none", "3", "2"});

  const FilterModel all{.id = "all"},
      fresh{.id = "new", .filterType = FilterModel::Type::Tag, .tag = SubMarkModel::New},
      liked{.id = "liked", .filterType = FilterModel::Type::Favorite};
  struct Case {
    FilterModel filter;
    std::vector<int> difficulties;
    const char *keyword, *shown;
  };
  for (const auto& [filter, difficulties, keyword, shown] : std::vector<Case>{{all, {}, "", "4 2 3 "},
                                                                              {fresh, {}, "", "4 3 "},
                                                                              {liked, {}, "", "2 3 "},
                                                                              {liked, {2}, "", "3 "},
                                                                              {all, {5}, "", ""},
                                                                              {fresh, {1}, "night", "4 3 "},
                                                                              {fresh, {1}, "nothing", "4 2 3 "}}) {
    Await(songs.SetFilterModel(filter));
    songs.SetDifficulties(difficulties);
    songs.SetSearchKeyWords(keyword);
    EXPECT_EQ(Sids(songs.CurrentStageModels()), shown) << filter.id << " " << keyword;
  }
  EXPECT_EQ(told, 2 * 7 + 3);
  EXPECT_TRUE(songs.IsCurrentSearchingButNoResult());
}

TEST_F(Catalogue, TakesResultsAndUnlocks) {
  StageModel group = Song("easy");
  group.MoreStageModels = {Song("hard")};
  group.MoreStageModels[0].Restriction = RestrictionModel{.UnlockType = RestrictionModel::Ad};
  songs.AddSongInModelList(group);
  const StageModel& hard = songs.mainStageModels[0]->MoreStageModels[0];
  for (const auto& [progress, best] : {std::pair(60, 60), {40, 60}, {110, 100}}) {
    songs.RefreshStageModel(hard, {.progress = progress});
    EXPECT_EQ(hard.Achievement.TopProgress, best);
  }
  songs.StageModelUnlocked(Song("hard"));
  EXPECT_FALSE(hard.Restriction->Locked());
  EXPECT_FALSE(songs.mainStageModels[0]->Restriction);

  auto& stories = StoriesManager::Instance().mainStoryModels;
  stories.push_back(std::make_shared<StoryModel>(StoryModel{.ChapterModels = {{.Stage = Song("hard")}}}));
  StoriesManager::Instance().StageModelUnlocked(Song("hard"));
  EXPECT_TRUE(stories[0]->ChapterModels[0].Stage.Restriction->UnlockStatus);
}

}  // namespace
}  // namespace game
