#include "versus/seasons/notice_board.h"

#include "content/net_prefab.h"
#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/languages.h"
#include "foundation/time_left.h"
#include "models/player.h"
#include "models/season.h"
#include "net/app_dynamic_config_manager.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/user_name_manager.h"
#include "shell/widgets/items.h"
#include "shell/widgets/players.h"
#include "shell/widgets/rank_text.h"
#include "telemetry/tracker.h"
#include "versus/seasons/introduction.h"

namespace game {
namespace {

class SeasonDetailDialog : public BaseDialog {
 public:
  Text about = ui("about");
};

constexpr float kMostWords = 204;  // half a line shows that there are more below

class NoticeBoard : public BaseDialog {
 public:
  void Fill(const VSSeasonModel& season) {
    const auto guide = AppDynamicConfigManager::TryGetSeasonGuideModel(season.SeasonID);
    SetTitle(SeasonText(season.SeasonID, season.Title));
    left.Until(season.EndTs, TextKey("vs_season_in"), TextKey("vs_season_over"));
    SetMessage(season.Description);
    more.SetActive(!season.DescriptionDetail.empty());
    more.SetClick([this, text = season.DescriptionDetail] { ShowDetail(text); });
    introduce.SetActive(guide.has_value());
    introduce.SetTask(IntroduceSeason);
    if (guide && !guide->Pages.empty())
      if (const auto& art = guide->Pages.front().RemotePrefabOverride) picture->Load(art->Android, art->Name);
    ShowPrizes(season);
    page.SetActive(messageLabel.Active());
    LayOut(object);
    messageLabel.SetWidth(page.Size().x);
    page.SetHeight(std::min(messageLabel.part()->OwnSize().y, kMostWords));
  }

 private:
  void ShowDetail(const std::string& text) {
    Tracker::Send("battle_mode_home", "season_notice_board_click_detail");
    auto* detail = DialogManager::GetDialog<SeasonDetailDialog>();
    detail->SetTitle(titleLabel.Get());
    detail->about = text;
    detail->CloseWith(this);
    detail->doneButton.SetClick([this] { DismissWithOKSE(); });
    detail->ShowWithOKSE();
  }
  void ShowPrizes(const VSSeasonModel& season) {
    const VSRankRewardModel* best = nullptr;  // that the season praises
    std::optional<BoxModel> border;
    for (const VSRankRewardModel& rank : season.RankRewards) {
      if (rank.Rewards.empty()) continue;
      if (rank.Highlight == 1) best = &rank;
      if (rank.Rewards.front().Box) border = rank.Rewards.front().Box;
    }
    prize.Parent().SetActive(best != nullptr);
    if (best) {
      ItemLook look = LookOf(best->Rewards.front());
      if (season.SeasonCover) look.cover = season.SeasonCover;
      slot->Show(look);
      rank = RankText(best->RankInfo.GetRank());
    }
    name.Parent().SetActive(border.has_value());
    framed->centred = true;
    framed->Show({.User = UserModel{.ScreenName = UserNameManager::Instance().userName, .NameBox = border}});
  }

  NetPrefab* picture = Object(ui("picture")).Add<NetPrefab>();
  TimeLeft left = ui("left");
  Text rank = ui("rank");
  Object page = ui("page"), prize = ui("prize"), name = ui("name");
  ItemSlot* slot = Open<ItemSlot>(prize);
  NameBox* framed = Open<NameBox>(name);
  Button introduce = ui("introduce"), more = ui("more");
};

NoticeBoard* OpenBoard(const VSSeasonModel& season) {
  auto* dialog = DialogManager::GetDialog<NoticeBoard>();
  for (const Button& button : {dialog->doneButton, dialog->closeButton})
    button.SetClick([dialog] { dialog->DismissWithOKSE(); });
  dialog->ShowWithOKSE();
  dialog->Fill(season);  // as wide as it is now
  return dialog;
}

// The server sends the description at most once a day. Until the next one, the device remembers it.
bool Described() { return AppState::Season && !AppState::Season->Description.empty(); }
Task<bool> ShowDescription() {
  const auto season = AppState::Season;
  Seasons::Described = season->Description;
  Seasons::DescribedInDetail = season->DescriptionDetail;
  Seasons::DescribedIn = std::string(ToDescription(LocalizationManager::Instance().CurrentLang));
  Seasons::PanelShown = std::to_string(AppState::ServerTime());
  Seasons::IsNew = "False";
  co_await OpenBoard(*season)->WaitForDismiss();
  co_return true;
}
const Popup kDescription(Popup::Versus, 0, {.due = Described, .show = ShowDescription});

}  // namespace

void ShowNoticeBoard() {
  if (!AppState::Season) return;
  Tracker::Send("battle_mode_home", "click_season_notice_board");
  VSSeasonModel season = *AppState::Season;
  if (season.Description.empty()) season.Description = Seasons::Described.Get();
  if (season.DescriptionDetail.empty()) season.DescriptionDetail = Seasons::DescribedInDetail.Get();
  OpenBoard(season);
}

}  // namespace game
