#include "engine/math/Rotation.h"

#include <glm/geometric.hpp>
#include <glm/gtc/quaternion.hpp>
#include <glm/trigonometric.hpp>

#include <cmath>

namespace engine {

namespace {

Rotation rotationFromGlm(const glm::quat& q) {
    return {q.x, q.y, q.z, q.w};
}

float toPositiveDegrees(double radians) {
    double degrees = glm::degrees(radians);
    if (degrees < 0) degrees += 360;
    const auto result = static_cast<float>(degrees);
    return result < 360 ? result + 0.0f : 0;  // 359.99999999 may be rounded to 360; adding 0 turns -0 into 0
}

}  // namespace

Rotation Rotation::fromEuler(const Vector3& degrees) {
    return aboutAxis(axis::up, degrees.y) * aboutAxis(axis::right, degrees.x) *
           aboutAxis(axis::forward, degrees.z);
}

Rotation Rotation::aboutAxis(const Vector3& axis, float degrees) {
    const Vector3 unitAxis = engine::normalized(axis);
    if (unitAxis == Vector3()) return {};
    // Full turns are removed first, so that 90 and 36,090 degrees give the same rotation.
    return rotationFromGlm(glm::angleAxis(glm::radians(std::fmod(degrees, 360.0f)), unitAxis));
}

Rotation Rotation::lookingAlong(const Vector3& direction, const Vector3& up) {
    const Vector3 forward = engine::normalized(direction);
    if (forward == Vector3()) return {};
    const Vector3 side = glm::cross(engine::normalized(up), forward);
    if (glm::length(side) < 1e-5f) return between(axis::forward, forward);
    const Vector3 right = glm::normalize(side);
    return rotationFromGlm(glm::quat_cast(glm::mat3(right, glm::cross(forward, right), forward)));
}

Rotation Rotation::between(const Vector3& from, const Vector3& to) {
    const Vector3 startDirection = engine::normalized(from);
    if (startDirection == Vector3() || engine::normalized(to) == Vector3()) return {};
    // These vectors have 64-bit numbers: the sum of nearly opposite directions is so short that 32 bits would
    // be too inexact.
    const glm::dvec3 exactStartDirection = glm::normalize(glm::dvec3(from));
    const glm::dvec3 sum = exactStartDirection + glm::normalize(glm::dvec3(to));
    if (glm::length(sum) < 1e-7) {
        // Opposite directions: turn about the axis that is nearest to upright, as a person turns round.
        Vector3 upright = axis::up - startDirection * startDirection.y;
        if (glm::length(upright) < 1e-3f) upright = axis::right - startDirection * startDirection.x;
        return aboutAxis(upright, 180);
    }
    const glm::dvec3 middle = glm::normalize(sum);
    return rotationFromGlm(glm::quat(
        glm::dquat(glm::dot(exactStartDirection, middle), glm::cross(exactStartDirection, middle))));
}

Vector3 Rotation::euler() const {
    const glm::dquat q = glm::normalize(glm::dquat(w, x, y, z));  // four zeros become the identity
    const glm::dmat3 rotationMatrix = glm::mat3_cast(q);
    const glm::dvec3 &right = rotationMatrix[0], &up = rotationMatrix[1], &forward = rotationMatrix[2];
    const double horizontalLength = std::hypot(forward.x, forward.z);
    const double xAngle = std::atan2(-forward.y, horizontalLength);
    // When the rotation looks straight up or down, turning about y and about z is the same. The whole angle
    // is then returned as y.
    if (horizontalLength < 1e-5)
        return {toPositiveDegrees(xAngle), toPositiveDegrees(std::atan2(-right.z, right.x)), 0};
    return {toPositiveDegrees(xAngle), toPositiveDegrees(std::atan2(forward.x, forward.z)),
            toPositiveDegrees(std::atan2(right.y, up.y))};
}

Rotation Rotation::normalized() const {
    return rotationFromGlm(glm::normalize(glm::quat(w, x, y, z)));
}

Rotation Rotation::inverse() const {
    const Rotation unit = normalized();
    return {-unit.x, -unit.y, -unit.z, unit.w};
}

Rotation operator*(const Rotation& left, const Rotation& right) {
    const Rotation a = left.normalized(), b = right.normalized();
    return rotationFromGlm(glm::quat(a.w, a.x, a.y, a.z) * glm::quat(b.w, b.x, b.y, b.z));
}

Vector3 operator*(const Rotation& rotation, const Vector3& vector) {
    const Vector3 imaginaryPart(rotation.x, rotation.y, rotation.z);
    const float squaredLength = glm::dot(imaginaryPart, imaginaryPart) + rotation.w * rotation.w;
    if (squaredLength <= 0) return vector;
    const Vector3 crossProduct = glm::cross(imaginaryPart, vector);
    return vector +
           (crossProduct * rotation.w + glm::cross(imaginaryPart, crossProduct)) * (2 / squaredLength);
}

Vector3 rotatedAround(const Vector3& point, const Vector3& centre, const Rotation& rotation) {
    return centre + rotation * (point - centre);
}

}  // namespace engine
