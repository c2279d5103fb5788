#include "net/device_info.h"

#include <cmath>

#include "foundation/utilities.h"
#include "platform/system/device.h"

namespace game {

// The game draws with plain textures, so the abilities of newer graphics stand as absent.
Params DeviceInfoUtils::GetDeviceInfoDict() {
  const platform::DeviceFacts& device = platform::Device();
  return {{"refreshRate", std::to_string(device.refresh_rate)},
          {"resolution", BaseUtilities::GetResolution()},
          {"dpi", std::to_string(std::lround(device.dpi))},
          {"device_model", device.model},
          {"system_memory_size", std::to_string(device.memory_mb)},
          {"graphics_device_name", device.graphics_device},
          {"graphics_device_type", device.graphics_type},
          {"graphics_device_version", device.graphics_version},
          {"graphics_memory_size", std::to_string(device.graphics_memory_mb)},
          {"graphics_multi_threaded", "False"},
          {"graphics_shaderLevel", "0"},
          {"max_texture_size", std::to_string(device.max_texture_size)},
          {"supports_3d_textures", "False"},
          {"supports_computeShaders", "False"},
          {"supports_instancing", "False"},
          {"processor_count", std::to_string(device.processor_count)},
          {"processor_frequency", std::to_string(device.processor_mhz)},
          {"processor_type", BaseUtilities::SafeValue(device.processor)},
          {"native_available_memory", std::to_string(platform::AvailableMemoryMB())},
          {"native_used_memory", std::to_string(platform::UsedMemoryMB())}};
}

}  // namespace game
