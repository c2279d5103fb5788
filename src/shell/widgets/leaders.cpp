#include "shell/widgets/leaders.h"

#include <algorithm>

#include "foundation/i18n.h"
#include "songs/pictures.h"

namespace game {

constexpr const char* kMedals[] = {"accent", "quiet", "lane3"};

void LeaderRow::Show(int place, const LeaderModel* leader, bool own, std::optional<PlayerRow::Action> action) {
  medal.SetActive(place >= 1 && place <= 3);
  if (medal.Active()) medal.SetColor(StyleColor(kMedals[place - 1]));
  rank = place > 0 ? std::to_string(place) : "";
  rank.SetColor(StyleColor(medal.Active() ? "on_accent" : "ink"));
  card.SetColor(StyleColor(own ? "pressed" : "raised").WithAlpha(leader ? 1 : 0.4f));
  mark.SetActive(own);
  free.SetActive(!leader);
  who.SetActive(leader);
  if (!leader) return;

  const LeaderModel::Place& reached = leader->place;
  score = std::to_string(reached.score);
  const bool shares = place == 0 && reached.percent, long_share = shares && !whole_share;
  rank.SetFontSize(long_share ? 28 : 38);
  rank.part()->wrap = long_share;  // the sign has a line of its own
  if (shares)
    rank = I18N::TextWithArgs("board_percent",
                              {whole_share ? std::to_string(int(std::clamp(*reached.percent + 1, 1., 99.)))
                                           : I18N::Number(*reached.percent, 2)});
  name->Show(*leader);
  Pictures::Show(avatar, FaceOf(leader->User), face);
  button.SetActive(action.has_value());
  score.SetActive(!action);
  if (!action) return;
  button.SetCaption(action->caption);
  button.SetTask(action->run);
}

}  // namespace game
