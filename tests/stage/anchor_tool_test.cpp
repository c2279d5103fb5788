// The authors' tool, as an author uses it: against an admin API of one character and one decoration.

#include <cstdlib>

#include "devserver/content.h"
#include "platform/tree/object.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

using devserver::Ok;
using devserver::Request;
using devserver::Route;

Json Item(const Request& request, const char* folder, Json anchors) {
  const Json item =
      Json::Object{{"android", platform::WriteJson(devserver::BundleOf(request, folder))}, {"anchors", anchors}};
  return Json::Object{{"item", item}};
}
devserver::Reply Plain(const Json& json) {  // without the envelope of the game's server
  devserver::Reply reply = Ok();
  reply.body = json.Text();
  return reply;
}

const Route role("GET", "/admin/korvandel/role/info", [](const Request& request) {
  return Plain(Item(request, "roles/rain_fox", R"({"CenterTop": [0, 2.6]})"));  // as a text
});
const Route decor("GET", "/admin/korvandel/role_decor/info",
                  [](const Request& request) { return Plain(Item(request, "decors/neon_cat", Json())); });
const Route role_anchor("POST", "/admin/korvandel/role/anchor", [](const Request&) { return Ok(); });
const Route decor_anchor("POST", "/admin/korvandel/role_decor/anchor", [](const Request&) { return Ok(); });

class AnchorTools : public LocalGame {
 protected:
  void SetUp() override {
    LocalGame::SetUp();
    ::setenv("ANCHOR_API", (server.Origin() + "/admin").c_str(), 1);
    ::setenv("ANCHOR_SECRET", "s3", 1);
    LoadScene("AnchorTool");
  }
  void TearDown() override {
    ClearWorld();
    LocalGame::TearDown();
  }
};

TEST_F(AnchorTools, PutADecorationBesideACharacter) {
  Do("wait loadSinger; type did neon cat; tap loadDecor; sleep 0.3; tap sendDecor; sleep 0.3");
  EXPECT_EQ(Last("/admin/korvandel/role_decor/info").Query("did"), "neon cat");
  EXPECT_TRUE(server.Served("/admin/korvandel/role_decor/anchor").empty()) << "without a character";

  Do("type rid rain_fox; tap loadSinger; wait gripTop; tap sendSinger; sleep 0.3");
  EXPECT_FALSE(FindVisible("gripLeft")) << "it has no such anchor";
  const Request sent = Last("/admin/korvandel/role/anchor");
  EXPECT_EQ(sent.body.Text(), R"({"rid":"rain_fox","anchors":{"CenterTop":[0.0,2.6]}})");
  EXPECT_EQ(sent.Header("secret"), "s3");

  Do("drag decorGrip 100; tap sendDecor; sleep 0.3");
  const Json anchor = Last("/admin/korvandel/role_decor/anchor").body["anchors"]["CenterTop"];
  EXPECT_NEAR(anchor[size_t{1}].Double(), 0.5 - 2.6, 1e-3) << "from the character's anchor";
}

}  // namespace
}  // namespace game
