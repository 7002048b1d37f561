#pragma once

#include "engine/core/Shared.h"

#include <memory>

namespace engine {
class SceneObject;
}

namespace client {

class UIEffect;

/// Sparks under the finger, wherever it comes down on something. Main thread only.
class PressEffect : public engine::Permanent {
public:
    static PressEffect& getInstance();

    /// Starts to react to presses.
    void init();
    void dispose();
    /// Lets the running effect end.
    void fadeOut() const;

private:
    PressEffect() = default;

    void onUICameraClick(engine::SceneObject& object);
    void onUICameraPress(engine::SceneObject& object, bool pressed);
    void onUICameraStart(engine::SceneObject& object);
    void showMouseClickUIEffect(bool pressed);

    std::shared_ptr<UIEffect> clickEff;  ///< made with the first press, then used again
};

}  // namespace client
