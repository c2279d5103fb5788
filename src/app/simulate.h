#pragma once

#include <string>
#include <string_view>

namespace game {

// Plays a chart with the touches of a scenario file, as fast as it can, and prints the result as one line of JSON; with
// `log`, every judgement too. One that names a rival is a battle. Gives the exit status: 1, with a message on standard
// error, when the file can't be played.
int Simulate(const std::string& file, bool log);

// The same with the texts themselves. Throws platform::JsonError.
std::string SimulateScenario(std::string_view scenario, bool log);

}  // namespace game
