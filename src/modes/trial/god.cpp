#include "modes/trial/god.h"

#include <algorithm>
#include <limits>

#include "battle/player_card.h"
#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "foundation/utilities.h"
#include "meta/skins/skins.h"
#include "modes/trial/tower.h"
#include "online/room.h"
#include "platform/tree/scene.h"
#include "roles/team_roles.h"
#include "shell/places.h"
#include "shell/widgets/items.h"

namespace game {
namespace {

constexpr int kAllOfThem = std::numeric_limits<int>::max();  // marks are lit

// --- blessings ---

class BlessingRow : public View {
 public:
  void Show(const Blessings& all, std::optional<size_t> step, bool is_chosen, std::function<void()> choose) {
    chosen.SetActive(is_chosen);
    drop.SetActive(step.has_value());
    none.SetActive(!step);
    amount = step ? std::to_string(all[*step].Amount) : "";
    ShowGifts(gifts, BroughtBy(all, step));
    const Button button(object);
    button.SetClickable(!step || all[*step].Amount <= AppState::Divinity);
    button.SetClick(std::move(choose));
  }

 private:
  Object chosen = ui("chosen"), drop = ui("drop"), gifts = ui("gifts"), none = ui("none");
  Text amount = ui("amount");
};

class BlessingDialog : public BaseDialog {
 public:
  void Fill() {
    TrialGod& god = TrialGod::Instance();
    own = std::to_string(AppState::Divinity);
    const auto& all = god.desk.blessings;
    for (size_t row = 0; row <= all.size(); ++row) {
      const std::optional<size_t> step = row ? std::optional(row - 1) : std::nullopt;
      if (int(row) >= rows.ChildCount()) Open<BlessingRow>(rows);
      rows.Child(int(row)).Get<BlessingRow>()->Show(all, step, step == god.blessing, [this, step] {
        SEPlayer::Instance().PlayOneShot("SE_Tap");
        TrialGod::Instance().blessing = step;
        Fill();
      });
    }
    doneButton.SetClick([this] { DismissWithOKSE(); });
  }

 private:
  Object rows = ui("rows");
  Text own = ui("own");
};

// --- his song ---

class GodSongDialog : public BaseDialog {
 public:
  void Fill() {
    TrialGod& god = TrialGod::Instance();
    const auto& record = god.desk.record;
    SetTitle(TrialOf(Self().User));
    singers->Show(record ? SingersOf(*record, Self()) : OwnTeam());
    song->Show(god.song.stage);
    bar.SetActive(record.has_value());
    if (record) marks->Show(record->marks, kAllOfThem, SingersOf(*record, Self()).front());
    rule.SetActive(!record);
    rule = I18N::TextWithArgs("trial_game_introduce", {std::to_string(god.desk.least)});
    Rewards prizes = BroughtBy(god.desk.blessings, god.blessing);
    for (const Rewards& star : god.desk.star_rewards) prizes.insert(prizes.end(), star.begin(), star.end());
    ShowGifts(gifts, prizes);
    bless.SetActive(!god.desk.blessings.empty());

    const GodSongs& now = god.songs.Now;
    const bool may_record = now.pick_end > AppState::ServerTime();
    if (may_record) left.Until(now.pick_end, TextKey("trial_record_start_hint"), "", [this] { Fill(); });
    else left.Until(now.end, TextKey("trial_record_submit_hint"), TextKey("trial_record_timeout"));
    const Button& recorder = record ? otherButton : doneButton;
    otherButton.SetActive(record.has_value());
    recorder.SetCaption(I18N::Text(record ? TextKey("trial_record_again") : TextKey("trial_record")));
    recorder.SetClickable(may_record);
    recorder.SetClick([] {
      SoundManager::Instance().Play(SoundType::Play);
      TrialGod::Instance().Record();
    });
    if (!record) return;
    doneButton.SetCaption(I18N::Text("trial_submit"));
    doneButton.SetClickable(true);
    doneButton.SetTask([this] { return Submit(); });
  }

 private:
  void Created() override {
    OpenAddOns(AddOn::Singers, ui("personal"));
    skins.SetTask([] { return ShowSkins("", false); });
    bless.SetTask([this] { return Bless(); });
    TeamRoles::Instance().Changed.Subscribe(this, [this] { Fill(); });
  }
  Task<> Bless() {
    auto* dialog = DialogManager::GetDialog<BlessingDialog>();
    dialog->Fill();
    dialog->ShowWithOKSE();
    co_await dialog->WaitForDismiss();
    Fill();
  }
  Task<> Submit() {
    if (co_await TrialGod::Instance().Submit()) DismissWithOKSE();
  }

  LineUp* singers = Open<LineUp>(ui("singers"));
  TrialSong* song = Open<TrialSong>(ui("song"));
  Object bar = ui("marks");
  TrialMarks* marks = Open<TrialMarks>(bar);
  Text rule = ui("rule");
  Object gifts = ui("gifts");
  Button skins = ui("skins"), bless = ui("bless");
  TimeLeft left = ui("left");
};

void ShowSong() {
  auto* dialog = DialogManager::GetDialog<GodSongDialog>();
  dialog->Fill();
  dialog->ShowWithOKSE();
}

// --- all songs ---

class TrialPrepareGod : public View {
  TrialGod& god = TrialGod::Instance();
  TrialTower* tower = Open<TrialTower>(ui("tower"));
  TimeLeft left = ui("left");
  Button quit = ui("quit"), about = ui("about");
  Scope watch = god.songs.Watch();
  Task<> taking;

