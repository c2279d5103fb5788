#include "online/room_decor.h"

#include <algorithm>

#include "foundation/dialog_tool.h"
#include "foundation/hint_tags.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "foundation/toast.h"
#include "models/season.h"
#include "net/app_config_manager.h"
#include "net/exception_helper.h"
#include "online/room.h"
#include "platform/tree/tween.h"
#include "roles/own_roles_manager.h"
#include "shell/purse.h"
#include "shell/widgets/diamond_bar.h"
#include "shell/widgets/items.h"
#include "songs/pictures.h"
#include "stage/decor_manager.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr int kDecor = 3;       // what the shop calls decorations
constexpr float kFolded = 120;  // of the panel's height

struct Tab {
  DecorDepth depth;
  const char *button, *label, *bought;
};
constexpr Tab kTabs[] = {{DecorDepth::Background, "behind", "click_view_back", "purchase_back_success"},
                         {DecorDepth::Foreground, "front", "click_view_front", "purchase_front_success"},
                         {DecorDepth::ForegroundEffect, "effect", "click_view_effect", "purchase_effect_success"}};

DecorModel Nothing(DecorDepth depth) {
  return {.Did = OwnRolesManager::NO_ORNAMENTS, .Title = I18N::Text("vs_room_decor_no_select"), .Depth = depth};
}

const Json& DecorsOf(const Room& room) { return room.Told.Get()["decors"]; }

void Track(const char* label) { Tracker::Send("v2_battle_mode_private_room_edit", label); }

// The host sees each choice at once, the others when it is saved.
class RoomDecorDialog : public BaseDialog {
 public:
  void Fill(Room& of, RoomDecor& shows, std::vector<Goods<DecorModel>> offers) {
    room = &of;
    decor = &shows;
    Take(std::move(offers));
    used = Choice(FromJson<std::vector<DecorModel>>(DecorsOf(of)));
    chosen = used;
  }

 private:
  using Choices = std::map<DecorDepth, DecorModel>;
  void Take(std::vector<Goods<DecorModel>> offers) {
    goods = std::move(offers);
    std::erase_if(goods, [](const auto& offer) { return !offer.item; });
  }
  Task<> Renew() {
    if (!room) co_return;
    Take(co_await DecorManager::GetRoomConfigAsync(room->id));
    Open(open);
  }
  static Choices Choice(const std::vector<DecorModel>& decors) {
    Choices all;
    for (const Tab& tab : kTabs) all[tab.depth] = Nothing(tab.depth);
    for (const DecorModel& one : decors) all[one.Depth] = one;
    return all;
  }
  bool Changed() const {
    return std::ranges::any_of(kTabs,
                               [&](const Tab& tab) { return chosen.at(tab.depth).Did != used.at(tab.depth).Did; });
  }
  std::vector<const Goods<DecorModel>*> Missing() const {  // chosen, and not the player's
    std::vector<const Goods<DecorModel>*> missing;
    for (const Goods<DecorModel>& offer : goods)
      if (!offer.owned && chosen.at(offer.item->Depth).Did == offer.item->Did) missing.push_back(&offer);
    return missing;
  }

  Task<> Start() override {
    Track("enter_back");
    for (const Tab& tab : kTabs)
      Button(ui(tab.button)).OnClick([this, tab] {
        Track(tab.label);
        Open(tab.depth);
      });
    save.SetTask([this] { return Keep(); });
    game::Open<DiamondBar>(ui("diamonds"));
    fold.OnClick([this] { Fold(!folded); });
    closeButton.SetClick([this] { Close(); });
    room->Send(WSMessageType::RoomDecorating);
    Open(DecorDepth::Background);
    return {};
  }

  // What stands in front is behind the list.
  void Fold(bool away) {
    folded = away;
    MoveYTo(panel, away ? kFolded - panel.Size().y : 0, 0.3);
    RotateTo(arrow, away ? 180 : 0, 0.3);
  }

