#include "battle/load.h"

#include <algorithm>

#include "battle/teams.h"
#include "foundation/exceptions.h"
#include "net/network_helper.h"
#include "playroom/play_load.h"

namespace game {
namespace {

constexpr int kMatchOver = 40;  // a code of the server

Task<> LoadRecords(std::shared_ptr<Match> match) {
  std::string ids;
  for (const Fighter& fighter : match->fighters)
    if (!fighter.process.empty() && !fighter.record) ids += (ids.empty() ? "" : ",") + fighter.process;
  if (ids.empty()) co_return;
  const bool in_room = !match->room.IsNull();
  Params query = {{"process_ids", ids}};
  if (!in_room) query.Set("season_id", std::to_string(AppState::SeasonID()));
  const auto reply =
      co_await NetworkHelper::SimpleGetRequestToJsonAsync<Json>("/korvandel/battle/process/resource/v2", query);
  if (!reply) throw JsonError("the records are unreadable");
  for (Fighter& fighter : match->fighters) {
    if (fighter.process.empty()) continue;
    const Json& told = (*reply)["processes"][fighter.process];
    Json sang = told["process"];
    if (sang["err_code"].Int() == kMatchOver) throw STokenException(match->detail["stoken"].String());
    if (!sang.IsObject() && !in_room) throw JsonError("the rival's record is missing");  // he would miss every note
    if (!sang.IsObject()) continue;
    if (in_room) sang.Set("role", int(NotesOf(fighter.side)));  // whatever he sang when it was recorded
    auto record = FromJson<HitRecord>(sang);
    for (const auto& [round, sung] : told["fever_processes"].Members())
      record.bonus[round] = std::make_shared<const HitRecord>(FromJson<HitRecord>(sung));
    fighter.record = std::make_shared<const HitRecord>(std::move(record));
  }
}

Task<> Try(Task<> part) {
  try {
    co_await part;
  } catch (const std::exception&) {
    ReportError(std::current_exception());
  }
}

}  // namespace

Task<> LoadMatch(std::shared_ptr<Match> match, std::function<void(float share)> progress, std::stop_token stop) {
  const Task<> records = LoadRecords(match), teams = LoadTeams(match);
  std::vector<Task<>> others;
  for (const auto& load : MatchLoad::All()) others.push_back(Try(load(match)));
  AppState::Mode = match->mode;
  if (!match->assets) match->assets = co_await LoadPlay(match->stage, std::move(progress), stop);
  match->plan.beats = StartPlan::kBeats * match->assets->chart.BeatMs();
  co_await records;
  co_await teams;
  co_await All(std::move(others));
}

Task<> PretendToLoad(std::shared_ptr<Match> match) {
  const auto waits = [&](const Fighter& by) {
    return !by.live && !by.id.empty() && &by != &match->Self() && by.loaded < 1;
  };
  while (std::ranges::any_of(match->fighters, waits)) {
    co_await Delay(75);
    for (Fighter& fighter : match->fighters)
      if (waits(fighter) && std::rand() % 2) fighter.loaded += 0.05f * float(1 + std::rand() % 5);
  }
}

}  // namespace game
