#pragma once

#include "engine/render/light/PlanarMirror.h"

#include <vector>

namespace client {

/// Enables and disables the listed mirrors together with this component. The downloaded content sets the
/// list.
class MirrorManager : public engine::Component {
public:
    std::vector<engine::Handle<engine::PlanarMirror>> Mirrors;

    void SetMirrorActive(bool isActive = false) {
        for (const auto& mirror : Mirrors)
            if (mirror) mirror->enabled(isActive);
    }

protected:
    void onEnabled() override { SetMirrorActive(true); }
    void onDisabled() override { SetMirrorActive(false); }
};

}  // namespace client