  void Open(DecorDepth depth) {
    open = depth;
    for (const Tab& tab : kTabs) {
      const Button button = ui(tab.button);
      button.SetGraphicColor(StyleColor(tab.depth == depth ? "pressed" : "raised"));
      Text(button.FindBelow("caption")).SetColor(StyleColor(tab.depth == depth ? "ink" : "quiet"));
    }
    list.DestroyChildren();
    AddCard({.item = Nothing(depth), .owned = true});
    for (const Goods<DecorModel>& offer : goods)
      if (offer.item->Depth == depth) AddCard(offer);
    int price = 0;
    for (const auto* offer : Missing()) price += offer->Price();
    save.SetCaption(price > 0 ? I18N::TextWithArgs("vs_decor_buy", {std::to_string(price)})
                              : I18N::Text("vs_decor_save"));
    save.SetClickable(Changed());
  }
  void AddCard(const Goods<DecorModel>& offer) {
    const Button card(MakeLayout("RoomDecorCard", list));
    const DecorModel& choice = *offer.item;
    card.SetName(choice.Did);
    Text(card.FindBelow("title")) = choice.Title;
    Text(card.FindBelow("amount")) = std::to_string(offer.Price());
    card.FindBelow("price").SetActive(!offer.owned);
    card.FindBelow("chosen").SetActive(choice.Did == chosen[choice.Depth].Did);
    const Image cover(card.FindBelow("cover"));
    cover.SetActive(false);
    Pictures::Load(cover, choice.Icon);
    card.OnClick([this, choice] {
      chosen[choice.Depth] = choice;
      if (decor) decor->Try(choice);
      Open(choice.Depth);
    });
  }

  Task<bool> Buy() {
    std::string titles;
    int price = 0;
    Json dids = Json::Array{};
    for (const auto* offer : Missing()) {
      titles += (titles.empty() ? "" : ", ") + offer->item->Title;
      price += offer->Price();
      dids.Add(offer->item->Did);
    }
    if (titles.empty()) co_return true;
    const auto agreed = std::make_shared<bool>(false);
    auto* question = DialogTool::ShowConfirmPurchaseDialog(price, titles, [=] { *agreed = true; });
    game::Open<DiamondBar>(question->object.FindBelow("diamonds"));
    game::Open<ItemSlot>(question->object.FindBelow("thing"))->Show(ItemLook{.cover = Missing().front()->item->Icon});
    co_await question->WaitForDismiss();
    if (!*agreed) co_return false;
    const Json body = Json::Object{{"id", ""},
                                   {"type", kDecor},
                                   {"ptype", static_cast<int>(PType::Diamond)},
                                   {"diamond", price},
                                   {"dids", dids},
                                   {"rids", Json::Array{}},
                                   {"eids", Json::Array{}},
                                   {"efids", Json::Array{}}};
    const auto got = co_await Purse::Instance().Post(
        {.path = "/korvandel/shop/goods/purchase", .body = body, .price = {PType::Diamond, price}});
    if (!got) co_return false;
    for (const auto* offer : Missing()) Track(std::ranges::find(kTabs, offer->item->Depth, &Tab::depth)->bought);
    for (Goods<DecorModel>& offer : goods)
      for (const RewardModel& reward : got->rewards)
        offer.owned = offer.owned || (reward.Decor && reward.Decor->Did == offer.item->Did);
    co_return true;
  }

  Task<bool> Save() {
    Track("click_save");
    if (!co_await Buy()) co_return false;
    std::vector<DecorModel> decors;
    for (const auto& [depth, one] : chosen)
      if (one.Did != OwnRolesManager::NO_ORNAMENTS) decors.push_back(one);
    const bool saved = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(
        [id = room->id, decors] { return DecorManager::PostRoomConfigAsync(id, decors); });
    used = saved ? chosen : Choice(FromJson<std::vector<DecorModel>>(DecorsOf(*room)));  // a reply may only be lost
    if (!Changed()) ToastManager::Show(I18N::Text("save_success"));
    Open(open);
    co_return !Changed();
  }

