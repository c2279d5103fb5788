// Which player sits at which device. An account moves to another one by a word that the first has asked for, or follows
// whoever signs in with his account of the platform.

#include "devserver/roles.h"
#include "devserver/server.h"
#include "platform/data/digest.h"

namespace game::devserver {
namespace {

constexpr int64_t kGoodFor = kHour, kRegret = 7 * kDay;

// Easy to type, hard to guess: sixty random bits, without letters that look like others.
std::string NewWord() {
  static constexpr char kLetters[] = "ABCDEFGHJKLMNPQRSTUVWXYZ23456789";
  std::string word;
  for (const char byte : platform::RandomBytes(12)) {
    if (word.size() % 5 == 4) word += '-';
    word += kLetters[byte & 31];
  }
  return word;
}

struct Devices {
  static constexpr const char* kKept = "devices";
  std::map<std::string, std::string> accounts;  // by device id
  void Json(JsonFields& f) { f("accounts", accounts); }
};

struct Transfers {
  static constexpr const char* kKept = "transfers";
  struct Transfer {
    std::string account, device;  // who moves, and where to: none yet, or the one that has used the word
    int64_t end = 0;
    void Json(JsonFields& f) { f("account", account)("device", device)("end", end); }
  };
  std::map<std::string, Transfer> open;  // by their word
  void Json(JsonFields& f) { f("open", open); }
};

const Route transfer("POST", "/korvandel/user/transfer", [](const Request& request) {
  if (request.account.empty()) return Refuse(50, "Nobody is signed in.");
  auto& open = request.Common<Transfers>().open;
  std::erase_if(open, [&](const auto& entry) {
    return entry.second.account == request.account || entry.second.end <= request.Now();
  });
  const std::string word = NewWord();
  open[word] = {.account = request.account, .end = request.Now() + kGoodFor};
  return Ok(Json::Object{{"transfer_id", word}, {"expiration", open[word].end}});
});

// The same device may use its word again: the first reply can have been lost.
bool Move(const Request& request, const std::string& device) {
  auto& open = request.Common<Transfers>().open;
  const auto found = open.find(request.Query("transfer_id"));
  if (found == open.end() || found->second.end <= request.Now()) return false;
  if (!found->second.device.empty() && found->second.device != device) return false;
  found->second.device = device;
  request.Common<Devices>().accounts[device] = found->second.account;
  return true;
}

// A device keeps the ids that it has, also those of an earlier run of this server.
const Route ids("GET", "/common/unique_device_id", [](const Request& request) {
  std::string device = request.Query("unique_device_id");
  if (device.empty()) device = platform::PlainRandomId();
  std::string& account = request.Common<Devices>().accounts[device];
  if (!request.account.empty()) account = request.account;
  Json reply = Json::Object{{"unique_device_id", device}, {"shms", false}};
  if (!request.Query("transfer_id").empty())  // told in either case: the device then forgets its word
    reply.Set("transfer_info", Json::Object{{"transferred", Move(request, device)}});
  if (account.empty()) {
    account = platform::PlainRandomId();
    constexpr const char* kSingers[] = {nullptr, "midnight_cook",
                                        "deep_diver"};  // newcomers are to tell each other apart
    const size_t number = request.Common<Devices>().accounts.size() - 1;
    if (const char* singer = kSingers[number % std::size(kSingers)])
      BeginWith({.account = account, .server = request.server}, singer);
  }
  Reply answer = Ok(reply.Set("auid", account));
  answer.headers["Set-Cookie"] = "session=" + platform::PlainRandomId() + "; Path=/; HttpOnly";
  return answer;
});

// Here a platform's proof is the player's name there.
struct SignedIn {
  static constexpr const char* kKept = "signed_in";
  std::map<std::string, std::string> accounts;  // by platform and proof
  std::map<std::string, int64_t> deleted;       // the end of each, by account
  void Json(JsonFields& f) { f("accounts", accounts)("deleted", deleted); }
};

const Route login("POST", "/korvandel/user/login", [](const Request& request) {
  const std::string proof = request.body["token"].String();
  if (proof.empty() || request.account.empty()) return Refuse(50, "Nobody signs in.");
  auto& [accounts, deleted] = request.Common<SignedIn>();
  std::string& account = accounts[std::to_string(request.body["login_type"].Int()) + "/" + proof];
  const auto end = deleted.find(account);
  if (account.empty() || (end != deleted.end() && end->second <= request.Now())) account = request.account;
  deleted.erase(account);
  return Ok(Json::Object{{"auid", account}});
});

// The device goes on as somebody new.
Reply SomebodyNew() { return Ok(Json::Object{{"auid", platform::PlainRandomId()}}); }

const Route logout("POST", "/korvandel/user/logout", [](const Request&) { return SomebodyNew(); });
const Route remove("POST", "/korvandel/user/delete", [](const Request& request) {
  request.Common<SignedIn>().deleted[request.account] = request.Now() + kRegret;
  return SomebodyNew();
});

}  // namespace
}  // namespace game::devserver
