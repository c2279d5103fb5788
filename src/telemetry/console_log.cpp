/*
 * Collects log lines in memory and moves them to a file, either when they become too many or when
 * somebody asks for the whole text. Nothing is collected until Begin has been called. Text first
 * empties the memory into the file, so what it returns is complete and in order. Upload takes a
 * text, leaves a copy of it on the device under a name of its own and posts it as a form; the
 * "sendlog" step joins the two.
 */
#include "telemetry/console_log.h"

#include <ctime>
#include <vector>

#include "foundation/utilities.h"
#include "net/network_helper.h"
#include "platform/data/files.h"
#include "platform/net/http.h"
#include "platform/run/steps.h"
#include "platform/system/device.h"

namespace game {
namespace {

constexpr size_t kMostLines = 500;  // in memory
constexpr int kPatience = 120;      // s

bool keeps = false;
std::vector<std::string> lines;

std::string LogFile() { return PersistentDirectory() + "/Log.txt"; }

std::string LocalTime(const char* format) {
  const std::time_t now = std::time(nullptr);
  std::tm local{};
  localtime_r(&now, &local);
  char text[32];
  // strftime returns the length it wrote, or 0 if the text does not fit, which gives an empty
  // string. Both formats used here stay below 32 characters.
  return {text, std::strftime(text, sizeof text, format, &local)};
}

void Write() {
  std::string text = FileExists(LogFile()) ? ReadFile(LogFile()) : "";
  // The shared list is empty from here on, while the loop walks the old lines; the temporary that
  // holds them lives until the loop ends.
  for (const std::string& line : std::exchange(lines, {})) text += line + "\n";
  WriteFile(LogFile(), text);
}

// What is sent stays on the device, too.
const Step kSend("sendlog", 1, [](auto words) -> Task<> { co_await ConsoleLog::Upload(ConsoleLog::Text(), words[1]); });

}  // namespace

void ConsoleLog::Begin() {
  // A second call must not delete the file that this run is already writing.
  if (std::exchange(keeps, true)) return;
  DeleteFile(LogFile());
}

void ConsoleLog::Add(const std::string& message) {
  if (!keeps) return;
  lines.push_back("[" + LocalTime("%m/%d/%Y %H:%M:%S") + "]" + message);
  // The 501st line sets this off, and the list starts again from empty.
  if (lines.size() > kMostLines) Guarded(Write);
}

std::string ConsoleLog::Text() {
  if (!lines.empty()) Write();
  return FileExists(LogFile()) ? ReadFile(LogFile()) : "Log file not found.";
}

Task<> ConsoleLog::Upload(std::string text, std::string about) {
  const DeviceFacts& device = Device();
  const std::string name = BaseUtilities::SafeValue(device.model) + "_" + LocalTime("%Y%m%d_%H-%M") + ".txt";
  WriteFile(PersistentDirectory() + "/" + name, text);

  // The border must not occur in the text, or the form would be cut there. Each part opens with
  // "--" and the border; the last line has "--" behind it as well, which ends the form.
  const std::string border = "----" + NetworkHelper::GetNewClientID();
  std::string form = "--" + border + "\r\nContent-Disposition: form-data; name=\"file\"; filename=\"" + name +
                     "\"\r\nContent-Type: text/plain\r\n\r\n" + text + "\r\n";
  const std::pair<const char*, std::string> fields[] = {{"appid", device.product_name + "(" + device.app_id + ")"},
                                                        {"version", device.version + "(" + __DATE__ + ")"},
                                                        {"username", "client"},
                                                        {"password", Password},
                                                        {"desc", about}};
  for (const auto& [field, value] : fields)
    form += "--" + border + "\r\nContent-Disposition: form-data; name=\"" + field + "\"\r\n\r\n" + value + "\r\n";
  form += "--" + border + "--\r\n";
  co_await platform::Fetch({.url = Address + "/console_log/upload",
                            .method = "POST",
                            .headers = {{"Content-Type", "multipart/form-data; boundary=" + border}},
                            .body = std::move(form),
                            .timeout = kPatience});
}

}  // namespace game
