#pragma once

#include "client/resource/holders/BundleLoadParam.h"
#include "engine/animation/AnimatorController.h"
#include "engine/assets/Bundle.h"

#include <vector>

namespace client {

/// A loaded animator controller.
class ControllerLoadParam : public BundleLoadParam {
public:
    ControllerLoadParam() : BundleLoadParam(CopyToLocalFolder::ifEncrypted) {}

    std::vector<engine::Handle<engine::Asset>> objects() const {
        return _ab ? _ab->all() : std::vector<engine::Handle<engine::Asset>>();
    }
    /// Null if the first asset in the bundle isn't an animator controller.
    engine::Handle<engine::AnimatorController> animatorController() const {
        const auto assets = objects();
        return assets.empty() ? nullptr : dynamic_cast<engine::AnimatorController*>(assets[0].get());
    }
};

}  // namespace client
