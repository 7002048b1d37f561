#pragma once

#include "client/resource/holders/DecodingLoadParam.h"
#include "engine/core/Handle.h"

#include <string>

namespace engine {
class SceneObject;
}

namespace client {

/// A bundle that stays open for as long as the loader keeps it. Its assets are destroyed with it.
class BundleLoadParam : public DecodingLoadParam {
public:
    bool checkRes() override { return static_cast<bool>(_ab); }
    void Destroy(bool removeAll = false) override;

protected:
    using DecodingLoadParam::DecodingLoadParam;

    void decode(std::string bytes) override;
    /// Called when the bundle is open. Reads all assets, unless a subclass needs none yet.
    virtual void onOpened();
    /// Called when all assets are read.
    virtual void onAssetsRead() {}
    /// The first template in the bundle.
    engine::Handle<engine::SceneObject> firstObject() const;

    engine::Handle<engine::Bundle> _ab;
};

}  // namespace client
