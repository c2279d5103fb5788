#pragma once
// What the player and the game do, told to the server's log; a little of it also to outside services.
//
//   Tracker::V2_Send(Tracker::Category::GAME, Tracker::Event::FINISH, stage.sid, {{"score", 1200}});

#include "platform/system/services.h"
#include "telemetry/server_log_manager.h"

namespace game {

struct Tracker {
  struct Category {
    static constexpr auto ATTRIBUTE = "attribute", SETTING = "setting", GAME_AD = "game_ad",
                          PERFORMANCE = "performance", PUSH = "push", GAME = "game", GAME_PROGRESS = "game_progress";
  };
  struct Event {
    static constexpr auto START = "start", REVIVE = "revive", FINISH = "finish", ABILITY = "ability", SKIN = "skin",
                          VSPlayRoom = "game_room", VSEndRoom = "end_page", PrivateRoom = "private_room",
                          BossHome = "boss_fight_home", BossPlayRoom = "boss_fight_game_room",
                          BossEndRoom = "boss_fight_end_page", WorldBossPlayRoom = "world_boss_game_room",
                          TeamVSPlayRoom = "multiplayer_battle_game_room", TeamVSHome = "multiplayer_battle_home",
                          GuildWorldBossHome = "clan_world_boss", GuildTeamVSHome = "clan_3v3";
  };
  struct AFEvent {
    static constexpr auto finishTutorial = "finish_tutorial", game15Second = "game_15_second",
                          gameFinishOneRound = "game_finish_1_round", manualADImpression = "manual_ad_impression",
                          passiveADImpression = "passive_ad_impression", dayOneRetention = "day_one_retention",
                          gameBegin = "game_begin_1_round_repeat";
  };
  using Extra = std::optional<Json::Object>;
  using Refer = std::optional<std::string>;

  static void SetupLogger();  // once the device's id may be known

  // To the server's log. The first two do nothing without a category, an event or a label.
  static void V2_Send(const std::string& category, const std::string& event, const std::string& label,
                      Extra extra = {}, Refer refer = {});  // as "v2_CATEGORY_EVENT"
  static void Send(const std::string& category, const std::string& event, const std::string& label, Json value = {},
                   Refer refer = {}, Extra extra = {});  // as "CATEGORY_EVENT"
  static void V2_AppLog(const std::string& event, const std::string& label, Extra extra = {}, Refer refer = {});
  static void ServerLog(const std::string& event, const std::string& label, Json value = {}, Refer refer = {},
                        Extra extra = {});
  static void SendTrackServerLog(const std::string& event, const std::string& label, Extra extra = {}) {
    V2_AppLog(event, label, std::move(extra));
  }
  // Traces, only while the server's configuration asks for them.
  static void SendTrackServerLogForConfigKey(const std::string& event, const std::string& label, Json value = {},
                                             Refer refer = {}, Extra extra = {});

  // To the analytics, when there are any. Once: in the life of an installation.
  static Task<> SendPlatformAnalytics(std::string event, Services::Values values = {});
  static Task<> SendPlatformAnalyticsOnce(std::string event);

  // To the attribution.
  static void SendAF(const std::string& event, const Services::Values& values = {});
  static void SendAFOnce(const std::string& event, const Services::Values& values = {});
  static void SetAFCustomerUserId(const std::string& id) { OutsideServices().SetAttributionUser(id); }
  static std::string AttributionId();
};

}  // namespace game
