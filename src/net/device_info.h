#pragma once

#include "net/url_helper.h"

namespace game {

struct DeviceInfoUtils {
  static Params GetDeviceInfoDict();  // what the device can do; the configurations are chosen by it
};

}  // namespace game
