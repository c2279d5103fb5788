// The character page, the tab Cast: who sings, who stands behind, and who brings the singer back.

#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "meta/characters/challenge.h"
#include "meta/characters/role_editor.h"
#include "meta/shop/character_store.h"
#include "meta/skins/skins.h"
#include "net/app_config_manager.h"
#include "net/exception_helper.h"
#include "shell/places.h"
#include "shell/settings/settings.h"
#include "shell/widgets/players.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

// An index into this list is the place that the functions below, the editor's callbacks and last_
// pass around. The singer has to stay first, because Enter sets last_ to 0 when a jump names an
// owned singer.
const std::vector<RolePlace> kPlaces{
    {AniTypes::BF, TextKey("cast_singer"), TextKey("bf_introduction"), TextKey("bf_change_song"),
     "v2_character_bf_animation", "bf", "v2_character_bf_animation", "tap_bf"},
    {AniTypes::Gf, TextKey("cast_partner"), TextKey("gf_introduction"), TextKey("gf_change_song"),
     "v2_character_gf_animation", "gf", "v2_character_bf_animation", "tap_gf"},
    {AniTypes::Death, TextKey("cast_revive"), TextKey("bf_revive_introduction"), nullptr,
     "v2_character_revive_animation", "revive", "v2_character_revive_animation", "tap_bf_revive_animation"},
};
AniTypes TypeAt(int place) { return kPlaces[size_t(place)].type; }

std::vector<OwnRole> Candidates(int place) { return OwnRolesManager::Instance().GetAniListByType(TypeAt(place)); }
std::string Chosen(int place) { return OwnRolesManager::Instance().Selected(TypeAt(place))->Role.Rid; }
// The lambda holds copies of place and role, so a retry sends the same choice again.
Task<> Choose(int place, OwnRole role) {
  co_await ExceptionHelper::ManualRetryWithServerExceptionHandling(
      [=] { return OwnRolesManager::Instance().Choose(TypeAt(place), role); });
}

Task<> Wear(int, OwnRole singer, DecorLocation location, RoleDecorModel thing) {
  co_await ExceptionHelper::ManualRetry([=] { return Wardrobe::Instance().WearAndTell(singer, location, thing); });
}

// Partners are won in the adventure, the others in the shop.
std::function<void()> WayToMore(int place) {
  const AniTypes type = TypeAt(place);
  const bool partner = type == AniTypes::Gf;
  const bool reachable = MainRoomPage::Find(partner ? NavigationType::Adventure : NavigationType::Shop);
  // Partners have a way to more at any count, the others only while fewer than two are owned: with
  // one singer this is true, with two it is false. If it is false, or there is no page to jump to,
  // the caller gets an empty function.
  const bool wanted = partner || OwnRolesManager::Instance().GetAniListByType(type).size() < 2;
  if (!reachable || !wanted || AppConfigManager::Plain()) return {};
  return [=] {
    const char* const name = kPlaces[size_t(place)].name;
    Tracker::Send(kPlaces[size_t(place)].event, "click_get_more_" + std::string(name));
    Eventbus::Instance().SendEvent({.Code = partner ? BusEventCode::JumpToChallenge : BusEventCode::JumpToShop});
  };
}

// What the shop offers and the player lacks, for the singer's place only; the other places get an
// empty list. An offer without an item is skipped, and either its owned flag or an entry among the
// own roles is enough to leave it out.
std::vector<RoleModel> Strangers(int place) {
  std::vector<RoleModel> strangers;
  const auto& store = ShopManager::Instance().Config.Get()->bfStore;
  if (TypeAt(place) != AniTypes::BF || !store || AppConfigManager::Plain()) return strangers;
  for (const Goods<RoleModel>& good : store->roles)
    if (good.item && !good.owned && !OwnRolesManager::Instance().GetCustomBFModel(good.item->Rid))
      strangers.push_back(*good.item);
  return strangers;
}

class CastPage : public NavigationPage {
 public:
  // A jump to an owned singer opens the first tab; otherwise the tab of the last visit stays. Edit
  // runs before Look and ShowChallenge, so the editor has its places and callbacks by the time a
  // singer is picked.
  Task<bool> Enter(BusEvent jump) override {
    const std::string rid = jump.Role ? jump.Role->BFRid : "";
    const bool known = OwnRolesManager::Instance().GetCustomBFModel(rid) != nullptr;
    if (known) last_ = 0;
    // This does not depend on known: the skins open even if the jump names no owned singer.
    if (jump.Role && jump.Role->OpenDialogType == JumpToRoleEventArgs::Dialog::GamePad) ShowSkins(jump.Role->BundleTID);
    Tracker::Send(kPlaces[size_t(last_)].event, "enter");
    editor->Edit({.places = kPlaces,
                  .candidates = Candidates,
                  .chosen = Chosen,
                  .choose = Choose,
                  .wear = Wear,
                  .opened = [this](int place) { Opened(place); },
                  .find_more = WayToMore,
                  .strangers = Strangers,
                  .meet = ShowCharacterStore},
                 last_);
    if (known) editor->Look(rid);
    if (known && jump.Role->OpenDialogType == JumpToRoleEventArgs::Dialog::RoleChallenge)
      ShowChallenge(OwnRolesManager::Instance().GetCustomBFModel(rid), BFEditType::BFPanel);
    co_return true;
  }

 private:
  void Created() override {
    Open<NameBox>(ui("name"))->FollowSelf();
    changeName.OnClick([] {
      Tracker::Send("v2_character_user_id", "click_change");
      ShowChangeName();
    });
    skinsButton.SetTask([] { return ShowSkins(); });
  }
  // Gives up the mute section and stops a sound that still runs, so neither outlasts the page's
  // time on the screen.
  void Hidden() override {
    silence = Scope();
    SEPlayer::Instance().StopPlay();
  }
  // The editor reports its tab here. Assigning an empty Scope drops the section held before, so a
  // change from the revive tab to another one ends the silence.
  void Opened(int place) {
    last_ = place;
    silence = TypeAt(place) == AniTypes::Death ? SoundManager::Instance().AcquireMuteSection() : Scope();
  }

  RoleEditor* editor = Open<RoleEditor>(ui("editor"));
  Button changeName = ui("changeName"), skinsButton = ui("skinsButton");
  Scope silence;                // a revive's last sound is heard alone
  static inline int last_ = 0;  // the tab that was open, in this run
};
// Made when the program starts; the page itself is built only when the function is called with a
// parent.
const MainRoomPage kCast{NavigationType::Custom, [](Object parent) { return Open<CastPage>(parent); }};

}  // namespace
}  // namespace game
