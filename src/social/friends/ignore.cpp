#include "social/friends/ignore.h"

#include <set>

#include "foundation/dialog_tool.h"
#include "foundation/i18n.h"
#include "foundation/singleton.h"
#include "realtime/link.h"
#include "shell/widgets/players.h"
#include "social/friends/friends.h"
#include "telemetry/tracker.h"

namespace game {
namespace {

enum class IgnoreAction { ThisReply = 1, FifteenMinutes };

struct Ignored : Singleton<Ignored> {
  std::set<std::pair<IgnoreType, std::string>> players;
};

struct Kind {
  IgnoreType what;
  bool by_guild;
  const char *title, *once, *for_a_while, *event;  // the last in traces, none for some
};
constexpr Kind kKinds[] = {
    {IgnoreType::GameInvite, false, TextKey("ignore_invite"), TextKey("ignore_sb_invite"), TextKey("ignore_15_minutes"),
     "game_invitation"},
    {IgnoreType::Emotion, false, TextKey("ignore_private_message"), TextKey("ignore_sb_private_message"),
     TextKey("ignore_15_minutes_private_message"), "vevavodur_sticker"},
    {IgnoreType::GameInvite, true, TextKey("ignore_invite"), "", TextKey("ignore_15_minutes_guild"),
     "game_clan_invitation"},
    {IgnoreType::Guild, true, TextKey("ignore_guild_invite"), "", TextKey("ignore_15_minutes_guild"), ""},
};

void Ignore(const Kind& kind, const PlayerInfoModel& who, IgnoreAction how) {
  const std::string id = who.PlayerID();
  if (id.empty()) return;
  const bool once = how == IgnoreAction::ThisReply;
  Tracker::Send(std::string("v2_home_") + kind.event, once ? "ignore" : "block_all");
  if (once) Ignored::Instance().players.emplace(kind.what, id);
  const ReferType refer = kind.by_guild ? ReferType::Guild : ReferType::Friend;
  Home().Send(WSMessageType::PrivateMessageIgnore,
              Json::Object{{"target_id", id},
                           {"content_type", static_cast<int>(kind.what)},
                           {"action_type", static_cast<int>(how)},
                           {"guild_id", kind.by_guild && who.Guild ? Json(who.Guild->GuildID) : Json()},
                           {"refer_type", static_cast<int>(refer)}});
}

}  // namespace

bool IsIgnored(IgnoreType what, const std::string& player) {
  return Ignored::Instance().players.contains({what, player});
}

Task<bool> AskToIgnore(PlayerInfoModel who, Annoyance annoyance) {
  const Kind& kind = *std::ranges::find_if(
      kKinds, [&](const Kind& one) { return one.what == annoyance.what && one.by_guild == annoyance.by_guild; });
  const std::string name = NameOf(who.User);
  const auto ignored = std::make_shared<bool>(false);
  auto* dialog = DialogTool::CreateDialog();
  dialog->SetTitle(I18N::Text(kind.title));
  dialog->SetMessage(I18N::Text("ignore_about"));
  const auto offer = [&](const Button& button, const char* caption, IgnoreAction how) {
    button.SetCaption(I18N::TextWithArgs(caption, {name}));
    button.SetActive(!button.Caption().empty());
    button.SetClick([=, &kind] {
      Ignore(kind, who, how);
      *ignored = true;
      dialog->DismissWithCancelSE();
    });
  };
  offer(dialog->doneButton, kind.for_a_while, IgnoreAction::FifteenMinutes);
  offer(dialog->otherButton, kind.once, IgnoreAction::ThisReply);
  dialog->ShowWithOKSE();
  co_await dialog->WaitForDismiss();
  co_return *ignored;
}

}  // namespace game
