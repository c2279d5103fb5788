#include <gtest/gtest.h>

#include "platform/data/files.h"
#include "platform/tree/scene.h"
#include "platform/tree/template.h"

namespace game {
namespace {
using namespace platform;

// Whoever sings has a pose for each lane, hit or missed.
TEST(Figures, KnowAllPoses) {
  const std::string bundles = PackageDirectory() + "/assets/bundles/";
  std::vector<std::string> folders = ListDirectories(bundles + "roles");
  folders.push_back(bundles + "stage");
  int singers = 0;
  for (const std::string& folder : folders) {
    const auto bundle = Bundle::Read(PackDirectory(folder));
    for (const std::string& part : bundle->Names()) {
      const std::string name = part.substr(0, part.rfind('.'));
      const bool sings =
          name.starts_with("BF_") || name.starts_with("BOSS_") || name.starts_with("GF_") || name.ends_with("_play");
      if (!sings || name.ends_with(".moves")) continue;
      const Animator animator(MovingPart(Template::Take(*bundle, name)->Make()));
      for (const char* lane : {"left", "down", "up", "right"})
        for (const char* end : {"Success", "Fail"})
          EXPECT_TRUE(animator.Has(std::string(lane) + end)) << folder << "/" << name << ": " << lane << end;
      EXPECT_TRUE(animator.Has("Idle") || (animator.Has("IdleLeft") && animator.Has("IdleRight"))) << name;
      ++singers;
    }
  }
  EXPECT_GT(singers, 5);
  ClearWorld();
}

}  // namespace
}  // namespace game
