#include "engine/math/Blend.h"
#include "engine/math/Matrix.h"
#include "engine/math/Rotation.h"

#include <glm/geometric.hpp>
#include <glm/trigonometric.hpp>
#include <gtest/gtest.h>

#include <cmath>

namespace engine {
namespace {

void expectNear(const Vector3& actual, const Vector3& expected, float tolerance = 1e-4f) {
    EXPECT_LT(glm::length(actual - expected), tolerance)
        << actual.x << ", " << actual.y << ", " << actual.z << " instead of " << expected.x << ", "
        << expected.y << ", " << expected.z;
}

/// The angle of the turn from one rotation to the other.
float degreesBetween(const Rotation& from, const Rotation& to) {
    const Rotation difference = from.inverse() * to;
    return glm::degrees(2 * std::atan2(glm::length(Vector3(difference.x, difference.y, difference.z)),
                                       std::abs(difference.w)));
}

TEST(Rotation, rotationsFollowTheLeftHandRule) {
    expectNear(Rotation::fromEuler({0, 90, 0}) * axis::forward, axis::right);
    expectNear(Rotation::fromEuler({90, 0, 0}) * axis::forward, -axis::up);
    expectNear(Rotation::fromEuler({0, 0, 90}) * axis::right, axis::up);
    // Euler angles rotate about the parent's z axis first, then about its x axis, then about its y axis.
    expectNear(Rotation::fromEuler({90, 90, 90}) * axis::right, axis::right);
    expectNear(Rotation::fromEuler({90, 90, 90}) * axis::up, axis::forward);
}

TEST(Rotation, eulerAnglesAreReturnedBetween0And360) {
    const struct {
        Vector3 givenAngles, expectedAngles;
    } cases[] = {
        {{0, 0, 0}, {0, 0, 0}},
        {{0, -134, 0}, {0, 226, 0}},
        {{-20, 725, 370}, {340, 5, 10}},
        {{35, 0, 0}, {35, 0, 0}},
        {{45, 191, 0}, {45, 191, 0}},
        {{100, 30, 0}, {80, 210, 180}},  // other angles for the same rotation
        {{90, 30, 0}, {90, 30, 0}},
        {{-90, 30, 20}, {270, 50, 0}},  // when looking straight up, y and z turn about the same axis
        {{0, 36090, 0}, {0, 90, 0}},
    };
    for (const auto& [givenAngles, expectedAngles] : cases) {
        const Vector3 angles = Rotation::fromEuler(givenAngles).euler();
        expectNear(angles, expectedAngles, 1e-3f);
        for (int i = 0; i < 3; ++i) EXPECT_TRUE(angles[i] >= 0 && angles[i] < 360) << angles[i];
    }
    EXPECT_EQ(Rotation().euler(), Vector3());
    EXPECT_EQ(Rotation::fromEuler({0, -1e-7f, 0}).euler().y, 0)
        << "an angle just below 0 must be returned as 0, not as 360";
}

TEST(Rotation, returnedEulerAnglesDescribeTheSameRotation) {
    for (int x = -180; x <= 180; x += 15)
        for (int y = -180; y <= 180; y += 45)
            for (int z = -180; z <= 180; z += 45) {
                const Rotation rotation = Rotation::fromEuler(Vector3(x, y, z));
                ASSERT_LT(degreesBetween(rotation, Rotation::fromEuler(rotation.euler())), 0.01f)
                    << x << ", " << y << ", " << z;
            }
}

TEST(Rotation, quaternionsOfAnyLengthAreValidRotations) {
    const Rotation zeroQuaternion{0, 0, 0, 0}, rotation = Rotation::fromEuler({10, 20, 30});
    const Rotation scaledQuaternion{rotation.x * 7, rotation.y * 7, rotation.z * 7, rotation.w * 7};
    const Vector3 point(1, 2, 3);

    EXPECT_EQ(zeroQuaternion * point, point);
    EXPECT_EQ(zeroQuaternion.euler(), Vector3());
    EXPECT_EQ(zeroQuaternion.inverse() * point, point);
    EXPECT_LT(degreesBetween(zeroQuaternion * rotation, rotation), 0.01f);
    EXPECT_LT(degreesBetween(slerp(zeroQuaternion, rotation, 1), rotation), 0.01f);
    expectNear(scaledQuaternion * point, rotation * point);
    expectNear(scaledQuaternion.euler(), {10, 20, 30});
    expectNear(rotation.inverse() * (scaledQuaternion * point), point);
    EXPECT_EQ(scaledQuaternion.x, rotation.x * 7) << "a quaternion must keep the length that it was given";
}

TEST(Rotation, lookingAlongADirectionDoesNotTiltTheHorizon) {
    for (const Vector3& direction : {Vector3(1, 0, 0), Vector3(-3, 2, 1), Vector3(0, 0, -1), Vector3(0, 5, 0),
                                     Vector3(0, -1, 0), Vector3(1e-8f, 1, 0)}) {
        const Rotation rotation = Rotation::lookingAlong(direction);
        expectNear(rotation * axis::forward, normalized(direction));
        EXPECT_GT((rotation * axis::up).y, -1e-4f);
        EXPECT_NEAR((rotation * axis::right).y, 0, 1e-4f) << "the horizon stays level";
    }
    EXPECT_EQ(Rotation::lookingAlong({}), Rotation()) << "a direction of length 0 must give no rotation";
}

TEST(Rotation, theRotationBetweenTwoDirectionsTurnsOneIntoTheOther) {
    const Vector3 directions[] = {{1, 0, 0}, {-1, 0, 0}, {0, 2, 0}, {0, -1, 0}, {0.3f, -4, 1}, {0, 0, 1}};
    for (const Vector3& from : directions)
        for (const Vector3& to : directions)
            expectNear(Rotation::between(from, to) * normalized(from), normalized(to));
    // `to` comes ever nearer to the opposite of `from`.
    for (float deviation = 1; deviation > 1e-9f; deviation /= 3) {
        const Vector3 from(0.3f, -4, 1), to(-0.3f, 4 + deviation, -1 + deviation);
        const Vector3 turned = Rotation::between(from, to) * normalized(from);
        EXPECT_LT(glm::length(turned - normalized(to)), 3e-6f) << deviation;
    }
    EXPECT_EQ(Rotation::between({}, {1, 0, 0}), Rotation());
    expectNear(rotatedAround({2, 0, 1}, {1, 0, 1}, Rotation::aboutAxis(axis::up, 90)), {1, 0, 0});
}

TEST(Rotation, interpolatedRotationsTakeTheShorterWay) {
    const Rotation start = Rotation::fromEuler({0, 10, 0}), end = Rotation::fromEuler({0, 350, 0});
    for (const auto& interpolated : {blend(start, end, 0.25f), slerp(start, end, 0.25f)})
        EXPECT_NEAR(interpolated.euler().y, 5, 0.1f);
    EXPECT_LT(degreesBetween(slerp(start, end, 3), end), 0.01f)
        << "slerp() must not go beyond the end rotation";
}

TEST(Matrix, aTransformMatrixScalesThenRotatesThenMoves) {
    const Matrix matrix = composeMatrix({10, 0, 0}, Rotation::fromEuler({0, 90, 0}), {1, 1, 2});
    expectNear(transformPoint(matrix, {0, 0, 1}), {12, 0, 0});
    expectNear(transformVector(matrix, {0, 0, 1}), {2, 0, 0});
    expectNear(transformPoint(inverse(matrix), {12, 0, 0}), {0, 0, 1});
    EXPECT_EQ(transformPoint(Matrix(), {1, 2, 3}), Vector3(1, 2, 3))
        << "a new matrix must not move any point";
    EXPECT_EQ(inverse(composeMatrix({1, 2, 3}, {}, {1, 0, 1})), Matrix(0))
        << "a matrix that scales to 0 has no inverse, so the result must be 0";
}

}  // namespace
}  // namespace engine
