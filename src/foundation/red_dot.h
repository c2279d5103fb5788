#pragma once
// Red badges with a count. Who knows that something waits says so by name:
//
//   RedDots::Instance().Set("home/signin", waiting);
//
// and every layout can show it, also the sum of all below a name:
//
//   use RedDotComponent right=0 top=0 dot=home/signin
//   use RedDotComponent right=0 top=0 dot=home

#include <map>
#include <string>

#include "foundation/singleton.h"
#include "platform/tree/view.h"

namespace game {

class RedDots : public Singleton<RedDots> {
 public:
  void Set(const std::string& name, int waiting);
  int Get(const std::string& name) const;
  Signal<> Changed;

 private:
  std::map<std::string, int> waiting_;
};

class RedDotComponent : public View {
 public:
  int Threshold = 99;
  void SetValue(int value);  // hidden at 0
  void Follow(std::string name);

 private:
  Text valueText = ui("valueText");
};

}  // namespace game
