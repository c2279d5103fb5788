#include "models/emoticon.h"

namespace game {

void EmoticonInfoModel::Json(platform::JsonFields& f) {
  f.Vital("eid", EID)("cover", Cover)("state", State)("asset", Asset)("used_ts", UsedTs);
}

}  // namespace game
