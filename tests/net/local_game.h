#pragma once
// The game's server in this process, and a frame loop that waits for its answers.

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "devserver/control.h"
#include "foundation/app_state.h"
#include "foundation/preferences.h"
#include "foundation/singleton_mono.h"
#include "net/ab_manager.h"
#include "platform/draw/screen.h"
#include "platform/run/steps.h"
#include "platform/tree/scene.h"

namespace game {

struct ApiPaths {  // what tests ask the server about
  static constexpr auto UDID = "/common/unique_device_id";
  static constexpr auto TIME_SYNC = "/common/time/sync";
  static constexpr auto APP_CONFIG = "/app_config";
  static constexpr auto DYNAMIC_CONFIG = "/app_config/dynamic";
  static constexpr auto APP_LOG = "/service/log/event";
  static constexpr auto STAGE_LIST = "/korvandel/stage/list";
  static constexpr auto STAGE_UNLOCK = "/korvandel/stage/unlocking";
  static constexpr auto RESULT_REPORT = "/korvandel/result/report";
  static constexpr auto RESULT_REWARD = "/korvandel/result/reward";
  static constexpr auto FAVORITE_ADD = "/korvandel/favorite/add";
  static constexpr auto USER_WEALTH = "/korvandel/user/wealth";
  static constexpr auto V2_USER_PROFILE = "/korvandel/user/profile/v2";
  static constexpr auto USER_BOX_LIST = "/korvandel/user/box/list";
  static constexpr auto OWN_ROLE = "/korvandel/role/own";
  static constexpr auto ONLINE_ROLE_CONFIG = "/korvandel/role/config";
};

inline double frame_length = 0.016;  // s; as long as it takes, 0.001, where others play along

// A busy machine may take its time.
template <class Condition>
bool FramesUntil(Condition holds) {
  const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(60);
  while (!holds() && std::chrono::steady_clock::now() < end) {
    StepFrame(frame_length);
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
  return holds();
}

// The result of a task, or its error.
template <class T>
T Await(Task<T> task) {
  if (!FramesUntil([&] { return task.Ended(); })) throw std::runtime_error("the task does not end");
  return std::move(task).operator co_await().await_resume();
}

class LocalGame : public testing::Test {
 protected:
  void SetUp() override {
    SetScreenSize({1080, 1920});
    PlayerPrefsSaveManager::DeleteAll();
    ABManager::OwnAPIHost = server.Origin();
    ABManager::OwnWebSocketHost = server.SocketOrigin();
    Set("first_song", 0);
    Set("worldboss", "closed");  // it comes on some days only
  }
  void Set(const char* name, const Json& value) {  // see devserver/control.h
    server.Do([&] { server.Common().Of<devserver::Settings>().values.Set(name, value); });
  }
  void TearDown() override {
    End();
    PlayerPrefsSaveManager::DeleteAll();
  }
  // The game's end: what is not on the disk is lost.
  static void End() {
    ClearWorld();
    SingletonHelper::DestroyAllInstance();
    SingletonMonoHelper::DestroyAllInstance();
    FreeTheDead();
  }
  static void Do(std::string steps) { Await(RunSteps(std::move(steps))); }  // throws for one that can't be done
  devserver::Request Last(const std::string& path) { return server.Served(path).back().request; }

  devserver::Server server;
};

}  // namespace game
