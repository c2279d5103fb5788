/*
 * Builds a play from a song, a story, an adventure section or a challenge, and sums up its
 * results. The constructors for stories and adventures read Latest to carry results or gains over,
 * so a play has to be built before Begin puts it in Latest's place. Loaded assets and gains are
 * shared pointers: copies of a play work on the same ones.
 */
#include "songs/play.h"

#include <algorithm>
#include <charconv>

#include "foundation/app_state.h"
#include "platform/data/digest.h"
#include "songs/audio_player.h"

namespace game {

constexpr int kChallengeHp = 5;

std::shared_ptr<Play> Play::Latest = std::make_shared<Play>();

void Play::Begin(Play play) {
  AppState::Mode = play.mode;
  // Screens that hold the former play keep it alive; Latest just points elsewhere from now on.
  Latest = std::make_shared<Play>(std::move(play));
}

std::string ToReportString(PlayMode mode) {
  switch (mode) {  // without a default: a new mode that is missing here doesn't compile
    case PlayMode::Stage: break;
    case PlayMode::Story: return "story";
    case PlayMode::Adventure: return "adventure";
    case PlayMode::RoleChallenge: return "role_challenge";
    case PlayMode::MatchOffline: return "match_offline";
    case PlayMode::MatchOnline: return "match_online";
    case PlayMode::PrivateRoom: return "private_room";
    case PlayMode::Arena: return "arena";
    case PlayMode::BossFight: return "boss_fight";
    case PlayMode::WorldBoss: return "world_boss";
    case PlayMode::TeamVS: return "team_vs";
    case PlayMode::Trial: return "trial";
  }
  return "free";
}

Play::Play(StageModel group, std::string sid)
    : stage(group.SelectForSid(sid)), song(std::move(group)), id(PlainRandomId()) {}

Play::Play(StoryModel whole, std::string sid) : mode(PlayMode::Story), story(std::move(whole)), id(PlainRandomId()) {
  if (const ChapterModel* now = story->ChapterModelForSid(sid)) {
    stage = now->Stage;
    before.film = now->BeginAnimation;
    after.film = now->EndAnimation;
  }
  const auto songs = story->ChildStages();
  // The first song starts the story anew, so nothing is carried over for it.
  const bool goes_on = !songs.empty() && songs.front()->MetaModel.Sid != sid;
  if (!goes_on || !Latest->story || Latest->story->StoryID != story->StoryID) return;
  results = Latest->results;
  gains = Latest->gains;
  std::erase_if(results, [&](const ResultSummary& earlier) { return earlier.sid == sid; });  // played again
}

Play::Play(AdventureChapter whole, int number)
    : mode(PlayMode::Adventure), chapter(std::move(whole)), section(number), id(PlainRandomId()) {
  const AdventureSection* here = Section();
  if (!here) return;
  const auto& before_it = Latest->chapter;
  // Section 1 starts with gains of its own; a later one shares those of the latest play if that
  // was in the same chapter.
  if (number > 1 && before_it && before_it->ChapterId == chapter->ChapterId) gains = Latest->gains;
  stage.emplace().MetaModel = here->Stage;
  before = {.film = here->BeginAnimation, .picture = here->Before};
  after = {.film = here->EndAnimation, .picture = here->After};
}

// The sid is read for the delegated constructor before the body moves the challenge away.
Play::Play(StageModel song, SingerChallenge whole) : Play(std::move(song), whole.about.Sid) {
  mode = PlayMode::RoleChallenge;
  challenge = std::move(whole);
}

Play Play::Again() const {
  Play again = *this;
  // The new id keeps the two results apart, while assets and gains stay shared with the first
  // play.
  again.id = PlainRandomId();
  std::erase_if(again.results, [&](const ResultSummary& earlier) { return earlier.sid == Meta().Sid; });
  return again;
}

const StageModel* Play::Next() const { return story ? story->NextStageModelForSid(Meta().Sid) : nullptr; }

const AdventureSection* Play::Section() const { return chapter ? chapter->Section(section) : nullptr; }

bool Play::Passed() const {
  // In a story the last result may still be that of the song before, so its sid has to match.
  return !results.empty() && results.back().sid == Meta().Sid && results.back().progress >= 100;
}

float Play::Length() const { return PlayFinishDuration(Meta().Duration, assets->chart.TotalTime, assets->music); }

void Play::GiveHp(const std::string& bonus) {
  extra_hp.clear();
  // A challenge ignores the stage's hp: with 2 bought it gives 5 + 2 = 7.
  hp = challenge ? kChallengeHp + challenge->bought_hp : Meta().Hp;
  if (challenge) extra_hp["role_challenge_ad_extra_hp"] = challenge->bought_hp;
  int extra = 0;
  const auto [end, error] = std::from_chars(bonus.data(), bonus.data() + bonus.size(), extra);
  // The whole text must be a number: "3" adds 3, while "3x" and an empty text leave hp as it is.
  if (error != std::errc() || end != bonus.data() + bonus.size()) return;
  hp += extra;
  extra_hp["ab_extra_hp"] = extra;
}

ResultSummary Play::Total() const {
  ResultSummary total;
  total.allCombo = !results.empty();
  for (const ResultSummary& one : results) {
    total.perfect += one.perfect;
    total.great += one.great;
    total.good += one.good;
    total.miss += one.miss;
    total.blood += one.blood;
    total.score += one.score;
    total.maxCombo += one.maxCombo;
    total.allCombo = total.allCombo && one.allCombo;
    total.nodeCount += one.nodeCount;
    total.maxScore += one.maxScore;
    total.topStar += one.topStar;
    // A sum, not a mean: two songs at 100 give 200.
    total.progress += one.progress;
    total.clickCount += one.clickCount;
  }
  return total;
}

int Play::StoryProgress() const {
  const size_t songs = story ? story->ChapterModels.size() : 0;
  if (results.empty() || songs == 0) return 0;
  // A last song broken off isn't counted: 3 results of 4 songs, the last at 40, give 2 * 100 / 4 =
  // 50.
  const size_t done = results.size() - (results.back().progress < 100 ? 1 : 0);
  return static_cast<int>(done * 100 / songs);
}

}  // namespace game
