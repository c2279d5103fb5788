#pragma once
// The services that a shop's platform offers beside the game. None is connected here: each answers as a device without
// them does. A build for a shop, or a test that wants to see what is sent, installs its own.

#include <map>
#include <string>

#include "platform/run/task.h"

namespace platform {

struct Services : Owner {
  using Values = std::map<std::string, std::string>;

  // Analytics, crash reports and remote configuration: asked once at the start; when not available, never used.
  virtual Task<bool> Available() { co_return false; }
  virtual void SendEvent(const std::string& name, const Values& values);
  virtual void SetCrashUser(const std::string& id, const Values& keys);
  virtual void LogForCrash(const std::string& line);
  virtual void ReportError(const std::string& text);
  // All values that it holds, over the given ones; asks anew when the last answer is older than that. Throws.
  virtual Task<Values> FetchConfiguration(Values defaults, int64_t) { co_return defaults; }

  // Attribution: which advertisement brought the player.
  virtual std::string AttributionId() { return ""; }
  virtual void SetAttributionUser(const std::string& id);
  virtual void SendAttribution(const std::string& event, const Values& values);

  virtual Task<bool> AskConsent() { co_return false; }  // shows the form; was consent given?
  virtual void AskForReview() {}

  // An account of the platform, by which the game's server knows a player on any device.
  struct SignedIn {
    int platform = -1;  // as the server counts them
    std::string proof;  // for the server; "" when the player changed his mind
  };
  virtual bool HasSignIn() { return false; }
  virtual Task<SignedIn> SignIn() { co_return SignedIn{}; }
  virtual void SignOut() {}

  // Notifications.
  enum class Permission { Authorized, Denied, NotDetermined };
  virtual bool HasPush() { return false; }
  virtual Permission PushPermission() { return Permission::Denied; }
  virtual Task<> AskForPush() { co_return; }
  virtual Task<std::string> PushToken() { co_return ""; }
  virtual void OpenNotificationSettings() {}
  virtual std::string TappedLink() { return ""; }  // of the notification that was touched last
};

Services& OutsideServices();
void SetOutsideServices(Services* services);  // null: none again

}  // namespace platform
