// Downloaded dialogs of past seasons, holidays and lotteries go, the oldest first, when the player leaves the game.

#include <algorithm>

#include "content/directories.h"
#include "foundation/app_state.h"

namespace game {
namespace {

void KeepNewest(const std::string& directory, size_t count) {
  auto files = platform::ListFiles(directory);
  if (files.size() <= count) return;
  std::ranges::stable_sort(files, std::greater(), platform::LastAccess);
  for (size_t i = count; i < files.size(); ++i) platform::DeleteFile(files[i]);
}

const Scope kOnPause = AppEvents::Pause.On(50, [] {
  const std::pair<std::string, size_t> kept[] = {{AssetPathCenter::HolidayDialogDirectory, 6},
                                                 {AssetPathCenter::SeasonDialogDirectory, 4},
                                                 {AssetPathCenter::ThemedLotteryDialogDirectory, 2}};
  for (const auto& [directory, count] : kept) platform::Guarded([&] { KeepNewest(directory, count); });
});

}  // namespace
}  // namespace game
