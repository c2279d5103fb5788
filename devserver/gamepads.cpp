// Skins of the lanes: a built-in one, and those that songs earn.

#include "devserver/gamepads.h"

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/home_socket.h"
#include "devserver/people.h"
#include "devserver/plays.h"
#include "models/task.h"

namespace game::devserver {
namespace {

struct Sung {
  static constexpr const char* kKept = "gamepads";
  int ended = 0, without_a_miss = 0;
  std::string skin;  // the chosen one; none: built in
  void Json(JsonFields& f) { f("won", ended)("without_a_miss", without_a_miss)("skin", skin); }
};

struct Skin {
  const char *id, *desc;  // the id is also that of its task, and of its folder in assets/bundles/skins
  int Sung::* count;
  int target;
};
constexpr Skin kSkins[] = {{"neon_signs", "Sing 10 songs to their end", &Sung::ended, 10},
                           {"chalk", "Sing 3 songs without a miss", &Sung::without_a_miss, 3}};

bool Earned(const Request& request, const std::string& id) { return Owns(request, "arrow/" + id); }

// Both halves lie in one bundle.
RewardModel Reward(const Request& request, const std::string& id) {
  const RemoteLocationModel bundle = BundleOf(request, "skins/" + id);
  return {
      .Type = RewardType::GamePadBundle, .Arrow = ArrowModel{id, bundle}, .ClickEffect = ClickEffectModel{id, bundle}};
}

const Route list("GET", "/korvandel/gamepad/list", [](const Request& request) {
  const Sung& mine = request.Mine<Sung>();
  Json bundles = Json::Array{Json::Object{{"type", 0}}};
  for (const Skin& skin : kSkins) {
    const TaskModel task{.Tid = skin.id,
                         .Desc = skin.desc,
                         .Target = skin.target,
                         .Finish = std::min(mine.*skin.count, skin.target),
                         .Rewards = {Reward(request, skin.id)},
                         .Status = Earned(request, skin.id) ? TaskRewardStatus::Received : TaskRewardStatus::Incomplete,
                         .NeedProgress = true};
    bundles.Add(Json::Object{
        {"type", 1}, {"task", platform::WriteJson(task)}, {"preview", platform::WriteJson(Painted(request, skin.id))}});
  }
  return Ok(Json::Object{{"bundles", bundles}});
});

const Route choose("POST", "/korvandel/gamepad/config", [](const Request& request) {
  const std::string id = request.body["arr_id"].String();
  Sung& mine = request.Mine<Sung>();
  if (id != ArrowModel().ArrowID && !Earned(request, id)) return Refuse(6, "You don't have this skin.");
  mine.skin = id == ArrowModel().ArrowID ? "" : id;
  return Ok();
});

const PlayListener count([](const Request& request, const CountedPlay& play, Json&) {
  if (!play.Ended()) return;
  Sung& mine = request.Mine<Sung>();
  ++mine.ended;
  mine.without_a_miss += play.full_combo;
  for (const Skin& skin : kSkins) {
    if (mine.*skin.count < skin.target || Earned(request, skin.id)) continue;
    Give(request, {Reward(request, skin.id)});
    Say(*request.server, PlayerId(request.account), ServerPostAppHint, Json::Object{{"gamepad_bundle_tid", skin.id}});
  }
});

}  // namespace

int SongsEnded(const Request& who) { return who.Mine<Sung>().ended; }

void AddSkin(const Request& who, Json& user) {
  const std::string& id = who.Mine<Sung>().skin;
  const RewardModel skin =
      id.empty() ? RewardModel{.Arrow = ArrowModel(), .ClickEffect = ClickEffectModel()} : Reward(who, id);
  user.Set("arrow", platform::WriteJson(skin.Arrow)).Set("click_effect", platform::WriteJson(skin.ClickEffect));
}

}  // namespace game::devserver
