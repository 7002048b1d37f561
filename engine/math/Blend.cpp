#include "engine/math/Blend.h"

#include <glm/common.hpp>
#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>

#include <algorithm>
#include <cmath>

namespace engine {

namespace {

float clampFraction(float fraction) {
    return std::clamp(fraction, 0.0f, 1.0f);
}

glm::quat toUnitQuaternion(const Rotation& rotation) {
    return glm::normalize(glm::quat(rotation.w, rotation.x, rotation.y, rotation.z));
}

Rotation toRotation(const glm::quat& q) {
    return {q.x, q.y, q.z, q.w};
}

}  // namespace

float blend(float from, float to, float fraction) {
    return glm::mix(from, to, clampFraction(fraction));
}
Vector3 blend(const Vector3& from, const Vector3& to, float fraction) {
    return glm::mix(from, to, clampFraction(fraction));
}

Colour blend(const Colour& from, const Colour& to, float fraction) {
    return {blend(from.r, to.r, fraction), blend(from.g, to.g, fraction), blend(from.b, to.b, fraction),
            blend(from.a, to.a, fraction)};
}

Rotation blend(const Rotation& from, const Rotation& to, float fraction) {
    const glm::quat start = toUnitQuaternion(from), end = toUnitQuaternion(to);
    const float shorterPathSign = glm::dot(start, end) < 0 ? -1.0f : 1.0f;
    return toRotation(glm::normalize(start * (1 - clampFraction(fraction)) +
                                     end * (shorterPathSign * clampFraction(fraction))));
}

Rotation slerp(const Rotation& from, const Rotation& to, float fraction) {
    return toRotation(glm::slerp(toUnitQuaternion(from), toUnitQuaternion(to), clampFraction(fraction)));
}

Vector3 slerp(const Vector3& from, const Vector3& to, float fraction) {
    const Vector3 direction = normalized(from);
    if (direction == Vector3() || normalized(to) == Vector3()) return blend(from, to, fraction);
    const Rotation partialRotation = slerp(Rotation(), Rotation::between(from, to), fraction);
    return partialRotation * direction * blend(glm::length(from), glm::length(to), fraction);
}

float blendAngle(float from, float to, float fraction) {
    float angleDifference = repeat(to - from, 360);
    if (angleDifference > 180) angleDifference -= 360;
    return from + angleDifference * clampFraction(fraction);
}

float repeat(float value, float length) {
    if (length <= 0) return 0;
    const float remainder = value - std::floor(value / length) * length;
    return remainder >= 0 && remainder < length ? remainder : 0;
}

float pingPong(float value, float length) {
    return length - std::abs(repeat(value, length * 2) - length);
}

}  // namespace engine
