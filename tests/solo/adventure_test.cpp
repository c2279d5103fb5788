// The road through the adventure, against the local server. The songs themselves are not sung.

#include "solo/adventure/adventure.h"
#include "foundation/app_state.h"

#include "content/play_room_bundles.h"
#include "devserver/adventure.h"
#include "net/udid_manager.h"
#include "platform/data/files.h"
#include "playroom/road.h"
#include "shell/user_profile_manager.h"
#include "songs/adventure_files.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class TheAdventure : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    Await(UDIDManager::TryFetchAsync());
    StandAt(1, 1);
    ASSERT_TRUE(Await(Adventure::Instance().Find(1)));
  }
  void TearDown() override {
    LocalGame::TearDown();
    AdventureFiles::Clean();
  }
  void StandAt(int chapter, int section) {
    server.Do([&] {
      server.Account(UDIDManager::AUID()).Of<devserver::AdventurePlace>() = {.chapter = chapter, .section = section};
    });
    Await(UserProfileManager::Instance().FetchUserProfileAsync());
  }
  static const AdventureSection& Section(int number) { return *Adventure::Instance().Known(1)->Section(number); }
  size_t Downloads() { return server.Served("/content/*").size(); }
};

TEST_F(TheAdventure, GoesOnOnlyAfterASongThatWasSungToItsEnd) {
  const struct {
    const char* what;
    int section, progress, hearts;
    const char* scene;
    AdventureProgress place;
    size_t prizes;
    AdventureProgress by_now = {};  // where he stands at the end of the song; none: where he began it
  } cases[] = {{"lost", 1, 60, 0, "MainRoom", {1, 1}, 0},
               {"won again, as the first time was told late", 1, 100, 30, "VideoRoom", {1, 2}, 0, {1, 2}},
               {"won the last one again", 5, 100, 30, "AdventureEndRoom", {2, 1}, 0, {2, 1}},
               {"left", 1, 60, 30, "MainRoom", {1, 1}, 0},
               {"won", 1, 100, 30, "VideoRoom", {1, 2}, 0},
               {"won the last one", 5, 100, 30, "AdventureEndRoom", {2, 1}, 2}};
  for (const auto& c : cases) {
    SCOPED_TRACE(c.what);
    StandAt(1, c.section);
    AdventureChapter chapter = *Adventure::Instance().Known(1);
    chapter.Sections.back().Stage = chapter.Sections.front().Stage;  // a song may come twice
    const std::string sid = chapter.Section(c.section)->Stage.Sid;
    Play::Begin({chapter, c.section});
    if (c.by_now.ChapterIndex > 0) StandAt(c.by_now.ChapterIndex, c.by_now.SectionIndex);
    const auto play = Play::Latest;
    play->results.push_back({.sid = sid, .blood = c.hearts, .score = 900, .progress = c.progress});
    Road::Of(PlayMode::Adventure).ended(play);
    Road::Of(PlayMode::Adventure).go_on(play);
    const AdventureProgress& place = Adventure::Instance().Place;
    ASSERT_TRUE(FramesUntil([&] {
      return ActiveScene() == c.scene && place.ChapterIndex == c.place.ChapterIndex &&
             place.SectionIndex == c.place.SectionIndex;
    }));
    EXPECT_EQ(Adventure::Instance().Result->Rewards.size(), c.prizes);
    const Json told = Last("/korvandel/result/report").body["adventure"];
    EXPECT_EQ(told["chapter_id"], Json(1));
    EXPECT_EQ(told["section_id"], Json(c.section));
    if (c.section == 1 && c.progress == 100) EXPECT_EQ(Play::Latest->Meta().Sid, Section(2).Stage.Sid);
  }
}

TEST_F(TheAdventure, KnowsItsChaptersAsFarAsTheServerTells) {
  const Adventure& adventure = Adventure::Instance();
  EXPECT_EQ(adventure.End(), 3);
  EXPECT_FALSE(Await(Adventure::Instance().Find(3)));
  StandAt(3, 1);
  EXPECT_TRUE(Await(Adventure::Instance().Prepare()));
  EXPECT_FALSE(adventure.Section());
  EXPECT_EQ(adventure.Setting(), &adventure.Known(2)->Sections.back());
}

TEST_F(TheAdventure, BringsTheNextSectionWhileOneIsSung) {
  Await(AdventureFiles::Bring(Section(1)));
  Await(AdventureFiles::BringNext(Section(2)));
  const size_t before = Downloads();
  Await(AdventureFiles::TakeNext());
  Await(AdventureFiles::Bring(Section(2)));
  EXPECT_EQ(Downloads(), before);
  EXPECT_FALSE(FileExists(AdventureFiles::Path(Section(1).Stage.BeatmapData)));

  DeleteFile(AdventureFiles::Path(Section(2).Stage.Beatmap));
  Await(AdventureFiles::Bring(Section(2)));
  EXPECT_EQ(Downloads(), before + 1);
  EXPECT_THROW(AdventureFiles::Path({"http://host/file", "../../server.db"}), std::invalid_argument);
}

TEST_F(TheAdventure, GivesWayToOtherPlaysWhenSpaceIsScarce) {
  Await(AdventureFiles::Bring(Section(1)));
  for (const PlayMode next : {PlayMode::Adventure, PlayMode::Stage}) {
    AppState::Mode = next;
    Await(SimpleAssetBundleManager::TryClean({.CheckSpaceNum = INT_MAX}));
    EXPECT_EQ(FileExists(AdventureFiles::Path(Section(1).Stage.Beatmap)), next == PlayMode::Adventure);
  }
}

}  // namespace
}  // namespace game
