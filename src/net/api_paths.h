/*
 * Gathers the request paths of the server as compile-time constants, so that callers name an
 * endpoint instead of spelling its text. Each value begins with a slash and holds neither host nor
 * query, so a host kept without a path, as in ABManager, can stand directly before it. The first
 * group lies outside /korvandel; the groups after it all lie under that prefix, which is written
 * out in each value. Names and paths are not spelt alike everywhere, so the value, not the name,
 * tells which endpoint is called.
 */
#pragma once
// The paths of the game's server. URLHelper inherits them: URLHelper::STAGE_LIST.

namespace game {

// With auto, each member is a const char*, not a std::string. Two of them cannot be joined with +,
// and == compares addresses instead of text, so turn one side into a std::string first. Static
// constexpr members are implicitly inline: many sources may include them without a separate
// definition, and a class that inherits them gains no data.
struct ApiPaths {
  // Service and configuration
  static constexpr auto INIT_CONFIG = "/common/init/config";
  static constexpr auto UDID = "/common/unique_device_id";
  static constexpr auto TIME_SYNC = "/common/time/sync";
  // AppConfigManager::TryFetch spells this path out itself, so a change here has to be made there
  // too.
  static constexpr auto APP_CONFIG = "/app_config";
  // Although it lies below APP_CONFIG, this is a whole text of its own; changing APP_CONFIG does
  // not move it.
  static constexpr auto ADS_CONFIG = "/app_config/advertise";
  // AppDynamicConfigManager::TryFetch also has this path as a literal, so the two must be changed
  // together.
  static constexpr auto DYNAMIC_CONFIG = "/app_config/dynamic";
  static constexpr auto APP_LOG = "/service/log/event";
  static constexpr auto PUSH_TOKEN = "/common/push/token";
  static constexpr auto FEEDBACK = "/common/feedback";
  static constexpr auto COMMON_PROMPT = "/common/prompt";

  // Songs, stories and results
  static constexpr auto STAGE_INFO = "/korvandel/stage/info";
  static constexpr auto STAGE_LIST = "/korvandel/stage/list";
  // The path says "unlocking" where the name says UNLOCK, as with STORY_UNLOCK below; a search of
  // server logs for "unlock" alone finds both.
  static constexpr auto STAGE_UNLOCK = "/korvandel/stage/unlocking";
  static constexpr auto STAGE_FREE = "/korvandel/stage/free";
  static constexpr auto STORY_INFO = "/korvandel/story/info";
  static constexpr auto STORY_LIST = "/korvandel/story/list";
  static constexpr auto STORY_UNLOCK = "/korvandel/story/unlocking";
  static constexpr auto RESULT_REPORT = "/korvandel/result/report";
  static constexpr auto RESULT_REWARD = "/korvandel/result/reward";
  // Ends in "info", unlike the stage, story and favorite lists, so the path cannot be derived from
  // the name.
  static constexpr auto ADVENTURE_LIST = "/korvandel/adventure/info";
  static constexpr auto FAVORITE_LIST = "/korvandel/favorite/list";
  static constexpr auto FAVORITE_ADD = "/korvandel/favorite/add";
  static constexpr auto FAVORITE_DELETE = "/korvandel/favorite/delete";

  // User and account
  static constexpr auto USER_WEALTH = "/korvandel/user/wealth";
  static constexpr auto USER_PROFILE = "/korvandel/user/profile";
  // The version stands first in the name but last in the path. Both versions keep a constant, so a
  // change to one leaves the callers of the other where they are.
  static constexpr auto V2_USER_PROFILE = "/korvandel/user/profile/v2";
  static constexpr auto USER_BOX_LIST = "/korvandel/user/box/list";
  static constexpr auto USER_LOGIN = "/korvandel/user/login";
  static constexpr auto USER_LOGOUT = "/korvandel/user/logout";
  // The path has no "account" in it: it is the user itself that stands before "delete".
  static constexpr auto USER_ACCOUNT_DELETE = "/korvandel/user/delete";
  static constexpr auto USER_TRANSFER = "/korvandel/user/transfer";

