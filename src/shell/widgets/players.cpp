#include "shell/widgets/players.h"

#include "content/name_box_helper.h"
#include "foundation/text_line.h"
#include "shell/season.h"
#include "shell/user_name_manager.h"
#include "songs/pictures.h"

namespace game {
namespace {

constexpr float kPadding = 60;  // of a name in its border
constexpr float kGuild = 0.8f;  // of a guild's name, which shrinks: what is smaller can't be read

float OwnWidth(const Text& text) { return text.part()->text.empty() ? 0 : text.part()->OwnSize().x + 2; }

}  // namespace

std::string NameOf(const std::optional<UserModel>& player) { return player ? NameAsWritten(player->ScreenName) : ""; }

// --- ranks ---

const char* LightOf(Ranks rank) {
  switch (rank) {
    case Ranks::Silver: return "RankSilver";
    case Ranks::Gold: return "RankGold";
    case Ranks::Platinum: return "RankPlatinum";
    case Ranks::Diamond: return "RankDiamond";
    case Ranks::Crown: return "RankCrown";
    case Ranks::Master: return "RankMaster";
    case Ranks::Legend: return "RankLegend";
    case Ranks::Vantarch: return "RankVantarch";
    default: return "RankBronze";
  }
}

std::string LevelText(const VSRankModel& rank) {
  static constexpr const char* kNumerals[] = {"I", "II", "III", "IV", "V", "VI", "VII", "VIII", "IX"};
  const bool has_level = rank.GetRank() < Ranks::Master && rank.Level >= 1 && rank.Level <= 9;
  return has_level ? kNumerals[rank.Level - 1] : "";
}

void RankImage::Show(const std::optional<VSRankModel>& standing) {
  static const VSRankModel kLowest{.Rank = static_cast<int>(Ranks::Bronze), .Level = 3};
  const VSRankModel& rank = standing ? *standing : kLowest;
  if (const std::string drawing = LightOf(rank.GetRank()); std::exchange(shown_, drawing) != drawing) {
    light.DestroyChildren();
    MakeLayout(drawing, light);
  }
  const int place = rank.RankNum.value_or(0);
  level = place > 0 ? std::to_string(place) : LevelText(rank);
  plate.SetActive(!level.Get().empty());
}

// --- names ---

void NameBox::Show(const PlayerInfoModel& player) {
  const UserModel user = player.User.value_or(UserModel());
  const int number = player.RankInfo ? player.RankInfo->RankNum.value_or(0) : 0;
  const bool has_border = user.NameBox && user.NameBox->boxId != UserNameManager::DEFAULT_BOX.boxId;
  place = number > 0 && has_border ? std::to_string(number) : "";
  guild = player.Guild ? NameAsWritten(player.Guild->GuildName) : "";
  ShowName(user.ScreenName, user.NameBox);
}

void NameBox::FollowSelf() {
  auto& own = UserNameManager::Instance();
  const auto show = [this](const auto&...) {
    const auto& own = UserNameManager::Instance();
    PlayerInfoModel self{.User = UserModel{.ScreenName = own.userName, .NameBox = own.userBoxModel}};
    if (AppState::Season && AppState::Season->Record) self.RankInfo = AppState::Season->Record->RankInfo;
    if (const auto& guild = AppState::Guild.Get()) self.Guild = *guild;
    Show(self);
  };
  own.userName.Subscribe(this, show);
  own.userBoxModel.Subscribe(this, show);
  AppState::Guild.Subscribe(this, show);
  Seasons::Changed.Subscribe(this, show);
}

void NameBox::ShowName(const std::string& text, const std::optional<BoxModel>& box) {
  name = NameAsWritten(text);
  name.SetColor(box ? box->GetColorByText() : Color());
  const std::string id = box ? box->boxId : "";
  if (std::exchange(box_, id) == id && (border.Active() || !box || !box->BorderSprite)) return;
  border.SetActive(false);
  if (box && box->BorderSprite) ShowBorder(*box);
  else if (box && box->boxImage) LoadBorder(*box);
}

Task<> NameBox::LoadBorder(BoxModel box) {
  box.BorderSprite = co_await NameBoxHelper::LoadBorderTexture(box);
  if (box.boxId != box_) co_return;
  if (box.BorderSprite) ShowBorder(box);
  else box_.clear();  // the next time it is asked for again
}

void NameBox::ShowBorder(const BoxModel& box) {
  border.SetSprite(box.BorderSprite);
  border.part()->mode = static_cast<ImagePart::Mode>(box.GetImageType());
  border.SetActive(true);
}

// Each text is as wide as it is long. Without room the guild gives way, then the name.
void NameBox::Late() {
  const float inset = border.Active() ? kPadding : 0, gap = parts.Get<LayoutGroup>()->spacing;
  float room = object.Size().x - 2 * inset, taken = 0;
  for (const auto& [text, least] : {std::pair(place, 0.f), std::pair(name, 0.f), std::pair(guild, kGuild)}) {
    const float own = OwnWidth(text), free = std::max(0.f, room - taken);
    const float width = free < own * least ? 0 : std::min(own, free);
    text.SetActive(width > 0);
    text.SetWidth(width);
    if (width > 0) taken += width + gap;
  }
  const float width = std::max(0.f, taken - gap) + 2 * inset, shift = centred ? (object.Size().x - width) / 2 : 0;
  parts.Get<LayoutGroup>()->left = shift + inset;
  border.SetWidth(width);
  border.SetPosition({shift + width * border.Pivot().x, border.Position().y});
}

// --- rows ---

CoverModel FaceOf(const std::optional<UserModel>& user) {
  if (user && user->Avatar) return *user->Avatar;
  return user && user->BF ? user->BF->Icon : CoverModel();
}

void PlayerRow::Show(const PlayerInfoModel& player, std::string_view text, std::vector<Action> actions) {
  Pictures::Show(avatar, FaceOf(player.User), face);
  rank->Show(player.RankInfo);
  name->Show(player);
  about = text;
  state.SetActive(false);
  object.SetAlpha(1);
  float taken = 24;
  for (size_t i = 0; i < std::size(buttons); ++i) {
    buttons[i].SetActive(i < actions.size());
    if (i >= actions.size()) continue;
    ShowAction(buttons[i], actions[i]);
    taken += buttons[i].Size().x + 12;
  }
  who.SetEdges(0, 0, taken, 0);
}

void PlayerRow::ShowState(GameState now) {
  state.SetActive(now != GameState::Offline);
  state.SetColor(StyleColor(now == GameState::Idle ? "good" : "accent"));
  object.SetAlpha(now == GameState::Offline ? 0.7f : 1);
}

void PlayerRow::ShowAction(const Button& button, const Action& action) {
  const bool main = &button == &buttons[0] && action.run && !action.drawing;
  button.SetGraphicColor(main ? StyleColor("accent") : action.run ? StyleColor("pressed") : Color{1, 1, 1, 0});
  Text(button.Find("caption")).SetColor(StyleColor(main ? "on_accent" : "ink"));
  const Object icon = button.Find("icon");
  icon.DestroyChildren();
  if (action.drawing) MakeLayout(action.drawing, icon);
  button.SetCaption(action.drawing ? "" : action.caption);
  button.SetWidth(action.drawing ? 104 : std::clamp(OwnWidth(Text(button.Find("caption"))) + 52, 128.f, 260.f));
  if (action.run) button.SetTask(action.run);
  else button.ClearClicks();
  button.SetClickable(static_cast<bool>(action.run));
}

}  // namespace game
