#include "devserver/mailbox.h"

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/once.h"
#include "devserver/prizes.h"

namespace game::devserver {
namespace {

struct Mailbox {
  static constexpr const char* kKept = "mailbox";
  struct Mail {
    std::string id, text;
    int look = 0;
    std::vector<std::string> prizes;
    void Json(JsonFields& f) { f("id", id)("text", text)("look", look)("prizes", prizes); }
  };
  std::vector<Mail> mails;
  int sent = 0;
  void Json(JsonFields& f) { f("mails", mails)("sent", sent); }
};

Rewards RewardsOf(const Request& request, const Mailbox::Mail& mail) {
  Rewards rewards;
  for (const std::string& prize : mail.prizes) rewards.push_back(PrizeFor(request, prize));
  return rewards;
}

const Route list("GET", "/korvandel/battle/mailbox/mail", [](const Request& request) {
  Json mails = Json::Array{};
  for (const Mailbox::Mail& mail : request.Mine<Mailbox>().mails)
    mails.Add(Json::Object{{"mail_id", mail.id},
                           {"description", mail.text},
                           {"rewards", platform::WriteJson(RewardsOf(request, mail))},
                           {"display_type", mail.look}});
  return Ok(Json::Object{{"mails", mails}});
});

const Order claim("/korvandel/battle/mailbox/mail", [](const Request& request) {
  auto& mails = request.Mine<Mailbox>().mails;
  const auto mail = std::ranges::find(mails, request.body["mail_id"].String(), &Mailbox::Mail::id);
  if (mail == mails.end()) return Refuse(29, "There is no such mail.");
  const Json rewards = Give(request, RewardsOf(request, *mail));
  mails.erase(mail);
  return Ok(Json::Object{{"rewards", rewards}});
});

// {"look": 1, "prizes": ["diamond 20"], "text": ...}, so that every kind can be seen.
const Route send("POST", "/control/mail", [](const Request& request) {
  std::vector<std::string> prizes;
  for (const Json& prize : request.body["prizes"].Items()) prizes.push_back(prize.String());
  SendMail(request, static_cast<MailLook>(request.body["look"].Int()), std::move(prizes),
           request.body["text"].String());
  return Ok();
});

// Singers first, and one sum of each currency at the end: the game shows three of them.
std::vector<std::string> Summed(const std::vector<std::string>& prizes) {
  std::vector<std::string> things;
  std::map<std::string, int> sums;
  for (const std::string& prize : prizes) {
    const size_t gap = prize.find(' ');
    if (IsNumber(prize)) sums[prize.substr(0, gap)] += std::stoi(prize.substr(gap + 1));
    else if (std::ranges::count(things, prize) > 0) sums["diamond"] += kInstead;  // nobody owns it twice
    else things.push_back(prize);
  }
  std::ranges::stable_partition(things, [](const std::string& thing) { return thing.starts_with("role "); });
  for (const auto& [name, sum] : sums) things.push_back(name + " " + std::to_string(sum));
  return things;
}

}  // namespace

void SendMail(const Request& to, MailLook look, std::vector<std::string> prizes, const std::string& text) {
  Mailbox& box = to.Mine<Mailbox>();
  const auto waiting = std::ranges::find(box.mails, static_cast<int>(look), &Mailbox::Mail::look);
  if (look == MailLook::Season && waiting != box.mails.end()) {  // one for all that it leaves
    std::ranges::copy(waiting->prizes, std::back_inserter(prizes));
    waiting->prizes = Summed(prizes);
  } else {
    box.mails.push_back({std::to_string(++box.sent), text, static_cast<int>(look), Summed(prizes)});
  }
}

}  // namespace game::devserver
