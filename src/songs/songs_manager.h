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
  void StageModelUnlocked(const StageModel& stage);                                  // once the server has confirmed it
  void AddSongInModelList(StageModel song);                                          // in front
  void SetStageModelBySid(const std::string& sid, int64_t favorite_ts, bool inner);  // inner: of that version alone

  // What the song list shows.
  const Songs& CurrentStageModels() const;
  std::vector<FilterModel> filterModels;
  std::optional<FilterModel> FreeFilterModel;  // the chosen one
  Task<> SetFilterModel(FilterModel filter);
  void RefreshFavoritesList(const std::vector<std::string>& sids);
  static inline std::function<Task<>()> LoadFavorites = [] { return Task<>(); };  // ends with a refreshed list

  void SetSearchKeyWords(const std::string& keyword);  // in lower case
  bool ListIsSearching() const { return !keyword_.empty(); }
  bool IsCurrentSearchingButNoResult() const { return ListIsSearching() && found_.empty(); }

  std::vector<int> DiffFilter;             // the dialog's working list; it counts once it is published
  Value<std::vector<int>> DiffFilterList;  // the published one
  std::vector<int> UsedFilter;             // the difficulties that there are, ascending
  bool OpenDiffFilter() const { return !DiffFilterList->empty(); }
  void RefreshDiffFilter();  // publishes
  void CleanDiffFilter();

 private:
  Task<bool> Load();
  void UseDifficulty(const StageModel& song);
  void Filter();
  void Search();

  Task<bool> fetching_;
  Songs filtered_, favorites_, found_;
  std::string keyword_;
};

}  // namespace game