  // Characters
  static constexpr auto OWN_ROLE = "/korvandel/role/own";
  static constexpr auto ROLE_COLLECTION = "/korvandel/role/collection";
  static constexpr auto ROLE_CHALLENGE_INFO = "/korvandel/role/challenge/info";
  static constexpr auto ROLE_UNLOCKING = "/korvandel/role/unlocking";
  static constexpr auto ROLE_UNLOCKING_V2 = "/korvandel/role/unlocking/v2";
  // ONLINE appears only in the name; the path is plain role/config, next to role/info.
  static constexpr auto ONLINE_ROLE_CONFIG = "/korvandel/role/config";
  static constexpr auto ROLE_INFO = "/korvandel/role/info";
  static constexpr auto ROLE_PREVIEW = "/korvandel/role/preview";
  static constexpr auto ROLE_ACTION = "/korvandel/role/action";
  // The gamepad paths stand in this group but are siblings of /korvandel/role, not children of it.
  static constexpr auto GAMEPAD_LIST = "/korvandel/gamepad/list";
  static constexpr auto GAMEPAD_CONFIG = "/korvandel/gamepad/config";

  // Tasks and sign-in
  static constexpr auto SIGN_IN = "/korvandel/task/signin";
  // Reward paths in this group extend the path of their task: signin gives signin/reward, and
  // battle gives battle/reward.
  static constexpr auto SIGN_IN_REWARD = "/korvandel/task/signin/reward";
  static constexpr auto TASK_BATTLE = "/korvandel/task/battle";
  static constexpr auto TASK_BATTLE_REWARD = "/korvandel/task/battle/reward";
  static constexpr auto TASK_BATTLE_EXCHANGE = "/korvandel/task/battle/exchange";
  static constexpr auto TASK_PERIOD_LIST = "/korvandel/task/period/list";
  // The exception to that nesting: "list" and "reward" are siblings under task/period, so
  // appending "/reward" to TASK_PERIOD_LIST would give a different path.
  static constexpr auto TASK_PERIOD_REWARD = "/korvandel/task/period/reward";

  // Shop
  static constexpr auto SHOP_GOODS = "/korvandel/shop/goods";
  static constexpr auto SHOP_GOODS_PURCHASE = "/korvandel/shop/goods/purchase";
  static constexpr auto SHOP_GOODS_DISCOUNT = "/korvandel/shop/goods/discount";
  // Lottery, emoticon and entryeffect lie under shop/goods, though their names leave GOODS out.
  static constexpr auto SHOP_LOTTERY = "/korvandel/shop/goods/lottery";
  static constexpr auto SHOP_EMOTICON = "/korvandel/shop/goods/emoticon";
  static constexpr auto SHOP_ENTRYEFFECT = "/korvandel/shop/goods/entryeffect";
  // Grouped with the shop, but its path belongs to /korvandel/battle.
  static constexpr auto ITEM_OPERATION = "/korvandel/battle/item/operation";

  // Leaderboards
  static constexpr auto LEADERBOARD_REGION = "/korvandel/leaderboard/region";
  static constexpr auto LEADERBOARD_WORLD = "/korvandel/leaderboard/world";
  static constexpr auto LEADERBOARD_CHALLENGE = "/korvandel/leaderboard/challenge";
  static constexpr auto LEADERBOARD_CHALLENGE_PRIZE = "/korvandel/leaderboard/challenge/prize";
  static constexpr auto LEADERBOARD_RULES = "/korvandel/leaderboard/rules";

