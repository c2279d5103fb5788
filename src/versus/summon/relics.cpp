// Relics: the choice to call a god, and what it brings.

#include <algorithm>

#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "online/room.h"
#include "platform/tree/tween.h"
#include "shell/places.h"
#include "shell/season.h"
#include "shell/widgets/items.h"
#include "telemetry/tracker.h"
#include "versus/hub/search.h"
#include "versus/summon/summon.h"

namespace game {
namespace {

void Track(const char* label) { Tracker::Send("v2_battle_mode_relic_window", label); }

struct ModeEntry {
  std::optional<SummonEntry> summon;
  void Json(JsonFields& f) { f("summon_entry", summon); }
};

class SlayGodDialog : public BaseDialog {
 public:
  void Fill(const SummonEntry& entry) {
    ShowGifts(gifts, entry.rewards);
    doneButton.SetClick([this, relics = entry.relics.front()] {
      Track("use_25_go");
      SoundManager::Instance().Play(SoundType::Play);
      Dismiss();
      SearchRival({.relics = relics, .slays_god = true});
    });
    cancelButton.SetClick([this] { DismissWithCancelSE(); });
  }

 private:
  Object gifts = ui("gifts");
};

constexpr float kTall = 620;  // the room that three gods take

class CallGodDialog : public BaseDialog {
 public:
  void Fill(const SummonEntry& entry, bool as_rival, std::function<void(int relics)> choose) {
    why = I18N::Text(as_rival ? TextKey("call_god_rival") : TextKey("call_god_why"));
    choose_ = std::move(choose);
    ShowGifts(gifts, entry.rewards);
    Offer(few, entry.relics[0], "use_3_relic");
    Offer(many, entry.relics.back(), "use_10_relic");
    many.SetActive(entry.relics.size() > 1);
    const auto slaying = platform::FromJson<SummonEntry>(entry.slaying.IsObject() ? entry.slaying : Json::Object{});
    slay.SetActive(!slaying.relics.empty());
    if (!slaying.relics.empty())
      SetPrice(slay, slaying.relics.front(), [slaying] {
        Track("use_25_relic_slay_god");
        SEPlayer::Instance().PlayOneShot("SE_Tap");
        auto* dialog = DialogManager::GetDialog<SlayGodDialog>();
        dialog->Fill(slaying);
        dialog->Show();
      });
  }

 private:
  void Created() override {
    Track("enter");
    OpenAddOns(AddOn::Gods, ui("more"));
    AppState::Relics.Subscribe(this, [this](int own) { owned = std::to_string(own); });
    none.OnClick([this] { Choose(0, "use_no_relic"); });
    board.OnClick([] {
      Track("click_rank");
      SEPlayer::Instance().PlayOneShot("SE_Tap");
      ShowGods();
    });
    gods.SetScale(std::min(1.f, gods.Size().y / kTall));
    for (int i = 0; i < gods.ChildCount(); ++i) {  // they float, each in his own time
      const float y = gods.Child(i).Position().y;
      MoveYTo(gods.Child(i), y + 24, 1.7 + 0.3 * i, Ease::InOutSine)
          .Next(MoveYTo(gods.Child(i), y, 1.7 + 0.3 * i, Ease::InOutSine))
          .Repeat();
    }
  }
  void Offer(const Button& button, int relics, const char* label) {
    SetPrice(button, relics, [=, this] { Choose(relics, label); });
  }
  void SetPrice(const Button& button, int relics, std::function<void()> pay) {
    Text(button.FindBelow("price")) = "x" + std::to_string(relics);
    button.SetClick(std::move(pay));
    AppState::Relics.Subscribe(this, [=](int own) { button.SetClickable(relics <= own); });
  }
  void Choose(int relics, const char* label) {
    Track(label);
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    choose_(relics);
    Dismiss();
  }

  Object gods = ui("gods"), gifts = ui("gifts");
  Text owned = ui("owned"), why = ui("why");
  Button few = ui("few"), many = ui("many"), none = ui("none"), slay = ui("slay"), board = ui("board");
  std::function<void(int)> choose_;
};

class SummonRewardDialog : public BaseDialog {
 public:
  void Fill(const SummonRewardModel& reward) {
    SetMessage(reward.Description);
    ShowGifts(gifts, reward.Rewards);
    doneButton.SetClick([this] { DismissWithOKSE(); });
  }

 private:
  Object gifts = ui("gifts");
};

// Whoever opens a boss fight calls him for all. The choice is for one battle.
const AddOn kInRooms(AddOn::Prepare, 5, [](Object row) {
  const Ref<Room> room = Rooms::Instance().Current();
  if (!room || room->info.mode != AppLocation::VSBossFight || !room->Me() || !room->Me()->host) return;
  room->info.begins.Remove("relics");
  auto* button = Open<RelicButton>(row);
  button->Offer("boss_fight_entry");
  button->Chosen.Subscribe(button, [room](int relics) {
    if (!room) return;
    room->info.begins.Remove("relics");
    if (relics > 0) room->info.begins.Set("relics", relics);
  });
});

}  // namespace

Ranks OwnRank() {
  const auto season = AppState::Season;
  return season && season->Record && season->Record->RankInfo ? season->Record->RankInfo->GetRank() : Ranks::None;
}

bool GodsCome() {
  constexpr const char* kModes[] = {"battle_1v1_entry", "boss_fight_entry", "team_vs_entry"};
  return std::ranges::any_of(
      kModes, [](const char* mode) { return Seasons::Told<ModeEntry>(mode).value_or(ModeEntry()).summon.has_value(); });
}

void RelicButton::Created() {
  Button(object).OnClick([this] {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    auto* dialog = DialogManager::GetDialog<CallGodDialog>();
    dialog->Fill(entry_, as_rival_, [me = Ref(this)](int relics) {
      if (me) me->Choose(relics);
    });
    dialog->Show();
  });
}

void RelicButton::Offer(const char* mode) {
  as_rival_ = std::string_view(mode) == "battle_1v1_entry";  // there is nobody else
  entry_ = Seasons::Told<ModeEntry>(mode).value_or(ModeEntry()).summon.value_or(SummonEntry());
  object.SetActive(!entry_.relics.empty() && OwnRank() >= entry_.least);
  Choose(0);
}

void RelicButton::Choose(int relics) {
  relics_ = relics;
  chosen.SetActive(relics > 0);
  count = "x" + std::to_string(relics);
  Chosen(relics);
}

Task<> ShowSummonRewards(std::vector<SummonRewardModel> rewards) {
  for (const SummonRewardModel& reward : rewards) {
    auto* dialog = DialogManager::GetIndependentDialog<SummonRewardDialog>();
    dialog->Fill(reward);
    dialog->Show();
    co_await dialog->WaitForDismiss();
  }
}

}  // namespace game
