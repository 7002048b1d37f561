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
    ahead = WalkableMesh::findPath(transform().position(), destination).corners;
    goal = ahead.back();
}

void WalkingAgent::onUpdate() {
    Vector3 place = transform().position();
    ahead.front() = place;
    if (isStopped || ahead.size() == 1) return;

    Vector3 way{};
    for (float rest = 1.5f * Clock::getInstance().frameTime(); rest > 0 && ahead.size() > 1;) {
        way = ahead[1] - place;
        const float distance = glm::length(way);
        if (distance > rest) {
            place += way * (rest / distance);
            break;
        }
        rest -= distance;
        place = ahead[1];
        ahead.erase(ahead.begin() + 1);
    }
    // Between two corners the ground may rise and fall, so the height is looked up in the mesh.
    if (const auto ground = WalkableMesh::find(place)) place = *ground;
    ahead.front() = place;
    transform().position(place);
    way.y = 0;
    if (facesWalkingDirection && way != Vector3()) transform().rotation(Rotation::lookingAlong(way));
}

}  // namespace engine
