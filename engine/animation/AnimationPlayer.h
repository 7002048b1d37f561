#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace engine {

/// Base class of the components that play animation clips, on game time. In each frame, between onUpdate()
/// and onLateUpdate(), first all of them write their pose to their objects. Then all of them call the
/// functions of the clip events that they have reached.
class AnimationPlayer : public Component {
protected:
    /// If a clip ends more often than this within one frame, its further rounds and their events are skipped.
    static constexpr int maxRoundsPerFrame = 100;

    void onEnabled() override;

    /// Advances the clips, and writes the new pose to the objects.
    virtual void updatePose(float seconds) = 0;
    /// Calls the functions of the events that were reached. They may destroy any object, even this component.
    virtual void callEventFunctions() = 0;

    /// Calls the function of this name on all components of this object. Components without it are skipped.
    void callOnComponents(const std::string& function);

private:
    friend class AnimationUpdater;
    bool isInUpdateList = false;
};

}  // namespace engine
