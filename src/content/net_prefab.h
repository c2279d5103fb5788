#pragma once
// A place for a template out of a downloaded bundle. In a layout its child `indicator` turns while it loads:
//
//   NetPrefab* cover = Object(ui("cover")).Add<NetPrefab>();
//   cover->Load(pool.CoverPack, "Image");

#include "foundation/loading.h"
#include "models/files.h"
#include "platform/tree/view.h"

namespace game {

class NetPrefab : public View {
 public:
  // In place of the one before. None when there is none to be had; of several calls the last one counts.
  Task<Object> Load(std::optional<RemoteLocationModel> location, std::string name);

 private:
  Task<Object> Bring(RemoteLocationModel location, std::string name);
  const Object indicator_ = ui_if("indicator");
  Object shown_;
  Task<Object> loading_;
};

}  // namespace game
