#include "engine/physics/Collider.h"

#include "engine/scene/Transform.h"

#include <glm/mat3x3.hpp>
#include <glm/matrix.hpp>

namespace engine {

std::vector<Collider::Live> Collider::live;

void Collider::onEnabled() {
    place = live.size();
    live.push_back({this, &transform(), {}, {}, 0});
}

void Collider::onDisabled() {
    live[place] = live.back();
    live[place].collider->place = place;
    live.pop_back();
}

void Collider::invalidateBounds() {
    if (place < live.size() && live[place].collider == this) live[place].version.reset();
}

std::optional<float> Collider::hitInWorldSpace(const Ray& ray, float longest) const {
    const Matrix& toWorld = transform().localToWorldMatrix();
    glm::mat3 axes(toWorld);
    Vector3 extent(1, 1, 1);
    for (int i = 0; i < 3; ++i) {
        if (axes[i] != Vector3()) continue;
        // An axis of length 0 can't be inverted: make it 1 long, and make the shape flat along it instead.
        Vector3 side;
        side[i] = 1;
        axes[i] = transform().rotation() * side;
        extent[i] = 0;
    }
    if (glm::determinant(axes) == 0) return {};
    const glm::mat3 fromWorld = glm::inverse(axes);
    return hit({fromWorld * (ray.origin - Vector3(toWorld[3])), fromWorld * ray.direction}, extent, longest);
}

}  // namespace engine
