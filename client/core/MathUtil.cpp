#include "client/core/MathUtil.h"

#include "engine/math/Rounding.h"

#include <glm/geometric.hpp>

#include <algorithm>
#include <cmath>

namespace client {

using engine::Vector2;
using engine::Vector3;

double MathUtil::getRadiansByPoint(const Vector2& p1, const Vector2& p2) {
    return getRadiansByXY(p1.x, p1.y, p2.x, p2.y);
}

double MathUtil::getRadiansByXY(double x1, double y1, double x2, double y2) {
    return std::atan2(y2 - y1, x2 - x1);
}

std::int32_t MathUtil::getDirectionByRadians(double radians) {
    return engine::truncated(getAngle(radians));
}

std::int32_t MathUtil::getDirectionByXY(double x1, double y1, double x2, double y2) {
    return getDirectionByRadians(getRadiansByXY(x1, y1, x2, y2));
}

std::int32_t MathUtil::getDirectionByPoint(const Vector3& p1, const Vector3& p2) {
    return getDirectionByXY(p1.x, p1.z, p2.x, p2.z);
}

float MathUtil::getDistanceByTwoPoint(const Vector2& p1, const Vector2& p2) {
    return glm::distance(p1, p2);
}

float MathUtil::getDistanceByTwoPoint(float ax, float ay, float bx, float by) {
    return getDistanceByTwoPoint(Vector2(ax, ay), Vector2(bx, by));
}

float MathUtil::getDistanceByTwoPoint(const Vector3& vec1, const Vector3& vec2) {
    return getDistanceByTwoPoint(vec1.x, vec1.z, vec2.x, vec2.z);
}

std::int32_t MathUtil::getAngleApproach(std::int32_t startAngle, std::int32_t targetAngle,
                                        std::int32_t maxTurn) {
    std::int64_t start = startAngle;
    const std::int64_t target = targetAngle;
    while (target - start > 180) start += 360;
    while (start - target > 180) start -= 360;
    const std::int64_t next =
        target < start ? std::max(start - maxTurn, target) : std::min(start + maxTurn, target);
    return static_cast<std::int32_t>(next);
}

Vector3 MathUtil::getLineNormal(const Vector3& p1, const Vector3& p2) {
    const double angle = getRadiansByXY(p1.x, -p1.z, p2.x, -p2.z);
    return {std::sin(angle), 0, std::cos(angle)};
}

float MathUtil::dotVector2(const Vector2& p1, const Vector2& p2) {
    return glm::dot(p1, p2);
}

bool MathUtil::equalsVector2(float x1, float y1, float x2, float y2, float epsilon) {
    return std::abs(x1 - x2) < epsilon && std::abs(y1 - y2) < epsilon;
}

bool MathUtil::equalsVector2(const Vector2& p1, const Vector2& p2, float epsilon) {
    return equalsVector2(p1.x, p1.y, p2.x, p2.y, epsilon);
}

bool MathUtil::equalsVector3(const Vector3& p1, const Vector3& p2, float epsilon) {
    return equalsVector2(p1.x, p1.y, p2.x, p2.y, epsilon) && std::abs(p1.z - p2.z) < epsilon;
}

bool MathUtil::isSamePoint(const Vector3& p1, const Vector3& p2, float epsilon) {
    const Vector3 difference = p1 - p2;
    return std::abs(difference.x) + std::abs(difference.y) + std::abs(difference.z) < epsilon;
}

bool MathUtil::getLineCrossPlane(const Vector3& lineStart, const Vector3& lineDir, const Vector3& planeNormal,
                                 const Vector3& planePoint, Vector3& outPos, bool isBehindStartAllowed) {
    // For a line parallel to the plane, the distance is infinite or NaN.
    const float distance = (glm::dot(planeNormal, planePoint) - glm::dot(planeNormal, lineStart)) /
                           glm::dot(planeNormal, lineDir);
    if (!isBehindStartAllowed && !(distance >= 0)) return false;
    outPos = lineStart + lineDir * distance;
    return true;
}

}  // namespace client
