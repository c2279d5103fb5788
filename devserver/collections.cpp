// The singers of a season. Whoever has all but one of them gets the last, unless that is the one who joins on the ladder.

#include "devserver/collections.h"

#include <algorithm>

#include "devserver/belongings.h"
#include "devserver/config.h"
#include "devserver/content.h"
#include "devserver/once.h"
#include "devserver/roles.h"
#include "devserver/season.h"
#include "models/dynamic_config.h"

namespace game::devserver {
namespace {

constexpr int kGivenAway = 1;

struct Member {
  const char *rid, *how, *link;
  bool on_ladder = false;
};
constexpr Member Climb(const char* rid) {
  return {rid, "Climb to Platinum", "local://battle?open_dialog=vs_rank_reward", true};
}
constexpr Member Sing(const char* rid) { return {rid, "Sing different songs", "local://main"}; }
constexpr Member kPorter{"snail_porter", "Win on the third board",
                         "local://battle?open_dialog=roulette&dialog_index=board3"},
    kHedge{"sunday_hedge", "Draw New Voices", "local://shop?id=new_voices"};
constexpr Member kCollections[][4] = {{Climb("stilt_walker"), kPorter, kHedge, Sing("deep_diver")},
                                      {Sing("deep_diver"), kPorter, kHedge, Sing("midnight_cook")},  // the Eel revives
                                      {Climb("wheel_racer"), kPorter, kHedge, Sing("midnight_cook")},
                                      {Climb("pepper_aunt"), kPorter, kHedge, Sing("deep_diver")},
                                      {Climb("half_tailor"), kPorter, kHedge, Sing("midnight_cook")},
                                      {Climb("broom_major"), kPorter, kHedge, Sing("deep_diver")}};

constexpr const char* kDialogs[std::size(kCollections)] = {"seasons/street_and_sea"};  // bundles with their own dialog

std::string IdOf(const Request& request) { return "season_" + std::to_string(SeasonOf(request).id); }
const auto& CollectionOf(const Request& request) { return OfSeason(kCollections, SeasonOf(request).number); }
bool Owned(const Request& request, const Member& member) { return Owns(request, std::string("role/") + member.rid); }
int GivenAway(const Request& request) {
  const auto missing = [&](const Member& member) { return member.on_ladder && !Owned(request, member); };
  return std::ranges::any_of(CollectionOf(request), missing) ? 0 : kGivenAway;
}

const SeasonPart id([](const Request& request, Json& season) { season.Set("collection_id", IdOf(request)); });

const ConfigSection descriptions("collection_info", [](const Request& request) {
  RoleCollectionDescriptorModel descriptor{.AutoUnlockCount = GivenAway(request)};
  for (const Member& member : CollectionOf(request)) descriptor.rids.push_back(member.rid);
  DynamicCollectionListModel collection{.Description = "Singers", .CollectionDescriptor = descriptor};
  if (const char* bundle = OfSeason(kDialogs, SeasonOf(request).number)) {
    collection.Prefab.emplace().Name = "SeasonSingers";
    collection.Prefab->Android = BundleOf(request, bundle);
  }
  Json all = Json::Object{{IdOf(request), platform::WriteJson(collection)}};
  for (const auto& [other, figures] : Collection::All())
    if (figures->look) all.Set(other, platform::WriteJson(figures->look(request)));
  return all;
});

const Route list("GET", "/korvandel/role/collection", [](const Request& request) {
  if (const Collection* other = Collection::Find(request.Query("collection_id"))) return Ok(other->describe(request));
  CollectionRolesModel reply;
  if (request.Query("collection_id") == IdOf(request))
    for (const Member& member : CollectionOf(request))
      reply.collectionRoles.push_back({.Role = *RoleReward(request, member.rid).Role,
                                       .Desc = member.how,
                                       .OpenUrl = member.link,
                                       .Type = CollectionModel::CollectionType::UnlockFromElsewhere});
  return Ok(platform::WriteJson(reply));
});

const Order unlock("/korvandel/role/unlocking/v2", [](const Request& request) {
  const auto& members = CollectionOf(request);
  const auto missing = std::ranges::count_if(members, [&](const Member& member) { return !Owned(request, member); });
  if (request.body["collection_id"] != Json(IdOf(request)) || missing == 0 || missing > GivenAway(request))
    return Refuse(29, "There is nothing to unlock.");
  Json roles = Json::Object{};
  for (const Member& member : members) {
    if (Owned(request, member)) continue;
    const RewardModel reward = RoleReward(request, member.rid);
    Give(request, {reward});
    roles.Set(member.rid, Json::Object{{"role", platform::WriteJson(*reward.Role)},
                                       {"unlocked_ex_level", platform::WriteJson(reward.UnlockedEXLevel)},
                                       {"preview", platform::WriteJson(reward.BFPreview)}});
  }
  return Ok(Json::Object{{"roles", roles}});
});

}  // namespace
}  // namespace game::devserver
