#pragma once
// What narrows the song list: a search, the server's filters, difficulties. It changes SongsManager; the list listens.

#include "platform/tree/view.h"
#include "platform/ui/controls.h"
#include "platform/ui/scroll.h"

namespace game {

class SongFilters : public View {
 public:
  void Refresh();  // after the songs have come, and after each change

 private:
  void Created() override;
  void OpenSearch(bool open);
  void Search(const std::string& text);
  Task<> Choose(int index);
  void ShowDifficulties(const std::vector<int>& difficulties);

  Button searchButton = ui("searchButton"), difficultyButton = ui("difficultyButton");
  Object searchBox = ui("searchBox");
  TextInput searchField = ui("searchField");
  Button searchClose = ui("searchClose"), searchClear = ui("searchClear");
  Scroll filters = ui("filters");
  Object chips = ui("chips");
  Button difficulties = ui("difficulties");  // the chosen ones; a tap clears them
  Object badges = ui("badges");
};

}  // namespace game
