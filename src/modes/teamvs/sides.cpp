#include "modes/teamvs/sides.h"

#include "content/season_hotfix_manager.h"
#include "foundation/i18n.h"
#include "foundation/languages.h"
#include "net/app_dynamic_config_manager.h"
#include "platform/tree/template.h"
#include "platform/tree/view.h"
#include "shell/season.h"

namespace game {
namespace {

TeamVSTermModel Terms() {
  return AppDynamicConfigManager::TryGetTeamVSTermModel(AppState::SeasonID()).value_or(TeamVSTermModel());
}

// The table's keys are numbers or names.
TeamVSTermModel::FactionalTermModel TermsOf(int faction) {
  constexpr const char* kNames[] = {"Random", "First", "Second"};
  if (faction < kAnySide || faction > 1) return {.Color = ""};  // others may send anything
  const TeamVSTermModel terms = Terms();
  for (const std::string& key : {std::to_string(faction), std::string(kNames[faction + 1])})
    if (const auto side = terms.Faction.find(key); side != terms.Faction.end()) return side->second;
  return {.Color = ""};
}

}  // namespace

bool TeamVSEntry::Open() const { return !period.empty() && (closes == 0 || AppState::ServerTime() <= closes); }
std::optional<TeamVSEntry> TeamVSEntry::Now() {
  auto entry = Seasons::Told<TeamVSEntry>("team_vs_entry");
  return entry && entry->Open() ? entry : std::nullopt;
}

std::string SideName(int faction) {
  const std::string name = TermsOf(faction).Name;
  if (!name.empty() || faction == kAnySide) return name;
  return I18N::Text(faction == 0 ? "team_vs_left" : "team_vs_right");
}

Color SideColor(int faction) {
  return ParseColor(TermsOf(faction).Color).value_or(StyleColor(faction == 0 ? "lane3" : "lane2"));
}

Color SideBorder(int faction) { return ParseColor(TermsOf(faction).BorderColor).value_or(StyleColor("shade")); }

std::string SideText(std::string TeamVSTermModel::* text, int faction) {
  const std::string said = Terms().*text, name = SideName(faction);
  if (faction == kAnySide && (said.empty() || name.empty())) return I18N::Text("team_vs_any");
  return said.empty() ? name : LocalizationManager::ReplacePlaceHolder(said, {name});
}

Task<> PaintSides(TeamScreen screen, Object place) {
  const Object halves = MakeLayout(screen == TeamScreen::Loading ? "TeamRows" : "TeamSides", place);
  for (const auto& [name, faction] : {std::pair("left", 0), std::pair("right", 1)}) {
    const Object half = halves.FindBelow(name);
    half.SetTint(SideColor(faction));
    Text(half.FindBelow("name")) = SideName(faction);
  }
  const SeasonHotfixPtr season = co_await SeasonHotfixManager::Instance().TeamVS.LoadAsync();
  if (!season || !halves) co_return;
  const Json& names = season->overrides["teamVSAppearanceOverrides"];
  const TemplatePtr own = Template::Take(season->bundle, names[std::to_string(int(screen))].String());
  if (!own) co_return;
  halves.Destroy();
  own->Make(place);
}

}  // namespace game
