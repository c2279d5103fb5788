#pragma once
// The player's name and the box around it, as the main room shows them.

#include "foundation/singleton.h"
#include "models/user.h"

namespace game {

class UserNameManager : public Singleton<UserNameManager> {
 public:
  static const BoxModel DEFAULT_BOX;

  Value<std::string> userName;
  Value<bool> canBox = false;  // there are boxes to choose from
  Value<std::optional<BoxModel>> userBoxModel;
  std::vector<BoxModel> boxModels;
  int ChangeNamePrice = 0;  // diamonds

  Task<> LoadProfileModelFromServer(bool needRefresh);  // all of it
  // Takes name, box, price and play count from the profile, which is fetched anew when asked. True when the profile has
  // a user and an adventure progress. Failures are false, or thrown when they aren't ignored.
  Task<bool> GetProfileModel(bool needRefresh, bool ignoreException = true);
  Task<bool> GetBoxModelList(bool ignoreException = true);

  static void NeedMoreDiamonds();  // leads the player to the shop

 private:
  Task<bool> TakeProfile(bool refresh);
  Task<bool> TakeBoxes();
  Task<> LoadSelectedBorder();
};

}  // namespace game
