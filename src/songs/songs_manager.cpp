#include "songs/songs_manager.h"

#include "foundation/app_state.h"
#include "foundation/notifications.h"
#include "foundation/preferences.h"
#include "models/replies.h"
#include "net/cacheable_download.h"
#include "platform/data/letters.h"
#include "songs/play.h"

namespace game {
namespace {

const PlayerPrefNormalString recommended{"Songs.RecommendedSids", "[]"};

// The song itself or one of its versions; null when it has none with this id.
StageModel* VersionOf(StageModel& song, const std::string& sid) {
  if (song.MetaModel.Sid == sid) return &song;
  for (StageModel& version : song.MoreStageModels)
    if (version.MetaModel.Sid == sid) return &version;
  return nullptr;
}

template <class Condition>
SongsManager::Songs Only(const SongsManager::Songs& songs, Condition holds) {
  SongsManager::Songs kept;
  std::ranges::copy_if(songs, std::back_inserter(kept), [&](const auto& song) { return holds(*song); });
  return kept;
}

std::vector<int> DifficultiesOf(const StageModel& song) {
  std::vector<int> all{song.MetaModel.CurrentDifficulty()};
  for (const StageModel& version : song.MoreStageModels) all.push_back(version.MetaModel.CurrentDifficulty());
  return all;
}

template <class T>
bool Has(const std::vector<T>& list, const T& item) {
  return std::ranges::find(list, item) != list.end();
}

SongsManager::Songs Of(const FilterModel& filter, const SongsManager::Songs& all,
                       const SongsManager::Songs& favorites) {
  switch (filter.filterType) {
    case FilterModel::Type::Favorite: return favorites;
    case FilterModel::Type::Genre:
      return Only(all, [&](const StageModel& song) { return Has(song.MetaModel.Genres, filter.genre); });
    case FilterModel::Type::Tag: {
      auto songs = Only(all, [&](const StageModel& song) {
        return song.MetaModel.SubMark && song.MetaModel.SubMark->Tag == filter.tag;
      });
      if (filter.tag == SubMarkModel::New)
        std::ranges::stable_sort(songs, std::greater(), [](const auto& song) { return song->MetaModel.CreateTs; });
      return songs;
    }
    default: return all;
  }
}

}  // namespace

Task<bool> SongsManager::Fetch() {
  if (fetching_.Ended()) fetching_ = Load();
  return fetching_;
}

Task<bool> SongsManager::Load() {
  try {
    auto sent = co_await CacheableDownload::GetData<StageListModel>(NetworkHelper::GetRequest("/korvandel/stage/list"),
                                                                    "stage_list");
    if (!sent) throw NoResponseException();
    StageListModel& reply = *sent;
    mainStageModels =
        InOrder(std::move(reply.Items), reply.Recommended, [](const StageModel& song) { return song.MetaModel.Sid; });
    filterModels = std::move(reply.Filters);
    recommended = ToJson(reply.Recommended);
    UsedFilter.clear();
    for (const auto& song : mainStageModels) UseDifficulty(*song);
    Filter();
    hasError = false;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
    hasError = true;
  }
  co_return !hasError;
}

void SongsManager::UseDifficulty(const StageModel& song) {
  for (const int difficulty : DifficultiesOf(song)) {
    const auto place = std::ranges::lower_bound(UsedFilter, difficulty);
    if (place == UsedFilter.end() || *place != difficulty) UsedFilter.insert(place, difficulty);
  }
}

std::shared_ptr<StageModel> SongsManager::Find(const std::string& sid) const {
  for (const auto& song : mainStageModels)
    if (VersionOf(*song, sid)) return song;
  return nullptr;
}

std::vector<std::string> SongsManager::RecommendedSongSids() {
  return ParseJson<std::vector<std::string>>(recommended.Get());
}

SongsManager::Songs SongsManager::RecommendedStageModels() const {
  if (Play::Latest->mode == PlayMode::RoleChallenge || Play::Latest->mode == PlayMode::Adventure) return {};
  const std::string played = Play::Latest->Meta().Sid;
  const auto sids = RecommendedSongSids();
  Songs next = mainStageModels;  // from the one after this on, and first what was never sung to its end
  const auto at = std::ranges::find_if(next, [&](const auto& song) { return VersionOf(*song, played); });
  if (at != next.end()) std::ranges::rotate(next, at + 1);
  std::ranges::stable_partition(next, [](const auto& song) { return song->Achievement.TopProgress.value_or(0) < 100; });
  return Only(next, [&](StageModel& song) { return Has(sids, song.MetaModel.Sid) && !VersionOf(song, played); });
}

void SongsManager::RefreshStageModel(const StageModel& played, const ResultSummary& result) {
  const auto song = Find(played.MetaModel.Sid);
  if (!song) return;
  std::optional<int>& best = VersionOf(*song, played.MetaModel.Sid)->Achievement.TopProgress;
  best = std::max(best.value_or(0), std::min(result.progress, 100));
}

void SongsManager::StageModelUnlocked(const StageModel& stage) {
  if (const auto song = Find(stage.MetaModel.Sid)) MarkUnlocked(*VersionOf(*song, stage.MetaModel.Sid));
}

void SongsManager::AddSongInModelList(StageModel song) {
  UseDifficulty(song);
  mainStageModels.insert(mainStageModels.begin(), std::make_shared<StageModel>(std::move(song)));
  Filter();
}

// --- favourites ---

Task<bool> SongsManager::SetFavorite(std::vector<std::string> sids, bool favorite) {
  const char* path = favorite ? "/korvandel/favorite/add" : "/korvandel/favorite/delete";
  const Json body = Json::Object{{"client_id", NetworkHelper::GetNewClientID()}, {"sids", WriteJson(sids)}};
  try {
    const Json reply = co_await NetworkHelper::TrySimplePostRequestAsync<Json>(path, {}, body);
    if (reply["sids"].Items().empty()) co_return false;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
    co_return false;
  }
  for (const std::string& sid : sids)
    if (const auto song = Find(sid)) VersionOf(*song, sid)->FavoriteTs = favorite ? AppState::ServerTime() : 0;
  FavoritesChanged();
  co_return true;
}

Task<> SongsManager::LoadFavorites() {
  try {
    const auto reply = co_await NetworkHelper::SimpleGetRequestAsync<Json>("/korvandel/favorite/list");
    if (reply.Status != 1 || !reply.Data || !(*reply.Data)["items"].IsArray()) co_return;
    std::vector<std::string> sids;
    for (const Json& song : (*reply.Data)["items"].Items()) sids.push_back(song["stage"]["sid"].String());
    RefreshFavoritesList(sids);
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

void SongsManager::RefreshFavoritesList(const std::vector<std::string>& sids) {
  favorites_.clear();
  for (const std::string& sid : sids)
    if (const auto song = Find(sid); song && !Has(favorites_, song)) favorites_.push_back(song);
}

// --- what the song list shows ---

const SongsManager::Songs& SongsManager::CurrentStageModels() const {
  if (!ListIsSearching()) return filtered_;
  return found_.empty() ? mainStageModels : found_;
}

void SongsManager::Filter() {
  filtered_ = Of(FreeFilterModel.value_or(FilterModel()), mainStageModels, favorites_);
  const std::vector<int>& wanted = Difficulties;
  if (!wanted.empty())
    filtered_ = Only(filtered_, [&](const StageModel& song) {
      return std::ranges::any_of(DifficultiesOf(song), [&](int difficulty) { return Has(wanted, difficulty); });
    });
  Search();
}

void SongsManager::Search() {
  found_ = keyword_.empty() ? Songs() : Only(mainStageModels, [this](const StageModel& song) {
    return LowerCase(song.MetaModel.Title + '\n' + song.MetaModel.Artist).find(keyword_) != std::string::npos;
  });
}

Task<> SongsManager::SetFilterModel(FilterModel filter) {
  FreeFilterModel = filter;
  if (filter.filterType == FilterModel::Type::Favorite) co_await LoadFavorites();
  if (FreeFilterModel->id != filter.id) co_return;  // another one was chosen meanwhile
  Filter();
  NotificationCenter::FilterOrSearchStatusChanged();
}

Task<> SongsManager::RenewFavorites() {
  if (!FreeFilterModel || FreeFilterModel->filterType != FilterModel::Type::Favorite) co_return;
  const Songs before = favorites_;
  co_await LoadFavorites();
  if (favorites_ == before) co_return;  // the list stays where it is
  Filter();
  NotificationCenter::FilterOrSearchStatusChanged();
}

void SongsManager::SetSearchKeyWords(const std::string& keyword) {
  keyword_ = keyword;
  Search();
  NotificationCenter::FilterOrSearchStatusChanged();
}

void SongsManager::SetDifficulties(std::vector<int> difficulties) {
  if (std::ranges::is_permutation(difficulties, Difficulties.Get())) return;
  Difficulties = std::move(difficulties);
  Filter();
  NotificationCenter::FilterOrSearchStatusChanged();
}

}  // namespace game