  // Versus battles
  static constexpr auto BATTLE_REWARD = "/korvandel/battle/reward";
  static constexpr auto VS_PROCESS_REPORT = "/korvandel/battle/process/report";
  static constexpr auto VS_PROCESS_RESOURCE = "/korvandel/battle/process/resource";
  static constexpr auto VS_PROCESS_RESOURCE_V2 = "/korvandel/battle/process/resource/v2";
  static constexpr auto VS_BATTLE_SEASON = "/korvandel/battle/season";
  static constexpr auto VS_BATTLE_REPORT = "/korvandel/battle/report";
  static constexpr auto VS_BATTLE_REPORT_FEVER = "/korvandel/battle/report/fever";
  // This one already carries v2, while the action and error paths hang below the bare "match". Do
  // not build them from this constant: appending "/action" would give
  // /korvandel/battle/match/v2/action.
  static constexpr auto VS_BATTLE_MATCH = "/korvandel/battle/match/v2";
  static constexpr auto VS_BATTLE_MATCH_ACTION = "/korvandel/battle/match/action";
  static constexpr auto VS_BATTLE_MATCH_ERROR = "/korvandel/battle/match/error";
  static constexpr auto VS_BATTLE_EXCHANGE = "/korvandel/battle/exchange";
  static constexpr auto VS_ACTIVITY_TASKS = "/korvandel/battle/activity/tasks";
  static constexpr auto VS_ACTIVITY_REWARDS = "/korvandel/battle/activity/rewards";
  // Differs from VS_ACTIVITY_REWARDS by the final s alone, in the name and in the path. Either
  // compiles in place of the other, so check which one a call needs.
  static constexpr auto VS_ACTIVITY_REWARD = "/korvandel/battle/activity/reward";
  static constexpr auto VS_MAILBOX_MAIL = "/korvandel/battle/mailbox/mail";
  // The double underscores are part of the path and must stay.
  static constexpr auto VS_BATTLE_DEBUG = "/korvandel/battle/__debug__";
  // From here the names drop the VS prefix, but the paths remain under /korvandel/battle like the
  // others of the group.
  static constexpr auto KEEPSAKE_TASKS = "/korvandel/battle/keepsake/tasks";
  static constexpr auto BATTLE_ARENA = "/korvandel/battle/arena";

  // Online rooms
  static constexpr auto ONLINE_VS_BATTLE_ROOM_CREATE = "/korvandel/battle/room/create";
  static constexpr auto ONLINE_VS_BATTLE_ROOM_JOIN = "/korvandel/battle/room/join";
  static constexpr auto ONLINE_VS_BATTLE_ROOM_QUIT = "/korvandel/battle/room/quit";
  // The name leaves BATTLE out, yet the path shares battle/room with create, join and quit.
  static constexpr auto ONLINE_VS_ROOM_CONFIG = "/korvandel/battle/room/config";

  // Summon and god slaying
  static constexpr auto SUMMON_LEADERBOARD = "/korvandel/battle/summon/leaderboard";
  static constexpr auto SUMMON_TASKS = "/korvandel/battle/summon/tasks";
  static constexpr auto SUMMON_REWARD = "/korvandel/battle/summon/reward";
  // The three god slaying paths lie directly under battle, not under battle/summon as the names
  // suggest, and write "godslaying" as one word.
  static constexpr auto SUMMON_GOD_SLAYING_CREATE = "/korvandel/battle/godslaying/create";
  static constexpr auto SUMMON_GOD_SLAYING_JOIN = "/korvandel/battle/godslaying/join";
  static constexpr auto SUMMON_GOD_SLAYING_QUIT = "/korvandel/battle/godslaying/quit";

  // Trial
  static constexpr auto TRIAL_PREPARE_LIST = "/korvandel/battle/trial/prepare/list";
  static constexpr auto TRIAL_PREPARE_CHOICE = "/korvandel/battle/trial/prepare/choice";
  static constexpr auto TRIAL_PREPARE_RECORD = "/korvandel/battle/trial/prepare/record";
  // Report, confirm and submit each extend TRIAL_PREPARE_RECORD. This report is not TRIAL_REPORT,
  // which lies directly under trial.
  static constexpr auto TRIAL_PREPARE_RECORD_REPORT = "/korvandel/battle/trial/prepare/record/report";
  static constexpr auto TRIAL_PREPARE_RECORD_CONFIRM = "/korvandel/battle/trial/prepare/record/confirm";
  static constexpr auto TRIAL_PREPARE_RECORD_SUBMIT = "/korvandel/battle/trial/prepare/record/submit";
  static constexpr auto TRIAL_LIST = "/korvandel/battle/trial/list";
  static constexpr auto TRIAL_COMMENT = "/korvandel/battle/trial/comment";
  // The name stops at PROCESS, but the path goes on to process/resource, the same ending as
  // VS_PROCESS_RESOURCE has outside the trial.
  static constexpr auto TRIAL_PROCESS = "/korvandel/battle/trial/process/resource";
  static constexpr auto TRIAL_REPORT = "/korvandel/battle/trial/report";