  void Close() {
    Track("click_quit");
    if (!Changed()) return Leave();
    DialogTool::CreateAlertDialog({.message = I18N::Text("vs_room_decors_exit_ask_save"),
                                   .doneText = I18N::Text("vs_room_decors_exit_with_save"),
                                   .doneAction = [this] { SaveAndLeave(); },
                                   .showCancel = true,
                                   .cancelText = I18N::Text("vs_room_decors_exit_with_no_save"),
                                   .cancelAction =
                                       [this] {
                                         Track("quit_without_save");
                                         Leave();
                                       }})
        ->Show();
  }
  Task<> Keep() { co_await Save(); }
  Task<> SaveAndLeave() {
    const bool buys = !Missing().empty();
    if (!co_await Save()) co_return;
    if (buys) Track("quit_and_save_and_purchase_success");
    Track("quit_and_save");
    Leave();
  }
  void Leave() {
    if (room) room->Send(WSMessageType::RoomDecorated);
    for (const auto& [depth, one] : used)
      if (decor) decor->Try(one);
    DismissWithOKSE();
  }

  const Scope unsure = Purse::Doubt.On(0, [this] { Renew(); });
  Ref<Room> room;
  Ref<RoomDecor> decor;
  std::vector<Goods<DecorModel>> goods;
  Choices used, chosen;
  DecorDepth open = DecorDepth::Background;
  Object panel = ui("panel"), list = ui("list"), arrow = ui("arrow");
  Button save = ui("save"), fold = ui("fold");
  bool folded = false;
};

}  // namespace

bool HasBackground(const Room& room) {
  if (!AppConfigManager::DecorEnable() || !DecorsOf(room).IsArray()) return false;
  const auto decors = FromJson<std::vector<DecorModel>>(DecorsOf(room));
  return std::ranges::find(decors, DecorDepth::Background, &DecorModel::Depth) != decors.end();
}

void RoomDecor::SetPlaces(Object background, Object foreground, Object effect) {
  places_[DecorDepth::Background].object = background;
  places_[DecorDepth::Foreground].object = foreground;
  places_[DecorDepth::ForegroundEffect].object = effect;
}

void RoomDecor::Show(const std::vector<DecorModel>& decors) {
  for (const auto& [depth, place] : places_) {
    const auto decor = std::ranges::find(decors, depth, &DecorModel::Depth);
    Try(decor == decors.end() ? Nothing(depth) : *decor);
  }
}

void RoomDecor::Try(const DecorModel& decor) {
  const auto place = places_.find(decor.Depth);
  if (place == places_.end() || std::exchange(place->second.shown, decor.Did) == decor.Did) return;
  place->second.load.Cancel();
  place->second.load = Load(decor.Depth, decor);
}

// What can't be had leaves its place as it was.
Task<> RoomDecor::Load(DecorDepth depth, DecorModel decor) {
  const TemplatePtr made = co_await DecorManager::Instance().LoadPrefabAsync(decor);
  const Object place = places_[depth].object;
  if (made || decor.Did == OwnRolesManager::NO_ORNAMENTS) place.DestroyChildren();
  if (made) made->Make(place);
}

// A season may have a background of its own while all sing.
static void TellOfBackgrounds() {
  constexpr int64_t kAgain = 12 * 3'600'000;  // ms
  int64_t& told = HintTagHelper::CurrentModel.latestShowCustomBgTipsTs;
  const bool runs = AppState::Season && AppState::Season->Theme == VSSeasonModel::ThemeType::RunSeason;
  if (!runs || UnixTimeMs() - told < kAgain) return;
  told = UnixTimeMs();
  Prompt::Alert(I18N::TextWithArgs("custom_bg_tips", {std::to_string(AppState::SeasonID())}));
}

Task<> EditRoomDecor(Ref<Room> room, Ref<RoomDecor> decor) {
  std::vector<Goods<DecorModel>> offers;
  std::exception_ptr failure;
  try {
    const Scope mask = Prompt::LoadingMask();
    offers = co_await DecorManager::GetRoomConfigAsync(room->id);
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  if (!room || !decor) co_return;
  if (failure) co_return DialogTool::CreateErrorDialog(failure)->Show();
  auto* dialog = DialogManager::GetDialog<RoomDecorDialog>();
  dialog->Fill(*room, *decor, std::move(offers));
  dialog->ShowWithOKSE();
  TellOfBackgrounds();
}

}  // namespace game
