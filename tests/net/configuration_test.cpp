/*
 * Follows configurations from the server, the cache on disk and the remote service to the typed
 * values that the game reads. The tests put a reply into one of these places, let the manager load
 * it, and then check both what is read and what was kept for the next run. Failures are set on the
 * server beforehand, and reports go to an error sink that a test can count.
 */
#include "local_game.h"
#include "net/app_config_manager.h"
#include "net/app_dynamic_config_manager.h"
#include "net/cacheable_download.h"
#include "platform/data/files.h"
#include "platform/data/preferences.h"
#include "platform/system/services.h"

namespace game {
namespace {

// A key is called to read its value and answers with the default given here when the configuration
// lacks it. The default of the first is true, so a "False" that was understood can be told from
// one that was ignored.
constexpr ConfigKey<bool> kTutorialClosed{"gbjc", true};
constexpr ConfigKey<int> kRoomIDLength{"room_id_length", 6}, kAttackerValue{"attacker_fixed_value", 50},
    kSearchTime{"vs_match_duration", 60, 60, 1, 600};
constexpr ConfigKey<float> kEnergy{"reduce_energy", 0.2f};

class Configurations : public LocalGame {
 protected:
  void TearDown() override {
    LocalGame::TearDown();
    // The sink would otherwise stay in place for the next test.
    SetErrorSink(nullptr);
  }
  // As if it had come in the last run.
  static void KeepAppConfig(const std::string& data) {
    // The text is stored as a whole reply, wrapper included. The manager is then destroyed so that
    // the next read builds it from this text.
    Prefs().SetText("Qz.ACM.ACNK", R"({"status":1,"err_code":41,"data":)" + data + "}");
    AppConfigManager::DestroyImmediate();
  }
};

TEST_F(Configurations, AnswerWithDefaultsForWhatIsAbsentOrUnreadable) {
  int reported = 0;
  SetErrorSink([&](auto) { ++reported; });
  EXPECT_FALSE(AppConfigManager::DecorEnable());
  EXPECT_TRUE(kTutorialClosed());
  EXPECT_EQ(kRoomIDLength(), 6);
  EXPECT_EQ(AppConfigManager::GetWebSocketConfig().GamingInterval, 2000);
  // Absent values are normal and are not reported.
  EXPECT_EQ(reported, 0);

  // The reply mixes forms that can be converted with two that can't. A number stands for a bool,
  // "False" for false, "8.9" for the int 8, and a tree comes as JSON inside a string. "many" is no
  // number and the duration is out of range.
  KeepAppConfig(
      R"({"decor_enable":1,"gbjc":"False","attacker_fixed_value":"many","room_id_length":"8.9","reduce_energy":1,"vs_match_duration":-2147483648,
                    "websocket":{"gaming_interval":5},"need_upgrade_trigger":"{\"pass\":\"2.0\"}"})");
  EXPECT_TRUE(AppConfigManager::DecorEnable());
  EXPECT_EQ(kAttackerValue(), 50);
  EXPECT_EQ(reported, 2);
  // The value is below the lower bound of 1. It is not raised to 1: the answer is 60, with one
  // more report.
  EXPECT_EQ(kSearchTime(), 60);
  EXPECT_EQ(reported, 3);
  EXPECT_FALSE(kTutorialClosed());
  EXPECT_EQ(kRoomIDLength(), 8);
  EXPECT_EQ(kEnergy(), 1);
  EXPECT_EQ(AppConfigManager::GetWebSocketConfig().GamingInterval, 5);
  EXPECT_EQ(AppConfigManager::TryGetTree("need_upgrade_trigger")["pass"].String(), "2.0");
  EXPECT_EQ(reported, 3);
}

TEST_F(Configurations, KeepTheLastOneWhenTheServerFails) {
  SetErrorSink([](auto) {});
  KeepAppConfig(R"({"room_id_length":4})");
  // A status of 500 is tried twice. The refusal by code that follows is asked once, which makes
  // three requests in all, and the kept length of 4 holds through both.
  server.Fail(ApiPaths::APP_CONFIG, {.times = 0, .status = 500});
  Await(AppConfigManager::DidFinishLaunchAsync(6));
  EXPECT_EQ(server.Served(ApiPaths::APP_CONFIG).size(), 2u);
  server.Fail(ApiPaths::APP_CONFIG, {.code = 50});
  Await(AppConfigManager::DidFinishLaunchAsync(6));
  EXPECT_EQ(server.Served(ApiPaths::APP_CONFIG).size(), 3u);
  EXPECT_EQ(kRoomIDLength(), 4);

  Await(AppConfigManager::DidFinishLaunchAsync(6));
  EXPECT_EQ(kRoomIDLength(), 6);
  // The manager is built again from what was stored, and the address of this server shows that the
  // last reply was kept.
  AppConfigManager::DestroyImmediate();
  EXPECT_TRUE(AppConfigManager::GetWebSocketConfig().GeneralWSURL.starts_with(server.SocketOrigin()));
}

TEST_F(Configurations, AreNotSentAgainWhileTheyHold) {
  // Two files share this name: "_nd" holds the body and "_ne" the tag that is sent as
  // If-None-Match. Without the tag file the first request has to bring the whole body.
  const std::string kept = TemporaryDirectory() + "/WebCache/qvwc_app_dynamic_config";
  DeleteFile(kept + "_ne");  // of another test
  Await(AppDynamicConfigManager::DidFinishLaunchAsync(6));
  Await(AppDynamicConfigManager::DidFinishLaunchAsync(6));
  const auto exchanges = server.Served(ApiPaths::DYNAMIC_CONFIG);
  ASSERT_EQ(exchanges.size(), 2u);
  EXPECT_FALSE(exchanges[0].request.headers.contains("if-none-match"));
  EXPECT_EQ(exchanges[1].status, 304);
  // The 304 brought no body, so this is still the one from the first exchange.
  EXPECT_TRUE(ReadFile(kept + "_nd").starts_with("{\"status\":1"));

  const auto ask = [] {
    return CacheableDownload::GetData<Json>(NetworkHelper::GetRequest(ApiPaths::DYNAMIC_CONFIG),
                                            "qvwc_app_dynamic_config");
  };
  EXPECT_TRUE(Await(ask()));
  // The tag still matches, so the server would go on answering 304 for a body that can't be read.
  // The tag is deleted with the failure, and the next request gets the whole body again.
  WriteFile(kept + "_nd", "{damaged");
  EXPECT_FALSE(Await(ask()));
  EXPECT_FALSE(FileExists(kept + "_ne"));
  EXPECT_TRUE(Await(ask()));
  // The name becomes part of a file's path, so one that leads out of the cache directory is
  // refused.
  EXPECT_THROW(Await(CacheableDownload::GetBody({}, "../name")), std::invalid_argument);
  EXPECT_THROW(Await(CacheableDownload::GetBody({}, "")), std::invalid_argument);
}

TEST_F(Configurations, DescribeSeasonsAndRewards) {
  const std::string reply = R"({"status":1,"data":{
      "season_guides":{"12":{"season":12,"dialog":{},"pages":[{"title":"a"}]}},
      "team_vs_reward":{"1":{"desc_with_args":"_$$_ wins","desc_without_args":"wins"},"2":{"desc_without_args":"plain"}},
      "world_battle":"broken",
      "localized_string":{"shop":{"title":"Sale until _$$_","days":[{"name":"Monday"}]}}}})";
  // With a body and a tag on the disk, a 304 makes the manager read this reply as if it had come
  // earlier.
  WriteFile(TemporaryDirectory() + "/WebCache/qvwc_app_dynamic_config_nd", reply);
  WriteFile(TemporaryDirectory() + "/WebCache/qvwc_app_dynamic_config_ne", "tag");
  server.Fail(ApiPaths::DYNAMIC_CONFIG, {.status = 304});
  Await(AppDynamicConfigManager::DidFinishLaunchAsync(6));

  using Config = AppDynamicConfigManager;
  const auto guide = Config::TryGetSeasonGuideModel(12);
  ASSERT_TRUE(guide && guide->Dialog);
  // The dialog is empty in the reply and the page doesn't mention a loop, so both values are
  // defaults.
  EXPECT_EQ(guide->Dialog->ColorSeason, "#FF8800");
  EXPECT_TRUE(guide->Pages.at(0).IsLoop);
  EXPECT_FALSE(Config::TryGetSeasonGuideModel(13));
  // A section of the wrong type yields nothing, and the other sections can still be read.
  EXPECT_FALSE(Config::TryGetWorldBattleModel(12));
  // An argument takes the place of _$$_. Without arguments the other text is used, as it is for
  // reward 2, which has no text with a place for one.
  EXPECT_EQ(Config::TryGetTeamVSRewardDescValue(1, {"5"}), "5 wins");
  EXPECT_EQ(Config::TryGetTeamVSRewardDescValue(1, {}), "wins");
  EXPECT_EQ(Config::TryGetTeamVSRewardDescValue(2, {"5"}), "plain");
  EXPECT_FALSE(Config::TryGetTeamVSRewardDescValue(3, {}));
  EXPECT_EQ(Config::TryGetLocalized("shop.title", {"May"}), "Sale until May");
  EXPECT_EQ(Config::TryGetLocalized("shop.days[0].name"), "Monday");
  // The path ends at an object and not at a text, so the answer is empty.
  EXPECT_EQ(Config::TryGetLocalized("shop"), "");
}

