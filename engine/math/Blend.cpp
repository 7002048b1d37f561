#include "engine/math/Blend.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

float held(float part) {
    return std::clamp(part, 0.0f, 1.0f);
}

glm::quat unit(const Rotation& rotation) {
    return glm::normalize(glm::quat(rotation.w, rotation.x, rotation.y, rotation.z));
}

Rotation rotation(const glm::quat& q) {
    return {q.x, q.y, q.z, q.w};
}

}  // namespace

float blend(float from, float to, float part) {
    return glm::mix(from, to, held(part));
}
Vector3 blend(const Vector3& from, const Vector3& to, float part) {
    return glm::mix(from, to, held(part));
}

Colour blend(const Colour& from, const Colour& to, float part) {
    return {blend(from.r, to.r, part), blend(from.g, to.g, part), blend(from.b, to.b, part),
            blend(from.a, to.a, part)};
}

Rotation blend(const Rotation& from, const Rotation& to, float part) {
    const glm::quat start = unit(from), end = unit(to);
    const float shorterPathSign = glm::dot(start, end) < 0 ? -1.0f : 1.0f;
    return rotation(glm::normalize(start * (1 - held(part)) + end * (shorterPathSign * held(part))));
}

Rotation slerp(const Rotation& from, const Rotation& to, float part) {
    return rotation(glm::slerp(unit(from), unit(to), held(part)));
}

Vector3 slerp(const Vector3& from, const Vector3& to, float part) {
    const Vector3 direction = normalized(from);
    if (direction == Vector3() || normalized(to) == Vector3()) return blend(from, to, part);
    const Rotation turn = slerp(Rotation(), Rotation::between(from, to), part);
    return turn * direction * blend(glm::length(from), glm::length(to), part);
}

float blendAngle(float from, float to, float part) {
    float turn = repeat(to - from, 360);
    if (turn > 180) turn -= 360;
    return from + turn * held(part);
}

float repeat(float value, float length) {
    if (length <= 0) return 0;
    const float rest = value - std::floor(value / length) * length;
    return rest >= 0 && rest < length ? rest : 0;
}

float pingPong(float value, float length) {
    return length - std::abs(repeat(value, length * 2) - length);
}

}  // namespace engine
