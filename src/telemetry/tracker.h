#pragma once
// What the player and the game do, told to the server's log; a little of it also to outside services.
//
//   Tracker::Send("v2_home_song_list", "click_play", {{"sid", song.Sid}});
//   Tracker::Send("v2_battle_mode_edit_team", "enter", {}, "private_room");  // from where

#include <map>
#include <string>

#include "platform/data/json.h"
#include "platform/run/task.h"

namespace game {

struct Tracker {
  using Values = std::map<std::string, std::string>;

  static void SetupLogger();  // once the device's id may be known

  // To the server's log. Nothing is sent without a label, or when the end of the event's name is missing.
  static void Send(const std::string& event, const std::string& label, const Json::Object& extra = {},
                   const std::string& refer = "");
  // Also as "v2_EVENT".
  static void SendBoth(const std::string& event, const std::string& label, const Json::Object& extra = {});
  static void Trace(const std::string& point, const std::string& value);  // only while the configuration asks for it

  // To the analytics, when there are any. Once: in the life of an installation.
  static Task<> SendPlatformAnalytics(std::string event, Values values = {});
  static Task<> SendPlatformAnalyticsOnce(std::string event);

  // To the attribution.
  static void SendAF(const std::string& event, const Values& values = {});
  static void SendAFOnce(const std::string& event);
  static std::string AttributionId();
};

}  // namespace game
