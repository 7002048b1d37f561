#include "engine/navigation/WalkingAgent.h"

#include "engine/app/Clock.h"
#include "engine/navigation/WalkableMesh.h"
#include "engine/scene/Transform.h"

#include <glm/geometric.hpp>

namespace engine {

void WalkingAgent::onCreated() {
    destination(transform().position());
}

void WalkingAgent::destination(const Vector3& destination) {
    remainingCorners = WalkableMesh::findPath(transform().position(), destination).corners;
    ownDestination = remainingCorners.back();
}

void WalkingAgent::onUpdate() {
    Vector3 position = transform().position();
    remainingCorners.front() = position;
    if (isStopped || remainingCorners.size() == 1) return;

    Vector3 toNextCorner{};
    for (float remainingDistance = 1.5f * Clock::getInstance().frameTime();
         remainingDistance > 0 && remainingCorners.size() > 1;) {
        toNextCorner = remainingCorners[1] - position;
        const float distance = glm::length(toNextCorner);
        if (distance > remainingDistance) {
            position += toNextCorner * (remainingDistance / distance);
            break;
        }
        remainingDistance -= distance;
        position = remainingCorners[1];
        remainingCorners.erase(remainingCorners.begin() + 1);
    }
    // Between two corners the ground may rise and fall, so the height is looked up in the mesh.
    if (const auto ground = WalkableMesh::findGround(position)) position = *ground;
    remainingCorners.front() = position;
    transform().position(position);
    toNextCorner.y = 0;
    if (facesWalkingDirection && toNextCorner != Vector3())
        transform().rotation(Rotation::lookingAlong(toNextCorner));
}

}  // namespace engine
