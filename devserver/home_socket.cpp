// The socket that the app keeps open. Features add a handler for each of their message types.

#include "devserver/server.h"

namespace game::devserver {
namespace {

// Whoever asks for an acknowledgement waits for a message with the same client id.
const Messages others("/ws/home", Messages::kAny, [](Socket& socket, const Json& message) {
  if (message["need_ack"].Bool()) socket.Answer(message, static_cast<int>(message["type"].Int()), message["payload"]);
});

}  // namespace
}  // namespace game::devserver
