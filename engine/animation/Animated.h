#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace engine {

/// A component that moves objects once a frame, between the updates and the late updates, in game time. First
/// all of them write their pose, then all call the functions that are due in their clips.
class Animated : public Component {
protected:
    /// After so many rounds of a clip in one step, the other rounds and their events are skipped.
    static constexpr int mostRounds = 100;

    void onEnabled() override;

    virtual void pose(float seconds) = 0;
    /// Calls the functions that are due. These may destroy anything, also this component.
    virtual void tell() = 0;

    /// Calls a function by name on the components beside this one. Those that don't have it are passed over.
    void callOnComponents(const std::string& function);

private:
    friend class AnimationStep;
    bool isListed = false;
};

}  // namespace engine
