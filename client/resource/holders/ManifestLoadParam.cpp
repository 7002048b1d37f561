#include "client/resource/holders/ManifestLoadParam.h"

#include "engine/assets/Bundle.h"
#include "engine/core/Log.h"

namespace client {

void ManifestLoadParam::onAssetsLoaded() {
    for (const auto& asset : _ab->all()) {
        const auto* manifest = dynamic_cast<engine::Manifest*>(asset.get());
        if (!manifest) continue;
        for (const std::string& name : manifest->bundles()) {
            engine::log::info("abManifest --- {}", name);
            std::vector<std::string> dependencies = manifest->dependencies(name);
            for (const std::string& dependency : dependencies)
                engine::log::info("     deps --- {}", dependency);
            _assetsDependenciesDic.set(name, std::move(dependencies));
        }
        break;
    }
}

}  // namespace client
