#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/assets/Bundle.h"

#include <vector>

namespace client {

/// An animator controller.
class ControllerLoadParam : public BundleLoadParam {
public:
    ControllerLoadParam() : BundleLoadParam(LocalCopy::ofEnciphered) {}

    std::vector<engine::Handle<engine::Asset>> objects() const {
        return _ab ? _ab->all() : std::vector<engine::Handle<engine::Asset>>();
    }
    /// Still closed: the engine has no animator yet.
    engine::Handle<engine::Asset> animatorController() const {
        const auto assets = objects();
        return assets.empty() ? nullptr : assets[0];
    }
};

}  // namespace client
