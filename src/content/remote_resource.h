#pragma once
// Screens' own content that the server changes: one thing out of a downloaded bundle, by its name. Loads are tasks that
// throw; what surrounds them is a function each.
//
//   GetItem(item, AssetPathCenter::HolidayDialogDirectory)              // a template; the screen fails with it
//   DropError(GetItem(...), Prompt::LoadingMask)                        // without it the screen shows less
//   WithRetry([=] { return GetItem(...); })                             // the player decides
//   PreloadRequest<> cover([] { return Now().Cover; }, LoadTemplate);   // before anyone asks

#include "content/downloads.h"
#include "foundation/dialog.h"
#include "foundation/result.h"
#include "models/dynamic_config.h"
#include "net/exception_helper.h"
#include "platform/tree/template.h"

namespace game {

// How a thing is taken out of a bundle; none when it isn't there.
template <class T>
using TakeItem = T (*)(const Bundle& bundle, const std::string& name);
std::shared_ptr<const Layout> TakeLayout(const Bundle& bundle, const std::string& name);

// Deletes all files of the directory but that one. Before its download, where content replaces the one before.
void KeepOneInDirectory(const RemoteLocationModel& file, const std::string& directory);
void KeepInDirectory(const std::vector<RemoteLocationModel>& files, const std::string& directory);

template <class T = TemplatePtr>
Task<T> GetItem(RemoteBundleItemInfo item, std::string directory, std::stop_token stop = {},
                TakeItem<T> take = &Template::Take) {
  const Bundle bundle = co_await AssetUtils::LoadBundleAsync(item.Model, std::move(directory), std::move(stop));
  T found = take(bundle, item.Name);
  if (!found) throw UnexpectedException("a bundle has no " + item.Name);
  co_return found;
}

// A dialog whose look is downloaded.
template <class Dialog>
Task<Dialog*> CreateDialog(RemoteBundleItemInfo item, std::string directory, std::stop_token stop = {}) {
  auto layout = co_await GetItem(item, std::move(directory), std::move(stop), &TakeLayout);
  co_return DialogManager::GetDialogFromPrefab<Dialog>(item.Name, std::move(layout));
}

template <class T>
Task<std::optional<T>> DropError(Task<T> load, ExceptionHelper::MaskFactory mask = {}) {
  const Scope shown = mask ? mask() : Scope();
  co_return (co_await Caught(std::move(load))).DropError();
}

// None when the player gives up, and at once for an error that `stops` it.
template <class Attempt>
auto WithRetry(Attempt attempt, ExceptionHelper::MaskFactory mask = Prompt::LoadingMask,
               std::function<bool(std::exception_ptr)> stops = {}) {
  return ExceptionHelper::ManualRetry(std::move(attempt), std::move(mask), [stops](std::exception_ptr error) {
    if (stops && stops(error)) return true;
    ExceptionHelper::Handle(error);
    return false;
  });
}

// A load that starts early and serves all who ask for the same item later. It begins anew when another item is wanted
// or the last attempt failed.
template <class T = TemplatePtr>
class PreloadRequest {
 public:
  PreloadRequest(std::function<RemoteBundleItemInfo()> wanted, std::function<Task<T>(RemoteBundleItemInfo)> load)
      : wanted_(std::move(wanted)), load_(std::move(load)) {}

  void StartPreload() { Join(); }
  Task<T> LoadRemote(std::stop_token stop = {}) { return Wait(Join(), std::move(stop)); }
  std::optional<T> GetResult() const {  // without waiting
    return current_ && current_->result ? current_->result->DropError() : std::nullopt;
  }
  bool HasFinished() const { return GetResult() && current_->item == wanted_(); }

 private:
  struct Load {
    RemoteBundleItemInfo item;
    std::optional<Result<T>> result;
  };
  using LoadPtr = std::shared_ptr<Load>;

  LoadPtr Join() {
    RemoteBundleItemInfo item = wanted_();
    const bool failed = current_ && current_->result && !*current_->result;
    if (!current_ || failed || current_->item != item) {
      current_ = std::make_shared<Load>(item);
      Run(current_, load_, std::move(item));
    }
    return current_;
  }
  static Task<> Run(LoadPtr load, std::function<Task<T>(RemoteBundleItemInfo)> start, RemoteBundleItemInfo item) {
    load->result = co_await Caught(start(std::move(item)));
  }
  static Task<T> Wait(LoadPtr load, std::stop_token stop) {
    if (!load->result) co_await Until([&] { return load->result.has_value(); }, std::move(stop));
    co_return load->result->OrThrow();
  }

  std::function<RemoteBundleItemInfo()> wanted_;
  std::function<Task<T>(RemoteBundleItemInfo)> load_;
  LoadPtr current_;
};

// Templates that a list of the server names, preloaded.
class PreloadableRemoteGameObjectRequests {
 public:
  void RefreshAndStartPreloadForNewModels(const std::vector<RemoteBundleItemModel>& models);
  PreloadRequest<>* Find(const std::string& url);  // none when the last list did not have it

 private:
  std::map<std::string, PreloadRequest<>> requests_;
};

}  // namespace game
