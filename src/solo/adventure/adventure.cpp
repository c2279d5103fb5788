#include "solo/adventure/adventure.h"

#include "content/play_room_bundles.h"
#include "foundation/hooks.h"
#include "foundation/sounds.h"
#include "net/app_config_manager.h"
#include "net/network_helper.h"
#include "platform/data/files.h"
#include "playroom/next_scene.h"
#include "playroom/road.h"
#include "shell/boot.h"
#include "shell/scene_helper.h"
#include "shell/screen_wipe.h"
#include "shell/user_name_manager.h"
#include "shell/user_profile_manager.h"
#include "songs/adventure_files.h"
#include "songs/song_files.h"

namespace game {
namespace {

constexpr int kAround = 5;  // chapters that come along on each side

// The first section is there before the player asks for it, unless the device is nearly full.
const BootStep kPrepare(BootPhase::Player, [] {
  if (FreeSpaceMB() >= AssetCacheConfig::Now().CheckSpaceNum) Adventure::Instance().Prepare();
  return Task<>();
});

}  // namespace

Adventure::Adventure() {
  const auto follow = [this] {
    const auto& profile = UserProfileManager::Instance().Profile;
    if (profile && profile->advProgress) Place = *profile->advProgress;
  };
  follow();
  UserProfileManager::Instance().ProfileFetched.Subscribe(this, follow);
}

const AdventureSection* Adventure::Section() const {
  const Chapter chapter = Known(Place.ChapterIndex);
  return chapter ? chapter->Section(Place.SectionIndex) : nullptr;
}

const AdventureSection* Adventure::Setting() const {
  if (const AdventureSection* section = Section()) return section;
  const Chapter before = Known(Place.ChapterIndex - 1);
  return before && !before->Sections.empty() ? &before->Sections.back() : nullptr;
}

// --- chapters ---

int Adventure::First() { return AppConfigManager::Plain() ? 10001 : 1; }

Adventure::Chapter Adventure::Known(int number) const {
  const auto found = chapters_.find(number);
  return found == chapters_.end() ? nullptr : found->second;
}

Task<Adventure::Chapter> Adventure::Find(int number) {
  if (!Known(number)) co_await Fetch(number, kAround);
  co_return Known(number);
}

// False when the server did not answer.
Task<bool> Adventure::Fetch(int centre, int around) {
  std::string wanted;
  const int last = centre + around;
  for (int number = std::max(First(), centre - around); number <= last; ++number)
    if (!Known(number)) wanted += (wanted.empty() ? "" : ",") + std::to_string(number);
  if (wanted.empty()) co_return true;

  std::optional<AdventureModel> reply;
  try {
    const auto request = NetworkHelper::GetRequest("/korvandel/adventure/info", {{"chapter_ids", wanted}});
    reply = co_await NetworkHelper::DataInResponseAsync<AdventureModel>((co_await NetworkHelper::Send(request)).body);
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  if (reply)
    for (auto& [number, chapter] : reply->Chapters)
      chapters_.emplace(std::atoi(number.c_str()), std::make_shared<AdventureChapter>(std::move(chapter)));
  if (chapters_.empty()) co_return reply.has_value();
  const int highest = chapters_.rbegin()->first;
  if (!reply || highest < last) end_ = highest + 1;
  else if (end_ <= highest) end_ = INT_MAX;
  co_return reply.has_value();
}

// --- a section ---

Task<bool> Adventure::Prepare() {
  const std::pair place(Place.ChapterIndex, Place.SectionIndex);
  if (place.first < First()) co_return false;
  if (place == prepared_) co_return true;
  if (!Known(place.first) && !co_await Fetch(place.first, kAround)) co_return false;
  if (const AdventureSection* setting = Setting()) {
    try {
      const AdventureSection section = *setting;
      co_await AdventureFiles::Bring(section);
      Bpm = (co_await FetchBPMAsync(section.Stage, {}, true)).Bpm;
      SoundManager& sounds = SoundManager::Instance();
      sounds.advBGMPath = co_await FetchBPMDAsync(section.Stage, {}, true);
      sounds.advAudioBGM.SetClip({});
    } catch (const std::exception&) {
      ReportError(std::current_exception());
      co_return false;
    }
  }
  prepared_ = place;
  co_return true;
}

void Adventure::Report(const Play& play) {
  const AdventureSection* section = play.Section();
  const bool last = section && section == &play.chapter->Sections.back();
  int chapter = Place.ChapterIndex;  // he may stand farther by now
  for (const auto& [number, known] : chapters_)
    if (known->ChapterId == play.chapter->ChapterId) chapter = number;
  Result = std::make_shared<SingleplayerResultReporter>(
      Json::Object{{"adventure", Json::Object{{"chapter_id", chapter},
                                              {"section_id", play.section},
                                              {"clear", last && play.Passed()},
                                              {"final", play.chapter->Sections.size()}}}});
  Reported = Tell(play.Passed());
}

// A lost section changes nothing, so it need not hold up the player.
Task<bool> Adventure::Tell(bool passed) {
  const auto result = Result;
  for (bool told = false;;) {
    if (!told) {
      co_await SingleplayerResultReporter::ReportResult(result);
      told = !result->Waits;
    }
    if (told && co_await UserNameManager::Instance().GetProfileModel(true)) break;
    if (!passed || !co_await Prompt::Retry({})) co_return false;
  }
  if (passed) co_await AdventureFiles::TakeNext();
  co_return true;
}

// --- the road through a chapter ---

namespace {

// After the last section comes the next chapter.
Task<> BringNextSection(std::shared_ptr<Play> play, std::stop_token) {
  if (const AdventureSection* next = play->chapter->Section(play->section + 1))
    co_return co_await AdventureFiles::BringNext(*next);
  const auto chapter = co_await Adventure::Instance().Find(Adventure::Instance().Place.ChapterIndex + 1);
  if (chapter && chapter->Section(1)) co_await AdventureFiles::BringNext(*chapter->Section(1));
}

void GoHome() {
  ScreenWipeManager::Instance().FadeIn([] { LeaveBy(SceneHelper::ShowMainList); });
}

Task<> GoOn(std::shared_ptr<Play> play) {
  if (!play->Passed()) co_return Road::AfterAd(*play, GoHome);
  {
    const Scope mask = Prompt::LoadingMask();
    if (!co_await Adventure::Instance().Reported) co_return GoHome();
  }
  const int next = play->section + 1;
  if (!play->chapter->Section(next)) co_return Road::AfterAd(*play, SceneHelper::ShowAdvResultRoom);
  const auto way = [chapter = *play->chapter, next] {
    SceneHelper::TryShowPlayRoomWithLoading(chapter, next, SceneHelper::playRoomRefer);
  };
  AppConfigManager::IsStoryInternalADNeeded() ? Road::AfterAd(*play, way) : LeaveBy(way);
}

const Road kAdventure{PlayMode::Adventure, BringNextSection, [](auto play) { Adventure::Instance().Report(*play); },
                      GoOn};

}  // namespace
}  // namespace game
