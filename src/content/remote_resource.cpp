#include "content/remote_resource.h"

#include <set>

#include "platform/data/digest.h"

namespace game {

std::shared_ptr<const Layout> TakeLayout(const Bundle& bundle, const std::string& name) {
  const auto text = bundle.Take(name + ".txt");
  return text ? std::make_shared<const Layout>(Layout::Parse(name, *text)) : nullptr;
}

void KeepOneInDirectory(const RemoteLocationModel& file, const std::string& directory) {
  if (file.Exists()) KeepInDirectory({file}, directory);
}
void KeepInDirectory(const std::vector<RemoteLocationModel>& files, const std::string& directory) {
  std::set<std::string> kept;
  for (const RemoteLocationModel& file : files) kept.insert(Md5(file.MD5));
  for (const std::string& path : ListFiles(directory, true)) {
    const std::string name = path.substr(path.rfind('/') + 1);  // it may also be on its way
    if (!kept.contains(name.substr(0, Md5("").size()))) DeleteFile(path);
  }
}

void PreloadableRemoteGameObjectRequests::RefreshAndStartPreloadForNewModels(
    const std::vector<RemoteBundleItemModel>& models) {
  std::set<std::string> listed;
  for (const RemoteBundleItemModel& model : models) {
    const RemoteBundleItemInfo item = model.ToInfo();
    if (item.Model.URLStr.empty()) continue;
    listed.insert(item.Model.URLStr);
    const auto load = [](RemoteBundleItemInfo wanted) {
      return GetItem(std::move(wanted), AssetPathCenter::ThemedLotteryDialogDirectory);
    };
    const auto [request, is_new] = requests_.try_emplace(item.Model.URLStr, [item] { return item; }, load);
    if (is_new) request->second.StartPreload();
  }
  std::erase_if(requests_, [&](const auto& request) { return !listed.contains(request.first); });
}

PreloadRequest<>* PreloadableRemoteGameObjectRequests::Find(const std::string& url) {
  const auto found = requests_.find(url);
  return found == requests_.end() ? nullptr : &found->second;
}

}  // namespace game
