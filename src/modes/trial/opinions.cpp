// What players think of a god's song: who has won a star there votes, and may add an emoticon. The god can answer.

#include "modes/trial/opinions.h"
#include "battle/player_card.h"
#include "foundation/dialog.h"
#include "foundation/i18n.h"
#include "foundation/sounds.h"
#include "foundation/time_left.h"
#include "net/exception_helper.h"
#include "net/network_helper.h"
#include "platform/ui/list.h"
#include "shell/widgets/players.h"
#include "social/emoticons/drawer.h"
#include "songs/pictures.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

constexpr const char* kPath = "/korvandel/battle/trial/comment";
enum Vote { NoVote, Up, Down };

struct Comment {
  std::string cursor;
  PlayerInfoModel player;
  EmoticonInfoModel emoticon;
  void Json(JsonFields& f) { f("cursor_id", cursor)("player", player)("emoticon", emoticon); }
};
struct Comments {
  int likes = 0, dislikes = 0;
  std::vector<Comment> all;  // the newest first
  bool complete = false;
  void Json(JsonFields& f) { f("upvote", likes)("downvote", dislikes)("emoticons", all)("has_reached_end", complete); }
};
struct Said {
  std::optional<Comment> comment;
  void Json(JsonFields& f) { f("emoticon", comment); }
};

Task<std::optional<Said>> Say(std::string level, Vote vote, std::string emoticon) {
  enum Kind { Votes = 1, Comments };
  platform::Json body = platform::Json::Object{{"client_id", NetworkHelper::GetNewClientID()},
                                               {"level_id", level},
                                               {"type", (vote ? Votes : 0) + (emoticon.empty() ? 0 : Comments)},
                                               {"eid", emoticon.empty() ? platform::Json() : platform::Json(emoticon)}};
  if (vote) body.Set("vote_type", int(vote));
  const auto said = co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([=] {
    return ExceptionHelper::FilterHTTPServerException(NetworkHelper::SimplePostRequestAsync<Said>(kPath, {}, body));
  });
  co_return said ? std::optional(said->value_or(Said())) : std::nullopt;  // of a vote it may tell nothing
}

Task<std::optional<EmoticonInfoModel>> ChooseComment() {
  Tracker::Send("v2_battle_mode_trial_comment", "show_sticker");
  return ChooseEmoticon(I18N::Text("trial_say"));
}

class TrialVoteDialog : public BaseDialog {
 public:
  void Fill(bool votes) {
    SetTitle(TrialOf(TrialRun::Instance().Level().god.User));
    for (const Object& part : {question, choice}) part.SetActive(votes);
    votes_ = votes;
    Refresh();
  }

 private:
  void Created() override {
    up.OnClick([this] { Choose(Up); });
    down.OnClick([this] { Choose(Down); });
    say.SetTask([this] { return Pick(); });
    doneButton.SetTask([this] { return Send(); });
  }
  void Choose(Vote vote) {
    SEPlayer::Instance().PlayOneShot("SE_Tap");
    vote_ = vote_ == vote ? NoVote : vote;
    Refresh();
  }
  void Refresh() {
    for (const auto& [button, vote] : {std::pair(up, Up), std::pair(down, Down)})
      button.FindBelow("chosen").SetActive(vote_ == vote);
    say.SetActive(!votes_ || vote_);
    doneButton.SetClickable(!votes_ || vote_);
  }
  Task<> Pick() {
    const auto chosen = co_await ChooseComment();
    if (!chosen) co_return;
    emoticon_ = chosen->EID;
    Pictures::Show(cover, chosen->Cover);
  }
  Task<> Send() {
    TrialLevel& level = TrialRun::Instance().Level();
    if (vote_ || !emoticon_.empty()) {
      const auto said = co_await Say(level.id, vote_, emoticon_);
      if (said && vote_) ++(vote_ == Up ? level.likes : level.dislikes);
    }
    DismissWithOKSE();
  }

  Object question = ui("question"), choice = ui("choice");
  Button up = ui("up"), down = ui("down"), say = ui("say");
  Image cover = ui("cover");
  bool votes_ = false;
  Vote vote_ = NoVote;
  std::string emoticon_;
};

