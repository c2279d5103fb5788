#pragma once
// What is known of the device and of the application, and what a device can do besides drawing and sounding.

#include <array>
#include <string>

namespace platform {

// Numbers that are unknown are -1, texts are empty.
struct DeviceFacts {
  std::string app_id = "com.qarv.korvandel", product_name = "Korvandel", version = "1.0.0";
  std::string model;
  std::string os;  // as people call it
  int os_version = -1;
  std::string languages;         // preferred first: "de,en-US"
  std::string network_operator;  // of the mobile network
  int memory_mb = -1;
  std::string processor;
  int processor_count = -1, processor_mhz = -1;
  // The window fills these in.
  int refresh_rate = 60;
  float dpi = -1;
  std::string graphics_device, graphics_type, graphics_version;
  int graphics_memory_mb = -1, max_texture_size = -1;
};
DeviceFacts& Device();

int UtcOffset();  // minutes east, as in winter
int AvailableMemoryMB();
int UsedMemoryMB();  // by the game

// Without a window these do nothing.
void KeepScreenAwake(bool awake);
void OpenAddress(const std::string& address);  // a web page, a mail or a shop's page; nothing else
std::string Clipboard();
void SetClipboard(const std::string& text);
void Vibrate(int ms);
std::array<float, 3> Acceleration();  // in g; 0 without a sensor

}  // namespace platform