  Task<> Start() override {
    SoundManager::Instance().PlayBGM();
    quit.OnClick([] { Rooms::Instance().BackToTab(); });
    about.OnClick([this] { DialogTool::ShowRules(god.songs.Now->description); });
    tower->Fill = [this](TrialFloor& floor, size_t index) { Fill(floor, index); };
    god.songs.Refused.Subscribe(this, [] { Rooms::Instance().BackToTab(); });
    god.songs.Now.Subscribe(this, [this](const GodSongs& now) { Show(now); });
    if (std::exchange(god.returns, false)) ShowSong();
    return {};
  }

  void Show(const GodSongs& now) {
    tower->Show(now.Full.size(), now.Full.size());
    const bool may_pick = now.pick_end >= AppState::ServerTime();
    left.Until(may_pick ? now.pick_end : now.end,
               may_pick ? TextKey("trial_prepare_pick_end_in") : TextKey("close_in"));
  }

  void Fill(TrialFloor& floor, size_t index) {
    const GodSongs& now = god.songs.Now;
    const GodSong& song = now.Full[index];
    const bool mine = song.id == now.mine, free = song.state == GodSong::Free;
    const bool may_take = free && now.mine.empty() && now.pick_end >= AppState::ServerTime();
    const bool opens = mine && song.state == GodSong::Taken;
    const char* const kStates[] = {TextKey("trial_prepare_not_chosen"), TextKey("trial_prepare_not_submitted"),
                                   TextKey("trial_prepare_submitted")};
    const char* state = kStates[std::clamp(song.state, 0, 2)];
    if (may_take) state = TextKey("trial_prepare_choose");
    if (opens) state = TextKey("trial_prepare_check");
    floor.Show(index, song.stage.Title, song.stage.Artist, song.stage.CurrentDifficulty(),
               mine ? std::optional(OwnTeam().front()) : std::nullopt);
    floor.here.SetActive(opens);
    floor.Say(I18N::Text(state), may_take || opens ? "accent" : song.state == GodSong::Submitted ? "good" : "quiet");
    Button(floor.object).SetTask([=, this]() -> Task<> { return may_take || opens ? Open(song, may_take) : Task<>(); });
  }

  Task<> Open(GodSong song, bool takes) {
    if (takes) {
      const auto time = TimeHelper::GetRemainingTimeString(god.songs.Now->pick_end - AppState::ServerTime());
      const std::string question = I18N::TextWithArgs("trial_prepare_choose_hint", {time.value_or("")});
      if (!co_await DialogTool::Ask({.message = question, .doneText = I18N::Text("trial_prepare_choose")})) co_return;
      const GodSong* now = god.songs.Now->Find(song.id);
      if (!now || now->state != GodSong::Free)
        co_return Prompt::Alert(I18N::Text("trial_prepare_choose_by_other_hint"));
    }
    if (co_await god.Sit(song, takes)) ShowSong();
  }
};
const SceneType<TrialPrepareGod> kTrialPrepareGod;

}  // namespace

const GodSong* GodSongs::Find(const std::string& id) const {
  const auto found = std::ranges::find(Full, id, &GodSong::id);
  return found == Full.end() ? nullptr : &*found;
}

Task<> PostForGods(std::string what, platform::Json body) {
  const auto reply = co_await NetworkHelper::SimplePostRequestAsync<platform::Json>(
      "/korvandel/battle/trial/prepare/record/" + what, {}, body);
  reply.ThrowIfRefused();
}

std::optional<size_t> Affordable(const Blessings& blessings, std::optional<size_t> wanted, int divinity) {
  if (!wanted || blessings.empty()) return std::nullopt;
  for (size_t step = std::min(*wanted, blessings.size() - 1) + 1; step-- > 0;)
    if (blessings[step].Amount <= divinity) return step;
  return std::nullopt;
}

Rewards BroughtBy(const Blessings& blessings, std::optional<size_t> chosen) {
  Rewards all;
  for (size_t step = 0; chosen && step <= *chosen && step < blessings.size(); ++step)
    all.insert(all.end(), blessings[step].Rewards.begin(), blessings[step].Rewards.end());
  return MergeByQuantityIgnoreRefer(all);
}

Task<bool> TrialGod::Sit(GodSong at, bool takes) {
  const auto opened = ExceptionHelper::NullIfFail(
      co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([=, id = NetworkHelper::GetNewClientID()] {
        const std::string path = "/korvandel/battle/trial/prepare/choice";
        const Params query = {{"level_id", at.id}};
        const platform::Json body = platform::Json::Object{{"client_id", id}};
        return ExceptionHelper::FilterHTTPServerException(
            takes ? NetworkHelper::SimplePostRequestAsync<GodDesk>(path, query, body)
                  : NetworkHelper::SimpleGetRequestAsync<GodDesk>(path, query));
      }));
  songs.Hurry();
  if (!opened) co_return false;
  if (song.id != at.id) blessing.reset();
  song = std::move(at);
  desk = *opened;
  co_return true;
}

Task<bool> TrialGod::Submit() {
  const Scope running = Purse::Running();  // a season that is being fetched may know of it, or not
  blessing = Affordable(desk.blessings, blessing, AppState::Divinity);
  const platform::Json body = platform::Json::Object{
      {"level_id", song.id}, {"adjustment_index", blessing ? platform::Json(*blessing) : platform::Json()}};
  const bool done =
      co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([=] { return PostForGods("submit", body); });
  if (done && blessing) AppState::Divinity = AppState::Divinity - desk.blessings[*blessing].Amount;
  if (blessing) Purse::Doubt();  // the server knows what it has taken, also when its reply was lost
  songs.Hurry();
  co_return done;
}

}  // namespace game
