#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>

namespace client {

/// Shakes the windows by moving the camera that draws them.
class CameraShakeBehaviour final : public engine::ClipBehaviour {
public:
    std::int32_t shakeLevel = 0;  ///< how far, in units of the UI

    void onProcess(const engine::ClipTime& clip) override;
    void onStopped(const engine::ClipTime& clip) override;

private:
    engine::Handle<engine::SceneObject> trackBinding;
    bool isTrembling = false;

    // Shared, since several clips may shake the camera at once, and only the first one finds it at rest.
    static inline int trembling = 0;
    static inline engine::Vector3 defaultPos;
};

}  // namespace client
