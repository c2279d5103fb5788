#include "versus/hub/match_reports.h"

#include <cmath>

#include "battle/report.h"
#include "content/directories.h"
#include "foundation/dialog_tool.h"
#include "foundation/hooks.h"
#include "foundation/i18n.h"
#include "net/app_config_manager.h"
#include "net/network_helper.h"
#include "platform/data/files.h"
#include "shell/login_manager.h"
#include "shell/purse.h"
#include "shell/result_reports.h"
#include "versus/hub/last_match.h"

namespace game {
namespace {

constexpr ConfigKey<bool> kMayForgetMatch{"reset_match_type", false};

std::string KeptPath() { return static_cast<std::string>(AssetPathCenter::VSCacheDirectory) + "/temp"; }
Json KeptPlay() {  // null: none
  try {
    if (FileExists(KeptPath())) return Json::Parse(ReadFile(KeptPath()));
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  return {};
}
bool IsWhole(const Json& play) { return play["progress"].Int() >= 100; }

// Null: refused, so the play is over without a reward, and the player reads why.
Task<Json> Post(Json play) {
  Json body = play;
  body.Remove("process");
  HttpRequest request = NetworkHelper::POSTRequest("/korvandel/battle/report", MarkOf(play), {});
  request.body = body.Text(true);
  const auto reply = co_await NetworkHelper::SendForResponse<Json>(std::move(request));
  MatchReports::DropKept();
  UploadRecord(std::move(play));
  if (reply.Refused() && !reply.ErrorMsg.empty()) Prompt::Alert(reply.ErrorMsg);
  co_return reply.Status == 1 && reply.Data ? *reply.Data : Json();
}

// A play that was left in the middle is lost, and every note that was not played is missed.
Json GivenUp(Json play) {
  Json battle = play["battle"];
  play.Set("battle", battle.Set("result", 0).Set("result_status", 1));
  const int64_t steps = play["total_combo_count"].Int(),
                left = std::max<int64_t>(play["total_note_count"].Int() - play["pass_note_count"].Int(), 0);
  const double step = steps > 0 ? play["full_score"].Double() / static_cast<double>(steps) : 0;
  if (play["interrupt_score"].IsNull()) return play;
  const double score = play["interrupt_score"].Double() - step * static_cast<double>(left);
  return play.Set("score", std::max<int64_t>(std::llround(score), 0)).Set("miss", play["miss"].Int() + left);
}

Task<> AskToRetry(std::exception_ptr error) {
  auto* dialog = DialogTool::CreateErrorDialog(error, {.doneAction = [] {}});
  dialog->closeButton.SetActive(false);
  dialog->Show();
  co_await dialog->WaitForDismiss();
}

// The next account has nothing to do with a match of this one.
const Install kSettle([] {
  LoginManager::Settle = []() -> Task<> {
    if (!LastMatch::Entered) co_return;
    const Scope mask = Prompt::LoadingMask();  // nobody leaves twice
    co_await MatchReports::SettleLast();
  };
});
const Scope kForget = AppEvents::AccountSwitch.On(10, [] {
  MatchReports::DropKept();
  if (LastMatch::Entered) LastMatch::Settled();
});

}  // namespace

Task<Json> MatchReports::Send(Json play) {
  while (true) {
    std::exception_ptr failure;
    try {
      const Scope mask = Prompt::LoadingMask();
      const Json reply = co_await Post(play);
      LastMatch::Settled();
      co_return reply;
    } catch (const std::exception&) {
      failure = std::current_exception();
    }
    co_await AskToRetry(failure);
  }
}

void MatchReports::Keep(const Json& play) {
  Guarded([&] { WriteFile(KeptPath(), play.Text()); });
}
void MatchReports::DropKept() {
  Guarded([] { DeleteFile(KeptPath()); });
}

bool MatchReports::KeepsWholePlay() { return LastMatch::Type == LastMatch::Recorded && IsWhole(KeptPlay()); }

Task<std::optional<Json>> MatchReports::SettleLast() {
  const bool recorded = LastMatch::Type == LastMatch::Recorded;
  Json brought;
  try {
    if (const Json play = recorded ? KeptPlay() : Json(); play.IsObject())
      brought = co_await Post(IsWhole(play) ? play : GivenUp(play));
    if (LastMatch::Type == LastMatch::Live) co_await LastMatch::Tell(LastMatch::Action::GiveUp);
  } catch (const HttpError&) {
    co_return std::nullopt;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
  if (recorded) LastMatch::Tell(LastMatch::Action::GiveUp);  // only the report decides
  DropKept();
  if (LastMatch::Type != LastMatch::None || kMayForgetMatch()) LastMatch::Settled();
  co_return brought;
}

}  // namespace game
