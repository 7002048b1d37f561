#include "client/resource/holders/BundleLoadParam.h"

#include "engine/assets/Bundle.h"
#include "engine/scene/SceneObject.h"

namespace client {

void BundleLoadParam::decode(std::string bytes) {
    const auto opening = engine::Bundle::openInBackground(std::move(bytes));
    after(opening, [this, opening] {
        if (isDestroyed()) {
            if (opening->bundle) opening->bundle->unload();
        } else if (opening->bundle) {
            _ab = opening->bundle;
            saveToSd();
            onBundleOpened();
        } else {
            refuse("it is no bundle");
        }
    });
}

void BundleLoadParam::onBundleOpened() {
    after(_ab->loadAllInBackground(), [this] {
        if (_ab) onAssetsLoaded();
    });
}

engine::Handle<engine::SceneObject> BundleLoadParam::firstTemplateObject() const {
    for (const auto& asset : _ab->all())
        if (const auto* made = dynamic_cast<engine::Template*>(asset.get())) return made->object();
    return nullptr;
}

void BundleLoadParam::Destroy(bool removeAll) {
    DecodingLoadParam::Destroy(removeAll);
    if (_ab) _ab->unload();
}

}  // namespace client
