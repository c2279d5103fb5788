#pragma once
// The songs of the server, and what of them the song list shows: a filter, difficulties, or a search.
//
//   if (!co_await SongsManager::Instance().Fetch()) ShowRetry();
//
// NotificationCenter::FilterOrSearchStatusChanged tells every change of what is shown.

#include "models/result.h"
#include "models/stage.h"
#include "songs/catalogue.h"

namespace game {

class SongsManager : public Singleton<SongsManager> {
 public:
  using Songs = Records<StageModel>;

  Songs mainStageModels;  // all, the recommended ones in front
  Task<bool> Fetch();     // false on failure, and the present songs stay; a second call joins the first
  bool hasError = false;  // of the last fetch

  std::shared_ptr<StageModel> Find(const std::string& sid) const;  // the song that has this version; none when absent
  static std::vector<std::string> RecommendedSongSids();
  Songs RecommendedStageModels() const;  // to offer after a play

  void RefreshStageModel(const StageModel& played, const ResultSummary& result);
  void StageModelUnlocked(const StageModel& stage);  // once the server has confirmed it
  void AddSongInModelList(StageModel song);          // in front

  // Favourites live on the server. False when it didn't take the change; what it took is kept though the screen is gone.
  Task<bool> SetFavorite(std::vector<std::string> sids, bool favorite);
  Signal<> FavoritesChanged;

  // What the song list shows.
  const Songs& CurrentStageModels() const;
  std::vector<FilterModel> filterModels;
  std::optional<FilterModel> FreeFilterModel;  // the chosen one
  Task<> SetFilterModel(FilterModel filter);
  void RefreshFavoritesList(const std::vector<std::string>& sids);
  Task<> RenewFavorites();  // they have changed elsewhere than in the list, which may show them

  void SetSearchKeyWords(const std::string& keyword);  // in lower case
  bool ListIsSearching() const { return !keyword_.empty(); }
  bool IsCurrentSearchingButNoResult() const { return ListIsSearching() && found_.empty(); }

  std::vector<int> UsedFilter;           // the difficulties that there are, ascending
  Value<std::vector<int>> Difficulties;  // only songs with one of these; all when it is empty
  void SetDifficulties(std::vector<int> difficulties);

 private:
  Task<bool> Load();
  Task<> LoadFavorites();
  void UseDifficulty(const StageModel& song);
  void Filter();
  void Search();

  Task<bool> fetching_;
  Songs filtered_, favorites_, found_;
  std::string keyword_;
};

}  // namespace game
