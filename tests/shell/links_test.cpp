#include "shell/links.h"

#include <gtest/gtest.h>

namespace game {
namespace {

TEST(GameLinks, ReadTheirQuery) {
  EXPECT_EQ(QueryOf("local://song?SID=a%2Fb+c&sid=d%C3%A9&flag&x=1&"),
            (LinkQuery{{"sid", "d\xC3\xA9"}, {"flag", ""}, {"x", "1"}}));
  EXPECT_EQ(QueryOf("local://song"), LinkQuery());
  EXPECT_EQ(QueryOf("a?b=%4&c=%zz")["c"], "%zz");
}

TEST(GameLinks, LeadToTheirPlaces) {
  using enum FollowedLink::Result;
  std::vector<BusEvent> sent;
  const Scope listen =
      Eventbus::Instance().EventSubject.Subscribe([&](const BusEvent& event) { sent.push_back(event); });
  const struct {
    const char* link;
    FollowedLink::Result result;
    int code;  // 0: nothing is sent
    bool close = false;
  } cases[] = {
      {"local://shop?type=bf_shop&need_close=TRUE", Success, 102, true},
      {"local://battle?open_dialog=vspass", Success, 103},
      {"local://battle?open_dialog=bossfight&need_close=true", CurrentStateInvalid, 0, true},
      {"local://adventure?chapter_reward=1", Success, 104},
      {"local://nowhere?need_close=true", InvalidURL, 0},
      {"https://shop", InvalidURL, 0},
      {"local://open_url?url=file:///etc/passwd", InvalidURL, 0},
      {"", InvalidURL, 0},
  };
  for (const auto& c : cases) {
    sent.clear();
    const FollowedLink followed = FollowLink(c.link, {{"rid", "fox"}});
    EXPECT_EQ(followed.result, c.result) << c.link;
    EXPECT_EQ(followed.need_close, c.close) << c.link;
    EXPECT_EQ(sent.empty() ? 0 : static_cast<int>(sent[0].Code), c.code) << c.link;
  }
  const auto shop = FollowLink("local://shop?type=bf_shop", {{"rid", "fox"}}).event;
  EXPECT_EQ(shop->QueryParams,
            (std::map<std::string, std::string>{{"banner_id", ""}, {"id", ""}, {"type", "bf_shop"}}));
  EXPECT_EQ(shop->ExtraParams.at("rid"), "fox");
}

}  // namespace
}  // namespace game
