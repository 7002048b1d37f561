#pragma once

#include "client/resource/holders/DecodingLoadParam.h"
#include "engine/core/Handle.h"

#include <string>

namespace engine {
class SceneObject;
}

namespace client {

/// A loaded bundle of assets. It stays open until LoadManager frees it together with its assets.
class BundleLoadParam : public DecodingLoadParam {
public:
    bool checkRes() override { return static_cast<bool>(_ab); }
    void Destroy(bool removeAll = false) override;

protected:
    using DecodingLoadParam::DecodingLoadParam;

    void decode(std::string bytes) override;
    /// Starts to read all assets. Subclasses that don't need the assets yet override this function.
    virtual void onBundleOpened();
    virtual void onAssetsLoaded() {}
    /// The object of the first template in the bundle, or null.
    engine::Handle<engine::SceneObject> firstTemplateObject() const;

    engine::Handle<engine::Bundle> _ab;
};

}  // namespace client