class TrialComment : public View {
 public:
  void Show(const Comment& comment, bool is_god) {
    const bool own = comment.player.PlayerID() == Self().PlayerID();
    std::string about = own ? I18N::Text("vs_you") : "";
    if (is_god) about = I18N::Text("trial_maker");
    who->Show(comment.player, about);
    Pictures::Show(emoticon, comment.emoticon.Cover);
  }

 private:
  PlayerRow* who = Open<PlayerRow>(ui("who"));
  Image emoticon = ui("emoticon");
};

class TrialCommentsDialog : public BaseDialog {
 public:
  void Fill(size_t index) {
    index_ = index;
    const PlayerInfoModel& god = Level().god;
    SetTitle(TrialOf(god.User));
    rank->Show(god.RankInfo);
    left.Until(TrialRun::Instance().lighthouse.end, TextKey("ends_in"), TextKey("trial_is_over"));
    doneButton.SetActive(god.PlayerID() == Self().PlayerID());  // others have their say after a song
    doneButton.SetCaption(I18N::Text("trial_say"));
    doneButton.SetTask([this] { return Answer(); });
    rows.Rows<TrialComment>(
        152, [this] { return said_.all.size(); },
        [this](TrialComment& row, int i) {
          const Comment& comment = said_.all[size_t(i)];
          row.Show(comment, comment.player.PlayerID() == Level().god.PlayerID());
        });
    rows.OnPull([this] { more_ = Load(); });
    more_ = Load();
  }

 private:
  TrialLevel& Level() const { return TrialRun::Instance().lighthouse.levels[index_]; }
  Task<> Load() {
    if (said_.complete) co_return;
    const Params query = {{"level_id", Level().id}, {"cursor_id", said_.all.empty() ? "" : said_.all.back().cursor}};
    auto page = ExceptionHelper::NullIfFail(co_await ExceptionHelper::ManualRetryWithServerExceptionHandling([=] {
      return ExceptionHelper::FilterHTTPServerException(NetworkHelper::SimpleGetRequestAsync<Comments>(kPath, query));
    }));
    if (!page) co_return said_.all.empty() ? Dismiss() : void();
    const float at = said_.all.empty() ? 0 : 1;
    page->complete |= page->all.empty();
    page->all.insert(page->all.begin(), said_.all.begin(), said_.all.end());
    said_ = std::move(*page);
    Level().likes = said_.likes;
    Level().dislikes = said_.dislikes;
    rating = RatingText(Level());
    likes = std::to_string(said_.likes);
    dislikes = std::to_string(said_.dislikes);
    if (said_.complete) end = I18N::Text("trial_said_all");
    if (at == 0) rows.Reload();
    else rows.Reload(1 - rows.Position());
  }
  Task<> Answer() {
    const auto chosen = co_await ChooseComment();
    if (!chosen) co_return;
    const auto said = co_await Say(Level().id, NoVote, chosen->EID);
    if (!said || !said->comment) co_return;
    said_.all.insert(said_.all.begin(), *said->comment);
    rows.Reload();
  }

  RankImage* rank = Open<RankImage>(ui("rank"));
  TimeLeft left = ui("left");
  Text rating = ui("rating"), likes = ui("likes"), dislikes = ui("dislikes"), end = ui("end");
  List rows = ui("rows");
  size_t index_ = 0;
  Comments said_;
  Task<> more_;
};

}  // namespace

std::string RatingText(const TrialLevel& level) {
  const auto rating = level.Rating();
  return (rating ? std::to_string(*rating) : "--") + "%";
}

Task<> AskOpinion(bool votes) {
  auto* dialog = DialogManager::GetDialog<TrialVoteDialog>();
  dialog->Fill(votes);
  dialog->Show();
  co_await dialog->WaitForDismiss();
}

void TrialRating::Show(size_t index) {
  percent = RatingText(TrialRun::Instance().lighthouse.levels[index]);
  Button(object).SetTask([this, index]() -> Task<> { return Ask(index); });
}
Task<> TrialRating::Ask(size_t index) {
  Tracker::Send("v2_battle_mode_god_trial_detail", "click_comment");
  auto* dialog = DialogManager::GetDialog<TrialCommentsDialog>();
  dialog->Fill(index);
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  Show(index);
}

}  // namespace game
