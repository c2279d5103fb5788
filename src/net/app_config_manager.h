#pragma once
// The app's settings that the server decides. Each has a default, so that a start without network plays as well; the
// last ones received hold until new ones come.
//
//   if (AppConfigManager::DecorEnable()) ...

#include "foundation/singleton.h"
#include "net/ab_manager.h"

namespace game {

// One setting. What cannot be read, or lies outside the bounds, is reported.
template <class T>
struct ConfigKey {
  const char* name;
  T absent;
  T unreadable = absent;
  double least = 0, most = 1e6;
  T operator()() const;
};

// Of the socket that the player keeps open through the whole run. Times in ms.
struct AppWebSocketConfig {
  int GeneralInterval = 5000;  // between signs of life
  int GamingInterval = 2000;   // the same in a game's room
  int GeneralToleranceTime = 600000;
  std::string GeneralWSURL = ABManager::WebSocketHost() + "/ws/home";
  void Json(JsonFields& f) {
    f.Within("general_interval", GeneralInterval, 1, 6e5).Within("gaming_interval", GamingInterval, 1, 6e5);
    f.Within("general_tolerance_time", GeneralToleranceTime, 1, 864e5)("general_ws_url", GeneralWSURL);
  }
};

class AppConfigManager : public Singleton<AppConfigManager> {
 public:
  AppConfigManager();
  Task<> FetchAsync(int timeout, std::function<void()> finished = {});  // timeout in s; never fails
  static Task<> DidFinishLaunchAsync(int timeout) { return Instance().FetchAsync(timeout); }
  static void DidFinishLaunch(std::function<void()> finished = {}) { Instance().FetchAsync(15, std::move(finished)); }

  // Those that several files read. All others stand beside their only reader:
  //   constexpr ConfigKey<int> kRoomIDLength{"room_id_length", 6};
  static constexpr ConfigKey<bool> CloseStoryMode{"close_story", false, true},
      IsStoryInternalADNeeded{"story_interval_ad", true}, DecorEnable{"decor_enable", false, true};
  static constexpr ConfigKey<int> GetMissReduceHp{"miss_reduce_hp", 3};

  static void Use(Json settings) { Instance().configs = std::move(settings); }  // where there is no server
  static AppWebSocketConfig GetWebSocketConfig();
  static bool Plain();  // the server wants the game without seasons, contests and offers

  // By name, for settings that one feature reads.
  static const Json& TryGetValue(const std::string& key) { return Instance().configs[key]; }  // null when absent
  static Json TryGetTree(const std::string& key);  // an object or a list; it may come as a text
  static std::optional<double> TryGetNumValue(const std::string& key);
  static int64_t TryGetLongValue(const std::string& key, int64_t otherwise);
  static bool TryGetBooleanValue(const std::string& key, bool otherwise) {
    return ConfigKey<bool>{key.c_str(), otherwise}();
  }

 private:
  Task<> TryFetch(int timeout, std::function<void()> finished);
  Json configs;
};

}  // namespace game
