#pragma once
// The adventure, as the server describes it: chapters of sections, each section a song.

#include <algorithm>
#include <map>

#include "models/reward.h"
#include "models/stage.h"

namespace game {

// What happens before or after a section: a still picture with a sentence.
struct AdventureScene {
  CoverModel Picture;
  std::string Caption;
  void Json(platform::JsonFields& f);
};

struct AdventureSection {  // a section
  std::string SectionId;
  StageMetaModel Stage;
  CoverModel Cover;                    // its mark on the way through the chapter
  std::string I18NKey, StartText;      // of the button that starts it: a key of the texts, else the text itself
  std::vector<std::string> I18NWords;  // what the text of that key is filled with
  RemoteLocationModel BeginAnimation, EndAnimation;  // videos
  std::optional<AdventureScene> Before, After;

  RemoteLocationModel StageBundle() const {
    return Stage.GameConfig ? Stage.GameConfig->CurrentAsset() : RemoteLocationModel();
  }
  void Json(platform::JsonFields& f);
};

struct AdventureChapter {
  std::string ChapterId, Title;
  CoverModel Cover;
  std::vector<AdventureSection> Sections;
  game::Rewards Rewards;  // for the whole chapter

  const AdventureSection* Section(int number) const {  // null when there is none
    return number >= 1 && number <= int(Sections.size()) ? &Sections[size_t(number - 1)] : nullptr;
  }
  void Json(platform::JsonFields& f);
};

// GET /korvandel/adventure/info
struct AdventureModel {
  std::map<std::string, AdventureChapter> Chapters;  // by number; a missing one doesn't exist
  void Json(platform::JsonFields& f);
};

}  // namespace game
