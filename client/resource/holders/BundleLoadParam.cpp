#include "client/resource/holders/BundleLoadParam.h"

#include "engine/assets/Bundle.h"
#include "engine/scene/SceneObject.h"

namespace client {

void BundleLoadParam::decode(std::string bytes) {
    const auto openingTask = engine::Bundle::openInBackground(std::move(bytes));
    runAfter(openingTask, [this, openingTask] {
        if (isDestroyed()) {
            if (openingTask->bundle) openingTask->bundle->unload();
        } else if (openingTask->bundle) {
            _ab = openingTask->bundle;
            saveToSd();
            onBundleOpened();
        } else {
            rejectFile("it is no bundle");
        }
    });
}

void BundleLoadParam::onBundleOpened() {
    runAfter(_ab->loadAllInBackground(), [this] {
        if (_ab) onAssetsLoaded();
    });
}

engine::Handle<engine::SceneObject> BundleLoadParam::firstTemplateObject() const {
    for (const auto& asset : _ab->all())
        if (const auto* templateAsset = dynamic_cast<engine::Template*>(asset.get()))
            return templateAsset->object();
    return nullptr;
}

void BundleLoadParam::Destroy(bool removeAll) {
    DecodingLoadParam::Destroy(removeAll);
    if (_ab) _ab->unload();
}

}  // namespace client
