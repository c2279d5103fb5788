#pragma once
// The home page's list of songs or stories. Every free play and every story begins here.

#include <memory>

#include "foundation/singleton.h"
#include "models/stage.h"
#include "platform/ui/list.h"
#include "solo/song_filters.h"

namespace game {

class SongList : public View {
 public:
  using Song = std::shared_ptr<StageModel>;
  using Story = std::shared_ptr<StoryModel>;

  void ShowMode(bool free);  // songs, or stories; loads them first when they are not there

  // As if its row was tapped: what is locked asks for an advertisement first.
  void DealCellSelected(Song song);
  Task<> DealStoryCellSelected(Story story, std::string sid);

  struct Seen : Singleton<Seen> {
    int row = 0;  // where the next visit begins: 0 on top, then the rows
  };

  Value<float> atTop = 1;  // falls to 0 when the list is scrolled: what lies over its stage makes way

  static void ShowPlayRoom(const StageModel& group, const std::string& sid);
  static void ShowStoryRoom(const StoryModel& story, const std::string& sid);

 private:
  void Created() override;
  Task<> Start() override;
  void Frame() override;

  Task<> Load();
  void LoadUIData();
  void PlaceTopView(float offset);
  float Docked() const;  // the offset from which on the headings stand still
  int Banners() const { return freeTryMode && entryModel ? 1 : 0; }
  int CountRows() const;
  const char* Notice() const;  // why there is nothing to see, or not what was asked for
  View* FillRow(int row);

  List songList = ui("songList");
  Object backdrop = ui("backdrop"), topView = ui("topView"), veil = ui("veil"), shelf = ui("shelf");
  Object loadingObj = ui("loadingObj"), storyLight = ui("storyLight");
  SongFilters* filters = Open<SongFilters>(ui("filters"));
  Text notice = ui("notice");
  Button freePlayButton = ui("freePlayButton"), storyModeButton = ui("storyModeButton");
  Button scrollToUpButton = ui("scrollToUpButton");

  bool freeTryMode = true;
  std::optional<EntryModel> entryModel;  // the banner of the present filter
  Task<> loading_;
};

}  // namespace game
