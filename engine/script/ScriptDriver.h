#pragma once

#include "engine/scene/Component.h"

namespace engine::script {

class State;

/// Beats the scripts: calls their global functions "onFrame" (frame time, unscaled frame time), "onFrameEnd"
/// after all updates, and "onFixedStep" (its length), those that there are. Without a live state it does
/// nothing.
class ScriptDriver : public Component {
public:
    void state(const State* newState) { driven = newState; }

protected:
    void onFixedStep() override;
    void onUpdate() override;
    void onLateUpdate() override;

private:
    const State* driven = nullptr;  // outlives the scenes
};

}  // namespace engine::script
