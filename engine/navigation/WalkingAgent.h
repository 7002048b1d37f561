#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <vector>

namespace engine {

/// Moves its object over the WalkableMesh of the scene, at 1.5 units per second.
///
///     WalkingAgent& agent = hero.add<WalkingAgent>();
///     agent.destination({3, 0, 5});
class WalkingAgent final : public Component {
public:
    /// Starts walking to this point. If no path leads there, the object stays where it is, and destination()
    /// then returns its current position.
    void destination(const Vector3& destination);
    const Vector3& destination() const { return ownDestination; }

    bool isStopped = false;
    bool facesWalkingDirection = true;

    /// The path that is still ahead, beginning with the current position.
    const std::vector<Vector3>& corners() const { return remainingCorners; }

protected:
    void onCreated() override;
    void onUpdate() override;

private:
    Vector3 ownDestination{};
    std::vector<Vector3> remainingCorners;
};

}  // namespace engine
