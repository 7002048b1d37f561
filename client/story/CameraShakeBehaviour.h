#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>

namespace client {

/// Shakes the windows of the UI by moving the camera that draws them.
class CameraShakeBehaviour final : public engine::ClipBehaviour {
public:
    std::int32_t shakeLevel = 0;  ///< how far the camera moves, in units of the UI

    void onFrame(const engine::ClipTime& clip) override;
    void onStopped(const engine::ClipTime& clip) override;

private:
    engine::Handle<engine::SceneObject> trackBinding;
    bool isShaking = false;

    // Shared by all clips, because several of them may shake the camera at once. Only the first one finds the
    // camera at its normal position.
    static inline int shakingClipCount = 0;
    static inline engine::Vector3 defaultPos;
};

}  // namespace client