  // Boss fight, world boss, team versus
  static constexpr auto BOSS_FIGHT_CREATE = "/korvandel/battle/bossfight/create";
  static constexpr auto BOSS_FIGHT_JOIN = "/korvandel/battle/bossfight/join";
  static constexpr auto BOSS_FIGHT_QUIT = "/korvandel/battle/bossfight/quit";
  static constexpr auto BOSS_FIGHT_INFO = "/korvandel/battle/bossfight/info";
  static constexpr auto BOSS_FIGHT_REWARD = "/korvandel/battle/bossfight/reward";
  // World boss has match and leaderboard paths but no info or reward, while boss fight has info
  // and reward but no match, so code for one cannot be carried over by swapping the prefix.
  static constexpr auto WORLD_BOSS_MATCH = "/korvandel/battle/worldboss/match";
  static constexpr auto WORLD_BOSS_QUIT = "/korvandel/battle/worldboss/quit";
  static constexpr auto WORLD_BOSS_LEADERBOARD = "/korvandel/battle/worldboss/leaderboard";
  // The guild ranking lies below the general one, as a further segment and not as a query
  // parameter.
  static constexpr auto WORLD_BOSS_LEADERBOARD_GUILD = "/korvandel/battle/worldboss/leaderboard/guild";
  static constexpr auto WORLD_BOSS_CREATE = "/korvandel/battle/worldboss/create";
  static constexpr auto WORLD_BOSS_JOIN = "/korvandel/battle/worldboss/join";
  static constexpr auto TEAM_VS_MATCH = "/korvandel/battle/teamvs/match";
  static constexpr auto TEAM_VS_CREATE = "/korvandel/battle/teamvs/create";
  static constexpr auto TEAM_VS_JOIN = "/korvandel/battle/teamvs/join";
  static constexpr auto TEAM_VS_QUIT = "/korvandel/battle/teamvs/quit";
  static constexpr auto TEAM_VS_INFO = "/korvandel/battle/teamvs/info";
  static constexpr auto TEAM_VS_REWARD = "/korvandel/battle/teamvs/reward";

  // Friends and emoticons
  static constexpr auto FRIEND_LIST = "/korvandel/friend/list";
  static constexpr auto FRIEND_SEARCH = "/korvandel/friend/search";
  static constexpr auto FRIEND_PENDING = "/korvandel/friend/pending";
  static constexpr auto FRIEND_APPLY = "/korvandel/friend/apply";
  static constexpr auto FRIEND_REMOVE = "/korvandel/friend/remove";
  // Friends have one pending and one process path directly under friend; guilds split both between
  // apply and invite.
  static constexpr auto FRIEND_PROCESS = "/korvandel/friend/process";
  static constexpr auto EMOTICON_LIST = "/korvandel/emoticon/list";
  static constexpr auto EMOTICON_SYNC = "/korvandel/emoticon/sync";

  // Guild
  static constexpr auto GUILD_INTRO = "/korvandel/guild/intro";
  static constexpr auto GUILD_RECOMMEND = "/korvandel/guild/recommend";
  static constexpr auto GUILD_SEARCH = "/korvandel/guild/search";
  static constexpr auto GUILD_CREATE = "/korvandel/guild/create";
  static constexpr auto GUILD_APPLY = "/korvandel/guild/apply";
  static constexpr auto GUILD_APPLY_PENDING = "/korvandel/guild/apply/pending";
  static constexpr auto GUILD_APPLY_PROCESS = "/korvandel/guild/apply/process";
  static constexpr auto GUILD_DETAIL = "/korvandel/guild/detail";
  static constexpr auto GUILD_INVITE = "/korvandel/guild/invite";
  // Mirrors the apply paths above: the bare path, then pending and process below it. Take care not
  // to mix the two families, since their names differ in one word only.
  static constexpr auto GUILD_INVITE_PENDING = "/korvandel/guild/invite/pending";
  static constexpr auto GUILD_INVITE_PROCESS = "/korvandel/guild/invite/process";
  static constexpr auto GUILD_MEMBER_DESIGNATE = "/korvandel/guild/member/designate";
  static constexpr auto GUILD_MEMBER_REMOVE = "/korvandel/guild/member/remove";
  static constexpr auto GUILD_QUIT = "/korvandel/guild/quit";
  static constexpr auto GUILD_DISBAND = "/korvandel/guild/disband";
  static constexpr auto GUILD_PROFILE = "/korvandel/guild/profile";
};

}  // namespace game
