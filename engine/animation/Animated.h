#pragma once

#include "engine/scene/Component.h"

#include <string>

namespace engine {

/// A component that moves objects once a frame, between the updates and the late updates: first all of them
/// take their pose, then they tell of what happened in it. On game time.
class Animated : public Component {
protected:
    /// Of a clip in one step. More of them happen only after a long halt, and silently.
    static constexpr int mostRounds = 100;

    void onEnabled() override;

    virtual void pose(float seconds) = 0;
    /// May destroy anything, itself too.
    virtual void tell() = 0;

    /// Calls a function by name on the components beside this one. Those that don't have it are passed over.
    void callBeside(const std::string& function);

private:
    friend class AnimationStep;
    bool isListed = false;
};

}  // namespace engine
