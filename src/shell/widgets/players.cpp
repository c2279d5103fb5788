#include "shell/widgets/players.h"

#include "shell/user_name_manager.h"

namespace game {

void RankImage::Show(const std::optional<VSRankModel>&) {}

void NameBox::Show(const PlayerInfoModel& player) { name = player.User ? player.User->ScreenName : ""; }
void NameBox::FollowSelf() {
  UserNameManager::Instance().userName.Subscribe(this, [this](const std::string& own) { name = own; });
}

void PlayerRow::Show(const PlayerInfoModel& player, std::string_view line_text, std::vector<Action> actions) {
  name->Show(player);
  line = line_text;
  for (size_t i = 0; i < std::size(buttons); ++i) {
    buttons[i].SetActive(i < actions.size());
    if (i >= actions.size()) continue;
    buttons[i].SetCaption(actions[i].caption);
    if (actions[i].run) buttons[i].SetTask(actions[i].run);
    else buttons[i].ClearClicks();
  }
}

}  // namespace game
