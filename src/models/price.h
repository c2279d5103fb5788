#pragma once

namespace game {

enum class PType { AD, Diamond, SeasonActivePoint = 3, EventActivePoint, BFTicket, VIPFree };  // what is paid with

struct Price {
  game::PType PType{};
  int amount = 0;
};

}  // namespace game
