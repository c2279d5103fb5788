#include "devserver/people.h"

#include "devserver/content.h"
#include "devserver/gamepads.h"
#include "devserver/names.h"
#include "devserver/roles.h"
#include "devserver/words.h"
#include "platform/data/bundle.h"
#include "platform/data/files.h"

namespace game::devserver {

namespace {

struct Players {
  static constexpr const char* kKept = "players";
  std::map<std::string, std::string> accounts;  // by player id
  void Json(JsonFields& f) { f("accounts", accounts); }
};

const std::map<std::string, std::string> kFigures{// in assets/bundles/stage/
                                                  {"Oto Fields", "BOSS_oto"},
                                                  {"Mira", "BOSS_mira"},
                                                  {"Volt Kestrel", "BOSS_selfmade"},
                                                  {"Odda Horn", "BOSS_odda"},
                                                  {"Gelo", "BOSS_gelo"},
                                                  {"Halla Beam", "BOSS_halla"},
                                                  {"The Lull", "BOSS_lull"},
                                                  {"Late Ferry", "BOSS_ferry"},
                                                  {"Lost Property", "BOSS_property"},
                                                  {"Grand Curtain", "BOSS_curtain"},
                                                  {"Iron Heron", "BOSS_heron"},
                                                  {"Hundred Horns", "BOSS_horns"},
                                                  {"First Tide", "BOSS_tide"},
                                                  {"Last Bell", "BOSS_bell"},
                                                  {"Long Echo", "BOSS_echo"},
                                                  {"Paper Moon", "BOSS_moon"},
                                                  {"Stray Lantern", "BOSS_lantern"}};

// A rival of the stage as a character that a player wears: he stands on the player's side.
std::string PackAsRole(const std::string& figure) {
  const std::string file = platform::PackageDirectory() + "/assets/bundles/stage/" + figure, left = " x=-";
  std::string look = platform::ReadFile(file + ".txt");
  look.replace(look.find(left), left.size(), " x=");
  return platform::PackBundle({{"bf_play.txt", look}, {"bf_play.moves.txt", platform::ReadFile(file + ".moves.txt")}});
}

}  // namespace

bool HasFigure(const std::string& name) {
  const auto own = kFigures.find(name);
  return own != kFigures.end() &&
         platform::FileExists(platform::PackageDirectory() + "/assets/bundles/stage/" + own->second + ".txt");
}

RoleModel FigureOf(const Request& whom, const std::string& name) {
  if (HasFigure(name)) {
    const std::string figure = kFigures.at(name);
    RoleModel role{.Rid = figure, .Title = name, .type = static_cast<int>(RoleType::Bf)};
    role.Icon = Painted(whom, figure);
    role.HeadIcon = Painted(whom, figure + "_iconO");
    role.HeadIconDark = Painted(whom, figure + "_iconG");
    role.AnimationAsset = Published(whom, "bundles/singers/" + figure, [=] { return PackAsRole(figure); });
    return role;
  }
  std::vector<RoleModel> singers;
  for (const std::string& rid : RoleIds())
    if (const auto role = RoleReward(whom, rid).Role; role && role->GetRoleType() == RoleType::Bf) {
      if (role->Title == name) return *role;
      singers.push_back(*role);
    }
  return singers.at(std::hash<std::string>()(name) % singers.size());
}

std::string PlayerId(const std::string& account) {
  return std::to_string(100000000 + std::hash<std::string>()(account) % 900000000);
}

std::vector<std::string> PlayerIds(Server& server) {
  std::vector<std::string> ids;
  for (const auto& [id, account] : server.Common().Of<Players>().accounts) ids.push_back(id);
  return ids;
}

std::optional<Request> PlayerOf(Server& server, const std::string& player_id) {
  const auto& accounts = server.Common().Of<Players>().accounts;
  const auto account = accounts.find(player_id);
  if (account == accounts.end()) return std::nullopt;
  return Request{.account = account->second, .server = &server};
}

Json UserOf(const Request& who) {
  const std::string id = PlayerId(who.account);
  who.Common<Players>().accounts[id] = who.account;
  Json user = Worn(who);
  user.Set("auid", who.account).Set("player_id", id).Set("screen_name", NameOf(who));
  user.Set("name_box", NameBoxOf(who));
  AddSkin(who, user);
  return user;
}

// Each has a character of his own, and keeps it.
Json BotUser(const Request& whom, const std::string& name) {
  const std::string id = "bot-" + name;
  const RoleModel figure = FigureOf(whom, name);
  return Json::Object{{"auid", id},
                      {"player_id", id},
                      {"screen_name", InLanguageOf(whom, name)},
                      {"avatar", platform::WriteJson(figure.HeadIcon)},
                      {"bf", platform::WriteJson(figure)}};
}

}  // namespace game::devserver
