#pragma once

#include "devserver/server.h"
#include "models/dynamic_config.h"
#include "platform/run/registry.h"

namespace game::devserver {

// Figures to be met or won, besides the season's singers. By its "collection_id".
struct Collection : platform::Registered<Collection> {
  Json (*describe)(const Request&);
  DynamicCollectionListModel (*look)(const Request&) = nullptr;  // none: it is shown as all are
};

}  // namespace game::devserver
