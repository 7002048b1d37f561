#pragma once

#include "engine/core/Shared.h"

#include <memory>

namespace engine {
class SceneObject;
}

namespace client {

class UIEffect;

/// Shows an effect of sparks where the player touches a widget or an object. Main thread only.
class PressEffect : public engine::Permanent {
public:
    static PressEffect& getInstance();

    /// After this call, each press shows the effect.
    void init();
    void dispose();
    /// Ends the current effect. Its last particles fade out.
    void fadeOut() const;

private:
    PressEffect() = default;

    void onUICameraClick(engine::SceneObject& object);
    void onUICameraPress(engine::SceneObject& object, bool pressed);
    void onUICameraStart(engine::SceneObject& object);
    void showMouseClickUIEffect(bool pressed);

    std::shared_ptr<UIEffect> clickEff;  ///< created at the first press, then used again
};

}  // namespace client
