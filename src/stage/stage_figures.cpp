#include "stage/stage_figures.h"

#include "net/app_config_manager.h"
#include "playroom/camera.h"
#include "roles/own_roles_manager.h"
#include "shell/beginner_guider_helper.h"
#include "shell/user_profile_manager.h"

namespace game {
namespace {

struct Names {
  std::vector<std::string> bf, gf, boss, background;
};
Names TutorialNames() {
  if (UserProfileManager::Instance().MatchUserTs())
    return {{"bf_tutorial"}, {"gf_tutorial"}, {"NoAnimation"}, {"bg_stage"}};
  return {{"BF_Default"}, {"NoAnimation"}, {"Boss_Tutorial"}, {"NoAnimation"}};
}

// The places that a stage's bundle gives the camera.
struct ConfigurationObj {
  struct Place {
    double x = 0, y = 0;
    void Json(JsonFields& f) { f("x", x)("y", y); }
  };
  std::vector<Place> cameraPosition{{0, 0}, {-1, 0}, {1, -0.5}};
  std::vector<float> cameraOrthoSize{5, 5, 5};
  void Json(JsonFields& f) { f("cameraPosition", cameraPosition)("cameraOrthoSize", cameraOrthoSize); }
};

}  // namespace

void PlaceCamera(PlayAssets& assets) {
  auto* camera = FindAny<StageCamera>();
  const auto bundle = assets.Of<Bundle>();
  const auto text = bundle ? bundle->Take("New Configuration Obj.json") : std::nullopt;
  if (!camera || !text) return;
  Guarded([&] {
    const auto stage = ParseJson<ConfigurationObj>(*text);
    StageCamera::Config config{.cameraOrthoSize = stage.cameraOrthoSize};
    for (const auto& [x, y] : stage.cameraPosition) config.cameraPosition.push_back({float(x), float(y)});
    camera->InitCameraByConfig(std::move(config));
  });
}

StageFigures::StageFigures(const StageMetaModel& stage, PlayAssets& assets) {
  const auto bundle = assets.Of<Bundle>();
  const auto of_stage = [&](const std::string& name) {
    TemplatePtr found;
    if (bundle) Guarded([&] { found = Template::Take(*bundle, name); });  // a faulty one counts as missing
    return found;
  };
  // By its name; else the first of the others that there is.
  const auto find = [&](const std::string& name, const TemplatePtr& preview, const char* fallback) {
    if (name == "NoAnimation") return TemplatePtr();
    TemplatePtr found = of_stage(name);
    if (!found) found = preview;
    if (!found) found = Template::Find(name);
    return found ? found : Template::Find(fallback);
  };

  const bool tutorial = !AppConfigManager::Plain() && stage.Sid == BeginnerGuiderHelper::SID;
  const GameConfigure config = stage.GameConfig.value_or(GameConfigure());
  const Names names = tutorial ? TutorialNames() : Names{config.BfList, config.GfList, config.BossList, config.BgList};
  const OwnRolesManager& own = OwnRolesManager::Instance();
  const struct {
    std::vector<TemplatePtr>& list;
    const std::vector<std::string>& names;
    const char* none;
    TemplatePtr preview;
    const char* fallback;
  } kinds[] = {{bf, names.bf, "BF_selfmade", own.BfPreview.Prefab, "BF_selfmade"},
               {gf, names.gf, "NoAnimation", own.GfPreview.Prefab, "GF_selfmade"},
               {boss, names.boss, "BOSS_selfmade", nullptr, "BOSS_selfmade"}};
  for (const auto& kind : kinds) {
    for (const std::string& name : kind.names) kind.list.push_back(find(name, kind.preview, kind.fallback));
    if (kind.names.empty()) kind.list.push_back(find(kind.none, kind.preview, kind.fallback));
  }

  const auto films = assets.Of<StageFilms>();
  for (const std::string& name : names.background) {
    const bool has_film = films && films->contains(name);
    background.push_back({find(name, nullptr, ""), has_film ? films->at(name) : ""});
  }

  if (tutorial) return;
  size_t next = 0;  // the extra characters follow one another in one list
  for (const int count : config.GroupList) {
    auto& group = others.emplace_back();
    for (int i = 0; i < count && next < config.OtherList.size(); ++i)
      if (const TemplatePtr found = of_stage(config.OtherList[next++])) group.push_back(found);
  }
}

}  // namespace game
