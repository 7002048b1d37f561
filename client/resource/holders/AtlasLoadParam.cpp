#include "client/resource/holders/AtlasLoadParam.h"

#include "engine/core/Log.h"
#include "engine/scene/SceneObject.h"

namespace client {

void AtlasLoadParam::onAssetsLoaded() {
    if (const auto object = firstTemplateObject()) _uiatlas = object->get<engine::Atlas>();
}

void AtlasLoadParam::fail(const std::string& reason) const {
    engine::log::error("atlasLoadParam._decodeRes error: {} , {}", url, reason);
}

}  // namespace client
