#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <vector>

namespace engine {

/// Walks its object over the ground of the scene, see WalkableMesh, 1.5 units a second.
///
///     WalkingAgent& agent = hero.add<WalkingAgent>();
///     agent.destination({3, 0, 5});
class WalkingAgent final : public Component {
public:
    /// Where no way leads, it stays where it is, and that is then its destination.
    void destination(const Vector3& destination);
    const Vector3& destination() const { return goal; }

    bool isStopped = false;
    /// Looks where it walks.
    bool turnsItself = true;

    /// Of the way ahead. The first one is where it is.
    const std::vector<Vector3>& corners() const { return ahead; }

protected:
    void onCreated() override;
    void onUpdate() override;

private:
    Vector3 goal{};
    std::vector<Vector3> ahead;
};

}  // namespace engine
