#pragma once

#include "engine/core/Handle.h"
#include "engine/math/Vector.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/ClipBehaviour.h"

#include <cstdint>

namespace client {

/// The windows tremble: what moves is the camera that sees them.
class CameraShakeBehaviour final : public engine::ClipBehaviour {
public:
    std::int32_t shakeLevel = 0;  ///< units of the windows

    void onProcess(const engine::ClipTime& clip) override;
    void onStopped(const engine::ClipTime& clip) override;

private:
    engine::Handle<engine::SceneObject> trackBinding;
    bool isTrembling = false;

    // Several may move it at once, and only the first one finds it at rest.
    static inline int trembling = 0;
    static inline engine::Vector3 defaultPos;
};

}  // namespace client
