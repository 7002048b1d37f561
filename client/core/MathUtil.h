#pragma once

#include "engine/math/Vector.h"

#include <cstdint>

namespace client {

/// Angles, directions and distances. Most functions work on the ground, so they ignore the height.
class MathUtil {
public:
    static constexpr double ONE_RADIANS = 57.29577951308232;  ///< degrees in a radian

    static double getRadiansByPoint(const engine::Vector2& p1, const engine::Vector2& p2);
    static double getRadiansByXY(double x1, double y1, double x2, double y2);
    static double getAngle(double radians) { return radians * ONE_RADIANS; }

    /// Whole degrees from -180 to 180.
    static std::int32_t getDirectionByRadians(double radians);
    static std::int32_t getDirectionByXY(double x1, double y1, double x2, double y2);
    static std::int32_t getDirectionByPoint(const engine::Vector3& p1, const engine::Vector3& p2);

    static float getDistanceByTwoPoint(const engine::Vector2& p1, const engine::Vector2& p2);
    static float getDistanceByTwoPoint(float ax, float ay, float bx, float by);
    static float getDistanceByTwoPoint(const engine::Vector3& vec1, const engine::Vector3& vec2);

    /// Turns the angle startAngle towards targetAngle by at most `maxTurn` degrees, in the shorter direction.
    /// The result may lie outside 0 to 360.
    static std::int32_t getAngleApproach(std::int32_t startAngle, std::int32_t targetAngle,
                                         std::int32_t maxTurn);

    /// A vector on the ground at right angles to the line from p1 to p2. Its length is 1.
    static engine::Vector3 getLineNormal(const engine::Vector3& p1, const engine::Vector3& p2);
    static float dotVector2(const engine::Vector2& p1, const engine::Vector2& p2);

    static bool equalsVector2(float x1, float y1, float x2, float y2, float epsilon);
    static bool equalsVector2(const engine::Vector2& p1, const engine::Vector2& p2, float epsilon);
    static bool equalsVector3(const engine::Vector3& p1, const engine::Vector3& p2, float epsilon);
    /// True when the differences of x, y and z add up to less than epsilon.
    static bool isSamePoint(const engine::Vector3& p1, const engine::Vector3& p2, float epsilon);

    /// Finds the point where a line meets a plane. If this point lies behind the start of the line and
    /// isBehindStartAllowed is false, this returns false and leaves outPos unchanged. For a line parallel to
    /// the plane, the result may be true, but outPos is then infinite or NaN.
    static bool getLineCrossPlane(const engine::Vector3& lineStart, const engine::Vector3& lineDir,
                                  const engine::Vector3& planeNormal, const engine::Vector3& planePoint,
                                  engine::Vector3& outPos, bool isBehindStartAllowed);
};

}  // namespace client
