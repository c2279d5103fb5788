#include "telemetry/console_log.h"

#include "platform/net/http.h"
#include "tests/net/local_game.h"

namespace game {
namespace {

class Console : public LocalGame {};

TEST_F(Console, SendsWhatItSaidToWhoKnowsThePassword) {
  Set("log_password", "open sesame");
  ConsoleLog::Address = server.Origin();
  EXPECT_EQ(ConsoleLog::Text(), "Log file not found.");
  ConsoleLog::Begin();
  for (int i = 0; i < 600; ++i) ConsoleLog::Add("line " + std::to_string(i));
  const std::string said = ConsoleLog::Text();
  EXPECT_EQ(std::ranges::count(said, '\n'), 600);
  EXPECT_NE(said.find("]line 599\n"), std::string::npos);

  ConsoleLog::Password = "guessed";
  EXPECT_THROW(Await(ConsoleLog::Upload(said, "a test")), HttpError);
  ConsoleLog::Password = "open sesame";
  Await(ConsoleLog::Upload(said, "a test"));
  EXPECT_NE(server.Served("/console_log/upload").back().request.content.find("]line 0\n"), std::string::npos);
}

}  // namespace
}  // namespace game
