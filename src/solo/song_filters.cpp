#include "solo/song_filters.h"

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/scopes.h"
#include "foundation/sounds.h"
#include "platform/data/letters.h"
#include "platform/tree/tween.h"
#include "shell/widgets/difficulty.h"
#include "songs/songs_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr float kFieldWidth = 896, kClosedWidth = 96;
constexpr size_t kMostDifficulties = 3;

SongsManager& Songs() { return SongsManager::Instance(); }

// --- the difficulties to choose from ---

class DifficultySelector : public BaseDialog {
  std::vector<int> chosen_ = Songs().Difficulties;
  Object levels = ui("levels");

  void Created() override {
    for (const int difficulty : Songs().UsedFilter) {
      const Object cell = MakeLayout("DifficultyChoice", levels);
      cell.SetName(std::to_string(difficulty));
      cell.FindBelow("DifficultyBadge").Add<DifficultyBadge>()->Refresh(difficulty);
      Button(cell).OnClick([=, this] { Toggle(difficulty); });
    }
    Mark();
    SetTitle(I18N::Text("difficulty_title"));
    SetMessage(I18N::Text("difficulty_message"));
    doneButton.SetCaption(I18N::Text("difficulty_show"));
    cancelButton.SetCaption(I18N::Text("difficulty_clear"));
    cancelButton.SetClick([this] {
      chosen_.clear();
      Mark();
    });
    closeButton.SetClick([this] { DismissWithCancelSE(); });
    doneButton.SetClick([this] {
      Songs().SetDifficulties(chosen_);
      DismissWithOKSE();
    });
  }

  void Toggle(int difficulty) {
    if (std::erase(chosen_, difficulty) == 0 && chosen_.size() < kMostDifficulties) {
      chosen_.push_back(difficulty);
      Tracker::Send("v2_home_other", "difficulty_select");
    }
    Mark();
  }
  void Mark() {
    for (const Object& cell : levels.Children()) {
      const bool on = std::ranges::count(chosen_, std::stoi(cell.Name())) > 0;
      cell.Find("ring").SetActive(on);
      cell.Find("DifficultyBadge").SetAlpha(on || chosen_.size() < kMostDifficulties ? 1 : 0.4f);
    }
  }
};

}  // namespace

void SongFilters::Created() {
  searchButton.OnClick([this] {
    Tracker::Send("home_main", "open_search_bar");
    Tracker::Send("v2_home_other", "click_search_bar");
    OpenSearch(true);
  });
  searchClose.OnClick([this] { OpenSearch(false); });
  searchClear.OnClick([this] {
    searchField.SetValue("");
    searchField.Focus();
  });
  searchField.OnChange([this](const std::string& text) { Search(text); });
  difficultyButton.OnClick([] {
    Tracker::Send("v2_home_other", "click_difficulty_window");
    DialogManager::GetDialog<DifficultySelector>()->Show();
  });
  difficulties.OnClick([] { Songs().SetDifficulties({}); });
  Songs().Difficulties.Subscribe(this, [this](const auto& chosen) { ShowDifficulties(chosen); });
}

// --- search ---

void SongFilters::OpenSearch(bool open) {
  searchButton.SetActive(!open);
  searchClose.SetActive(open);
  searchBox.SetActive(true);
  KillTweens(searchBox);
  if (!open) searchField.SetValue("");
  SizeTo(searchBox, {open ? kFieldWidth : kClosedWidth, searchBox.Size().y}, 0.24, Ease::InOutQuad).OnEnd([=, this] {
    if (open) searchField.Focus();
    else searchBox.SetActive(false);
  });
}

void SongFilters::Search(const std::string& text) {
  searchClear.SetActive(!text.empty());
  Songs().SetSearchKeyWords(LowerCase(text));
}

// --- filters ---

void SongFilters::Refresh() {
  const auto& models = Songs().filterModels;
  std::string current = models.empty() ? "" : models[0].id;
  if (Songs().FreeFilterModel) current = Songs().FreeFilterModel->id;
  while (chips.ChildCount() > static_cast<int>(models.size())) chips.Child(-1 + chips.ChildCount()).Destroy();
  for (int i = 0; i < static_cast<int>(models.size()); ++i) {
    const bool made = i < chips.ChildCount();
    const Object chip = made ? chips.Child(i) : MakeLayout("FilterChip", chips);
    if (!made) Button(chip).SetTask([=, this] { return Choose(i); });
    const bool favorites = models[i].filterType == FilterModel::Type::Favorite, chosen = models[i].id == current;
    const Text title(chip.FindBelow("title"));
    title = models[i].title;
    title.SetWidth(title.part()->OwnSize().x + 2);
    title.SetColor(StyleColor(chosen ? "ground" : "ink"));
    chip.FindBelow("heart").SetActive(favorites);
    chip.SetWidth(title.Size().x + (favorites ? 108 : 64));
    chip.Find("ground").SetGraphicColor(StyleColor(chosen ? "ink" : "raised"));
  }
  chips.SetAlpha(Songs().ListIsSearching() ? 0.4f : 1);  // a search goes through all songs
}

Task<> SongFilters::Choose(int index) {
  const FilterModel filter = Songs().filterModels.at(index);
  if (Songs().FreeFilterModel && Songs().FreeFilterModel->id == filter.id) co_return;
  Tracker::Send("v2_home_other", "click_channel");
  Tracker::SendPlatformAnalytics("click_filter");
  SoundManager::Instance().Play(SoundType::Back);
  if (Songs().ListIsSearching()) OpenSearch(false);
  const Scope mask = filter.filterType == FilterModel::Type::Favorite ? LoadingDialogDisplayScope() : Scope();
  co_await Songs().SetFilterModel(filter);
}

void SongFilters::ShowDifficulties(const std::vector<int>& chosen) {
  difficulties.SetActive(!chosen.empty());
  badges.DestroyChildren();
  for (const int difficulty : chosen) MakeLayout("DifficultyBadge", badges).Add<DifficultyBadge>()->Refresh(difficulty);
  difficulties.SetWidth(static_cast<float>(chosen.size()) * 188 + 72);
}

}  // namespace game
