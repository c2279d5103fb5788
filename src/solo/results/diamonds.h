#pragma once
// The diamonds that a play has won. For an advertisement the server multiplies them, by the zone of a bar in which the
// player stops a sliding cursor. In a layout the object that holds these widgets gets the part:
//
//   ResultDiamondPart* diamonds = object.Add<ResultDiamondPart>();
//   diamonds->Show(all, *reply.gainDiamond, reply.MultipleFactors);

#include <vector>

#include "platform/data/json.h"
#include "platform/tree/tween.h"
#include "platform/tree/view.h"

namespace game {

platform::Tween CountUp(platform::Text text, int to, double seconds, const std::string& before = "");

constexpr int kRewardZones = 7;
int RewardZone(float x);  // under a cursor so far from the bar's middle; from 0

class ResultDiamondPart : public platform::View {
 public:
  // Of all diamonds the server multiplies those of the last song. The multipliers are of the seven zones. The round names
  // the play to the server, as its report did; none: the latest song played alone.
  void Show(int all, int last, std::vector<float> multipliers, double after = 0, platform::Json round = {});
  static bool Offered(int last, const std::vector<float>& multipliers);  // whether there is something to multiply

 protected:
  void Created() override;
  void Frame() override;

 private:
  platform::Task<> GetMore();
  int Zone() const { return RewardZone(cursor.Position().x); }

  platform::Object diaZone = ui("diaZone"), offer = ui("DiamondOffer"), cursor = ui("cursor"),
                   obtained = ui("obtained");
  platform::Text original = ui("originalDiamondsText"), appended = ui("appendDiamondsText");
  platform::Button getMore = ui("getMoreButton");
  platform::Tween sliding_;
  int last_ = 0, shown_zone_ = -1;
  std::vector<float> multipliers_;
  platform::Json round_;
};

}  // namespace game