struct RemoteValues : Services {
  Values values;
  Task<bool> Available() override { co_return true; }
  // Lays its values over the defaults, as long as there are some; with none it fails. Being a
  // coroutine, it throws where the task is awaited and not at the call.
  Task<Values> FetchConfiguration(Values defaults, int64_t) override {
    if (values.empty()) throw std::runtime_error("offline");
    for (const auto& [name, value] : values) defaults[name] = value;
    co_return defaults;
  }
};

TEST_F(Configurations, TakeTheVariantsOfTheRemoteOne) {
  RemoteValues remote;
  SetOutsideServices(&remote);
  SetErrorSink([](auto) {});
  Await(ABManager::Init());
  // A failed fetch also counts as finished, so nobody waits for it, but not as fetched: the
  // defaults apply.
  EXPECT_TRUE(ABManager::FetchedFinishedOnce());
  EXPECT_FALSE(ABManager::IsFetched());
  EXPECT_EQ(ABManager::APIHost(), server.Origin());
  EXPECT_EQ(ABManager::SvAbValue(), "");

  Prefs().SetText("PREF_KEY_CACHE_FETCHED_DEFAULT", "{\"ab_flag\":");  // damaged
  // The sv_ values are joined in the order of their names. An option of 7 is unknown and "some" is
  // no number, so these two fall back to None and 0.
  remote.values = {{"sv_a", "A"},
                   {"sv_b", "B"},
                   {"open_ad_enable", "7"},
                   {"fast_ad_disable", "true"},
                   {"free_song_policy", "some"},
                   {"API_HOST", "https://other"}};
  Await(ABManager::Init());
  EXPECT_TRUE(ABManager::IsFetched());
  EXPECT_EQ(ABManager::SvAbValue(), "A,B");
  EXPECT_EQ(ABManager::GetOpenADEnable(), OpenADEnableOption::None);
  EXPECT_TRUE(ABManager::FastADDisable());
  EXPECT_EQ(ABManager::GetFreeSongPolicy(), 0);
  EXPECT_EQ(ABManager::APIHost(), "https://other");
  EXPECT_NE(URLHelper::AssembleGetURLStr("/x").find("&sv_b=B&"), std::string::npos);

  // A new fetch replaces the earlier one: the sv_ values are gone, and an empty host leads back to
  // the own server.
  remote.values = {{"API_HOST", ""}, {"play_touch_style", "0"}, {"open_ad_enable", "3"}, {"fast_ad_disable", "false"}};
  Await(ABManager::Init());
  EXPECT_EQ(ABManager::APIHost(), server.Origin());
  EXPECT_EQ(ABManager::SvAbValue(), "");
  // The service is a local of this test, so the pointer to it must be gone before the test ends.
  SetOutsideServices(nullptr);
}

}  // namespace
}  // namespace game
