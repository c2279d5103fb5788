// The gods' trial: for two days gods record a song each, then everybody may sing against them, and on the last day of the
// week it rests. Who has divinity is such a god, too. The setting "trial" shows another phase: "picking", "playing" or
// "waiting".

#include "devserver/trial.h"

#include <algorithm>
#include <cmath>

#include "devserver/belongings.h"
#include "devserver/content.h"
#include "devserver/control.h"
#include "devserver/friends.h"
#include "devserver/gamepads.h"
#include "devserver/once.h"
#include "devserver/people.h"
#include "devserver/performance.h"
#include "devserver/periods.h"
#include "devserver/plays.h"
#include "devserver/prizes.h"
#include "devserver/roles.h"
#include "devserver/songs.h"
#include "models/report.h"

namespace game::devserver {
namespace {

constexpr int64_t kPicks = 2 * kDay, kPlays = 6 * kDay;        // from a week's start
constexpr int64_t kGodChooses = 20'000, kGodSubmits = 90'000;  // ms after the phase has begun to be looked at
constexpr float kMarks[] = {0.3f, 0.55f, 0.8f};                // of the full score: a star each
constexpr float kWorthy = 0.5f;                                // of the full score, for a record
constexpr size_t kPage = 10;                                   // comments

enum Phase { Waiting = 1, Picking, Playing };
enum Choice { NotChosen, Chosen, Submitted };

struct God {
  const char* name;
  size_t difficulty;
  double skill;
  const char* first_win;
};
constexpr God kGods[] = {{"First Tide", 0, 0.5, "diamond 30"},
                         {"Last Bell", 1, 0.65, "relic 1"},
                         {"Long Echo", 1, 0.8, "shield 1"},
                         {"The Lull", 2, 0.9, "relic 2"}};
constexpr const char* kStars[] = {"diamond 10", "diamond 15", "diamond 20"};

struct Blessing {
  int divinity;
  const char* prize;
};
constexpr Blessing kBlessings[] = {{10, "diamond 10"}, {30, "ticket 1"}};

struct Skill {
  const char *id, *cover;  // a folder of strikes; an emoticon
};
constexpr Skill kSkills[] = {{"confetti", "party"}, {"salt", "crying"}};

struct Trials {  // of all players
  static constexpr const char* kKept = "trials";
  struct Level {
    std::string id, god;  // his player id
    Json record;          // as he uploaded it, once he has
    Json info;            // who sang it, and how many points it takes
    int choice = NotChosen, blessing = -1;
    void Json(JsonFields& f) {
      f("id", id)("god", god)("record", record)("info", info)("choice", choice)("blessing", blessing);
    }
  };
  struct Comment {
    std::string player, emoticon;
    void Json(JsonFields& f) { f("player", player)("emoticon", emoticon); }
  };
  std::vector<Level> levels;                                // that players have recorded, the oldest first
  std::map<std::string, std::map<std::string, int>> votes;  // by level and player
  std::map<std::string, std::vector<Comment>> comments;     // by level, the oldest first
  int64_t looked = 0;                                       // when somebody first saw this week's songs
  int64_t week = 0;
  void Json(JsonFields& f) {
    f("levels", levels)("votes", votes)("comments", comments)("looked", looked)("week", week);
  }
};

struct Climb {
  static constexpr const char* kKept = "trial";
  std::map<std::string, int> stars, scores;  // by level
  void Json(JsonFields& f) { f("stars", stars)("scores", scores); }
};

int64_t WeekOf(const Request& request) { return SpanOf(request, kWeek).number; }
Phase PhaseOf(const Request& request) {
  const std::string wish = Setting(request, "trial").String();
  if (!wish.empty()) return wish == "picking" ? Picking : wish == "playing" ? Playing : Waiting;
  const int64_t since = request.Now() - SpanOf(request, kWeek).start;
  return since < kPicks ? Picking : since < kPlays ? Playing : Waiting;
}
int64_t EndOf(const Request& request, Phase phase) {
  const Span week = SpanOf(request, kWeek);
  const int64_t end = phase == Waiting ? week.end : week.start + (phase == Picking ? kPicks : kPlays);
  return end > request.Now() ? end : request.Now() + kDay;  // a phase that was wished for
}
std::string IdOf(const Request& request) { return "trial" + std::to_string(WeekOf(request)); }

// Each god sings his own song, each harder than the last.
std::string SongOfLevel(const Request& request, size_t i) {
  const Song* own = SongBy(kGods[i].name);
  const Song& song = own ? *own : Songs()[(static_cast<size_t>(WeekOf(request)) + i) % Songs().size()];
  return song.versions[std::min(kGods[i].difficulty, song.versions.size() - 1)].sid;
}
std::string LevelId(const Request& request, size_t i) { return IdOf(request) + "-" + std::to_string(i); }

// Of this week's four, by its id.
std::optional<size_t> LevelOf(const Request& request, const std::string& id) {
  for (size_t i = 0; i < std::size(kGods); ++i)
    if (LevelId(request, i) == id) return i;
  return std::nullopt;
}

Json Marks(const std::string& sid) {
  Json marks = Json::Array{};
  for (const float share : kMarks) marks.Add(std::lround(share * 1000 * static_cast<float>(DifficultyOf(sid))));
  return marks;
}
Json StarRewards(const Request& request) {
  Json steps = Json::Array{};
  for (const char* prize : kStars) steps.Add(platform::WriteJson(Rewards{Prize(request, prize)}));
  return steps;
}

Json SkillsIn(const Request& request, const Json* deeds) {  // none: all
  Json skills = Json::Array{};
  for (const Skill& skill : kSkills) {
    const auto used = [&](const Json& deed) { return deed["eff_id"] == Json(skill.id); };
    if (deeds && std::ranges::none_of(deeds->Items(), used)) continue;
    skills.Add(Json::Object{{"type", 1},
                            {"eff_id", skill.id},
                            {"cover", platform::WriteJson(Painted(request, skill.cover))},
                            {"animation", platform::WriteJson(BundleOf(request, std::string("strikes/") + skill.id))}});
  }
  return skills;
}

// --- who sings against the gods ---

// The gods' own levels, then those of players who have been gods this week.
struct Level {
  std::string id, sid, player, process;
  Json info, deeds;  // the record's
  Rewards first_win;
};
// Now and then a god shows what he can.
Json GodsDeeds(size_t god) {
  Json deeds = Json::Array{};
  for (int ts = 15'000; ts < 100'000; ts += 25'000)
    deeds.Add(Json::Object{{"ts", ts}, {"type", 1}, {"eff_id", kSkills[god % std::size(kSkills)].id}});
  return deeds;
}
Level GodsLevel(const Request& request, size_t i) {
  const God& god = kGods[i];
  const std::string id = LevelId(request, i), sid = SongOfLevel(request, i);
  return {.id = id,
          .sid = sid,
          .player = std::string("bot-") + god.name,
          .process = id,
          .info = Json::Object{{"battle_bfs", Json::Array{platform::WriteJson(FigureOf(request, god.name))}},
                               {"scores", Marks(sid)},
                               {"process_id", id}},
          .deeds = GodsDeeds(i),
          .first_win = {Prize(request, god.first_win)}};
}
std::vector<Level> Ladder(const Request& request) {
  std::vector<Level> ladder;
  for (size_t i = 0; i < std::size(kGods); ++i) ladder.push_back(GodsLevel(request, i));
  for (const Trials::Level& own : request.Common<Trials>().levels) {
    const auto level = LevelOf(request, own.id);
    if (own.choice != Submitted || !level) continue;
    Rewards first_win = {Prize(request, "diamond 10")};
    for (int step = 0; step <= own.blessing; ++step) first_win.push_back(Prize(request, kBlessings[step].prize));
    ladder.push_back({own.id + "-" + own.god, SongOfLevel(request, *level), own.god, own.info["process_id"].String(),
                      own.info, own.record["god_effects"], first_win});
  }
  return ladder;
}

int CountVotes(const Request& request, const std::string& level, int vote) {
  const auto& votes = request.Common<Trials>().votes[level];
  const int own = std::ranges::count(votes, vote, [](const auto& entry) { return entry.second; });
  return own + (vote == 1 ? 7 : 1);  // others were here, too
}

Json Describe(const Request& request, const Level& level) {
  const Climb& mine = request.Mine<Climb>();
  const auto of = [&](const std::map<std::string, int>& numbers) {
    const auto found = numbers.find(level.id);
    return found == numbers.end() ? 0 : found->second;
  };
  const StageMetaModel stage = StageOf(request, level.sid);
  return Json::Object{{"level_id", level.id},
                      {"stage", platform::WriteJson(stage)},
                      {"player", platform::WriteJson(CardOf(request, level.player))},
                      {"record_info", level.info},
                      {"asset", platform::WriteJson(stage.GameConfig->CurrentAsset())},
                      {"skill_effects", SkillsIn(request, &level.deeds)},
                      {"upvote", CountVotes(request, level.id, 1)},
                      {"downvote", CountVotes(request, level.id, 2)},
                      {"progress_rewards", StarRewards(request)},
                      {"rewards", platform::WriteJson(level.first_win)},
                      {"high_score", of(mine.scores)},
                      {"stars", of(mine.stars)}};
}

const Route list("GET", "/korvandel/battle/trial/list", [](const Request& request) {
  if (request.Query("trial_id") != IdOf(request) || PhaseOf(request) != Playing)
    return Refuse(6, "This trial is over.");
  Json levels = Json::Array{};
  for (const Level& level : Ladder(request)) levels.Add(Describe(request, level));
  return Ok(Json::Object{{"levels", levels}});
});

const Route record("GET", "/korvandel/battle/trial/process/resource", [](const Request& request) {
  const std::string id = request.Query("process_id");
  const auto found = [](Json process) {
    return Ok(Json::Object{{"process", std::move(process)}, {"fever_processes", Json::Object{}}});
  };
  for (const Trials::Level& own : request.Common<Trials>().levels)
    if (own.info["process_id"] == Json(id)) return found(own.record);
  const auto level = LevelOf(request, id);
  if (!level) return Refuse(6, "There is no such record.");
  std::mt19937 dice(static_cast<unsigned>(std::hash<std::string>()(id)));  // the same each time
  Json process = platform::WriteJson(Sing(SongOfLevel(request, *level), PlayType::Boss, kGods[*level].skill, dice));
  return found(process.Set("miss_expire", 150).Set("god_effects", GodsDeeds(*level)));
});

bool IsSound(const Request& request, PlayType side) {
  const Json& play = request.body;
  const std::string sid = play["sid"].String();
  return SongOf(sid) && AddsUp(ChartOf(sid, side), play) &&
         request.Query("rjm") == ReportMark(play["score"].Int(), request.Query("unique_device_id"), request.account,
                                            play["client_id"].String(), sid);
}

// Each star pays once, and so does the first one of a level.
const Route report("POST", "/korvandel/battle/trial/report", [](const Request& request) {
  const Json& play = request.body;
  if (!IsSound(request, PlayType::Bf)) return Refuse(50, "The report is not sound.");
  const std::vector<Level> ladder = Ladder(request);
  const auto level = std::ranges::find(ladder, play["level_id"].String(), &Level::id);
  if (level == ladder.end() || play["sid"] != Json(level->sid)) return Refuse(6, "This trial is over.");
  const std::string round = play["client_id"].String();
  const Reported* known = FindPlay(request, round, level->sid);
  if (!known) {
    Climb& mine = request.Mine<Climb>();
    const auto score = static_cast<int>(play["score"].Int());
    const auto marks = Marks(level->sid);
    const int stars = std::ranges::count_if(marks.Items(), [&](const Json& mark) { return score >= mark.Int(); });
    int& best = mine.stars[level->id];
    Rewards rewards;
    if (best == 0 && stars > 0) rewards = level->first_win;
    for (; best < stars; ++best) rewards.push_back(Prize(request, kStars[best]));
    mine.scores[level->id] = std::max(mine.scores[level->id], score);
    Count(request, {.round = round,
                    .sid = level->sid,
                    .mode = kVersus,
                    .room = "trial",
                    .score = score,
                    .progress = static_cast<int>(play["progress"].Int()),
                    .won = stars > 0,
                    .full_combo = play["has_full_combo"].Bool(),
                    .report = play});
    Reported* counted = FindPlay(request, round, level->sid);
    AddTo(counted->reply, "rewards", Give(request, rewards));
    counted->reply.Set("stars", stars);
    known = counted;
  }
  return Ok(Json::Object{{"stars", known->reply["stars"]},
                         {"rewards", known->reply["rewards"]},
                         {"basic_diamond", known->reply["gain_diamond"]}});
});

// --- what players think of a level ---

Json Describe(const Request& request, const std::vector<Trials::Comment>& all, size_t i) {
  return Json::Object{{"cursor_id", std::to_string(i)},
                      {"player", platform::WriteJson(CardOf(request, all[i].player))},
                      {"emoticon", platform::WriteJson(Emoticon(request, all[i].emoticon))}};
}
std::vector<Trials::Comment>& CommentsOf(const Request& request, const std::string& level) {
  auto& all = request.Common<Trials>().comments[level];
  if (all.empty()) all = {{"bot-Mira", "wow"}, {"bot-Gelo", "nervous"}, {"bot-Oto Fields", "applause"}};
  return all;
}
const Route comments("GET", "/korvandel/battle/trial/comment", [](const Request& request) {
  const std::string level = request.Query("level_id"), cursor = request.Query("cursor_id");
  const auto& all = CommentsOf(request, level);
  const size_t end =
      cursor.empty() ? all.size() : std::min<size_t>(std::strtoul(cursor.c_str(), nullptr, 10), all.size());
  Json page = Json::Array{};
  for (size_t i = end; i-- > 0 && page.Items().size() < kPage;) page.Add(Describe(request, all, i));
  return Ok(Json::Object{{"upvote", CountVotes(request, level, 1)},
                         {"downvote", CountVotes(request, level, 2)},
                         {"emoticons", page},
                         {"has_reached_end", end <= kPage}});
});
const Order comment("/korvandel/battle/trial/comment", [](const Request& request) {
  const std::string level = request.body["level_id"].String(), eid = request.body["eid"].String();
  const int64_t vote = request.body["vote_type"].Int();
  if (vote == 1 || vote == 2) request.Common<Trials>().votes[level][PlayerId(request.account)] = static_cast<int>(vote);
  if (eid.empty()) return Ok();
  if (!Drawn("emoticon " + eid)) return Refuse(6, "There is no such emoticon.");
  auto& all = CommentsOf(request, level);
  all.push_back({PlayerId(request.account), eid});
  return Ok(Json::Object{{"emoticon", Describe(request, all, all.size() - 1)}});
});

// --- the gods ---

Trials::Level* Taken(const Request& request, const std::string& id) {
  for (Trials::Level& level : request.Common<Trials>().levels)
    if (level.id == id) return &level;
  return nullptr;
}
Trials::Level* ChosenBy(const Request& request) {
  for (Trials::Level& level : request.Common<Trials>().levels)
    if (level.god == PlayerId(request.account) && LevelOf(request, level.id)) return &level;
  return nullptr;
}

bool IsGod(const Request& request) {
  return !Setting(request, "trial").IsNull() || ChosenBy(request) || request.Mine<Belongings>().counts["divinity"] > 0;
}

// One of the songs goes to a god of the server's own, while the player looks.
Choice StateOf(const Request& request, size_t i) {
  Trials& all = request.Common<Trials>();
  if (std::exchange(all.week, WeekOf(request)) != WeekOf(request)) all.looked = request.Now();
  if (const Trials::Level* own = Taken(request, LevelId(request, i))) return Choice(own->choice);
  const int64_t since = request.Now() - all.looked;
  if (i != 1 || since < kGodChooses) return NotChosen;
  return since < kGodSubmits ? Chosen : Submitted;
}

const Route prepare("GET", "/korvandel/battle/trial/prepare/list", [](const Request& request) {
  constexpr int kWhole = 1, kChanges = 2;
  if (request.Query("trial_id") != IdOf(request) || PhaseOf(request) != Picking)
    return Refuse(6, "The gods have chosen already.");
  Json whole = Json::Array{}, changes = Json::Object{};
  for (size_t i = 0; i < std::size(kGods); ++i) {
    const int state = StateOf(request, i);
    whole.Add(Json::Object{{"level_id", LevelId(request, i)},
                           {"stage", platform::WriteJson(StageOf(request, SongOfLevel(request, i)))},
                           {"state", state}});
    changes.Set(LevelId(request, i), state);
  }
  const Trials::Level* mine = ChosenBy(request);
  const bool known = request.Query("vtag") == IdOf(request);
  Json reply = Json::Object{{"type", known ? kChanges : kWhole},
                            {"vtag", IdOf(request)},
                            {"my_level_id", mine ? Json(mine->id) : Json()},
                            {"pick_expiration", EndOf(request, Picking) - kHour},
                            {"expiration", EndOf(request, Picking)},
                            {"description", "Choose a song and sing it as a god. The city will try to keep up."}};
  return Ok(reply.Set(known ? "incremental" : "full", known ? changes : whole));
});

Json Recording(const Request& request, const Trials::Level& level) {
  Json blessings = Json::Array{};
  for (const Blessing& blessing : kBlessings)
    blessings.Add(Json::Object{{"amount", blessing.divinity},
                               {"rewards", platform::WriteJson(Rewards{Prize(request, blessing.prize)})}});
  const std::string sid = SongOfLevel(request, *LevelOf(request, level.id));
  return Json::Object{{"min_accept_score", std::lround(kWorthy * 1000 * static_cast<float>(DifficultyOf(sid)))},
                      {"progress_rewards", StarRewards(request)},
                      {"record_info", level.info},
                      {"reward_adjustment", blessings}};
}

const Route choose("POST", "/korvandel/battle/trial/prepare/choice", [](const Request& request) {
  const std::string id = request.Query("level_id");
  const auto level = LevelOf(request, id);
  if (!level || PhaseOf(request) != Picking) return Refuse(6, "The gods have chosen already.");
  if (Trials::Level* mine = ChosenBy(request)) {
    if (mine->id == id) return Ok(Recording(request, *mine));
    return Refuse(50, "You have chosen a song already.");
  }
  if (StateOf(request, *level) != NotChosen) return Refuse(50, "Another god has taken this song.");
  auto& levels = request.Common<Trials>().levels;
  std::erase_if(levels, [&](const Trials::Level& old) { return !LevelOf(request, old.id); });
  levels.push_back({.id = id, .god = PlayerId(request.account), .choice = Chosen});
  return Ok(Recording(request, levels.back()));
});
const Route chosen("GET", "/korvandel/battle/trial/prepare/choice", [](const Request& request) {
  const Trials::Level* mine = ChosenBy(request);
  return mine ? Ok(Recording(request, *mine)) : Refuse(6, "You haven't chosen a song.");
});

const Route song("GET", "/korvandel/battle/trial/prepare/record", [](const Request& request) {
  const Trials::Level* mine = ChosenBy(request);
  if (!mine || mine->id != request.Query("level_id")) return Refuse(6, "You haven't chosen a song.");
  const StageMetaModel stage = StageOf(request, SongOfLevel(request, *LevelOf(request, mine->id)));
  return Ok(Json::Object{{"stage", platform::WriteJson(stage)},
                         {"asset", platform::WriteJson(stage.GameConfig->CurrentAsset())},
                         {"skill_effects", SkillsIn(request, nullptr)},
                         {"rival_bf", platform::WriteJson(FigureOf(request, "Juno"))}});
});

// A record becomes the god's own when he confirms it.
struct Recorded {
  Json process, info;
};
const Route recorded("POST", "/korvandel/battle/trial/prepare/record/report", [](const Request& request) {
  const Trials::Level* mine = ChosenBy(request);
  const Json& play = request.body;
  if (!mine || play["level_id"] != Json(mine->id)) return Refuse(6, "You haven't chosen a song.");
  const std::string sid = SongOfLevel(request, *LevelOf(request, mine->id));
  if (!IsSound(request, PlayType::Boss) || play["sid"] != Json(sid)) return Refuse(50, "The report is not sound.");
  if (static_cast<float>(play["score"].Int()) < kWorthy * 1000 * static_cast<float>(DifficultyOf(sid)))
    return Ok(Json::Object{{"accept", 0}});
  Json info = Json::Object{{"battle_bfs", Worn(request)["battle_bfs"]},
                           {"scores", Marks(sid)},
                           {"process_id", mine->id + "-" + play["client_id"].String()}};
  AddSkin(request, info);
  request.Mine<Recorded>() = {play["process"], info};
  return Ok(Json::Object{{"accept", 1}, {"record_info", info}});
});
const Route confirm("POST", "/korvandel/battle/trial/prepare/record/confirm", [](const Request& request) {
  Trials::Level* mine = ChosenBy(request);
  const Recorded& last = request.Mine<Recorded>();
  if (!mine || last.info["process_id"] != request.body["process_id"]) return Refuse(6, "There is no such record.");
  mine->record = last.process;
  mine->info = last.info;
  return Ok(Json::Object{{"record_info", mine->info}});
});
const Route submit("POST", "/korvandel/battle/trial/prepare/record/submit", [](const Request& request) {
  Trials::Level* mine = ChosenBy(request);
  const int64_t blessing = request.body["adjustment_index"].Int(-1);
  if (!mine || mine->info.IsNull()) return Refuse(6, "There is no record yet.");
  if (mine->choice == Submitted) return Ok();
  if (blessing >= std::ssize(kBlessings)) return Refuse(6, "There is no such blessing.");
  int& divinity = request.Mine<Belongings>().counts["divinity"];
  const int price = blessing < 0 ? 0 : kBlessings[blessing].divinity;
  if (divinity < price) return Refuse(49, "You don't have enough divinity.");
  divinity -= price;
  mine->blessing = static_cast<int>(blessing);
  mine->choice = Submitted;
  return Ok();
});

}  // namespace

Json TrialEntry(const Request& request) {
  enum Pick { NotPicked = 1, NotSubmitted, HasSubmitted, NoneLeft };
  const Phase phase = PhaseOf(request);
  if (phase == Picking && !IsGod(request))  // he comes when the gods have chosen
    return Json::Object{{"status", static_cast<int>(Waiting)}, {"end_ts", EndOf(request, Picking)}};
  Json entry = Json::Object{{"status", static_cast<int>(phase)}, {"end_ts", EndOf(request, phase)}};
  if (phase == Waiting) return entry;
  entry.Set("trial_id", IdOf(request));
  if (phase == Picking) {
    const Trials::Level* mine = ChosenBy(request);
    const Pick pick = !mine ? NotPicked : mine->choice == Submitted ? HasSubmitted : NotSubmitted;
    return entry.Set("pick_status", static_cast<int>(pick)).Set("pick_expiration", EndOf(request, Picking) - kHour);
  }
  size_t finished = 0;  // up to the highest one with a star
  Rewards left;
  const std::vector<Level> ladder = Ladder(request);
  for (const Level& level : ladder) {
    const auto& stars = request.Mine<Climb>().stars;
    const auto mine = stars.find(level.id);
    if (mine != stars.end() && mine->second > 0) finished = static_cast<size_t>(&level - ladder.data()) + 1;
    else left.insert(left.end(), level.first_win.begin(), level.first_win.end());
  }
  return entry.Set("target", ladder.size()).Set("finish", finished).Set("remaining_rewards", platform::WriteJson(left));
}

}  // namespace game::devserver
