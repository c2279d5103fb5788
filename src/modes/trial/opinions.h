#pragma once

#include "modes/trial/trial.h"

namespace game {

std::string RatingText(const TrialLevel& level);  // "87%"
Task<> AskOpinion(bool votes);                    // of the song that was just sung; votes: else only an emoticon

class TrialRating : public View {  // leads to what others have said
 public:
  void Show(size_t level);

 private:
  Task<> Ask(size_t level);
  Text percent = ui("percent");
};

}  // namespace game
