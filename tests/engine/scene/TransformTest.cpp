#include "tests/engine/scene/SceneTest.h"

#include <random>

namespace engine {
namespace {

using TransformTest = SceneTest;

void expectNear(const Vector3& actual, const Vector3& expected, float tolerance = 1e-3f) {
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(actual[i], expected[i], tolerance)
            << "(" << actual.x << ", " << actual.y << ", " << actual.z << ")";
}

TEST_F(TransformTest, worldTransformIsComputedFromAllParents) {
    SceneObject& parent = SceneObject::make("parent");
    Transform& child = SceneObject::make("child", parent).transform();
    Transform& grandchild = SceneObject::make("grandchild", child.object()).transform();
    parent.transform().localPosition({10, 0, 0});
    parent.transform().localEuler({0, 90, 0});
    parent.transform().localScale({2, 2, 2});
    child.localPosition({0, 0, 1});
    grandchild.localPosition({0, 1, 0});
    expectNear(grandchild.position(), {12, 2, 0});
    expectNear(grandchild.forward(), {1, 0, 0});
    expectNear(grandchild.scale(), {2, 2, 2});
    const auto version = grandchild.version();
    EXPECT_EQ(grandchild.version(), version);

    // A change of any parent takes effect at once.
    parent.transform().localPosition({0, 0, 0});
    expectNear(grandchild.position(), {2, 2, 0});
    EXPECT_NE(grandchild.version(), version);
    grandchild.position({4, 4, 4});
    expectNear(grandchild.position(), {4, 4, 4});
    expectNear(grandchild.pointToLocal({4, 4, 4}), {0, 0, 0});
    expectNear(grandchild.vectorToWorld({0, 0, 1}), {2, 0, 0});
    expectNear(grandchild.directionToLocal({1, 0, 0}), {0, 0, 1});
}

TEST_F(TransformTest, objectKeepsItsWorldTransformUnderANewParent) {
    std::mt19937 random(7);
    std::uniform_real_distribution<float> randomNumber(-3, 3);
    const auto randomVector = [&] {
        return Vector3(randomNumber(random), randomNumber(random), randomNumber(random));
    };
    for (int i = 0; i < 200; ++i) {
        SceneObject& oldParent = SceneObject::make("old");
        SceneObject& newParent = SceneObject::make("new");
        SceneObject& object = SceneObject::make("object", oldParent);
        for (SceneObject* each : {&oldParent, &newParent, &object}) {
            each->transform().localPosition(randomVector());
            each->transform().localEuler(randomVector() * 60.0f);
            // All axes have the same scale. Otherwise the object could become skewed under its new parent,
            // and a Transform can't store that. Negative scales mirror the object.
            const float scale = randomNumber(random) + 4;
            each->transform().localScale({i % 2 ? -scale : scale, scale, i % 3 ? scale : -scale});
        }
        const Vector3 point = object.transform().pointToWorld({1, 2, 3});
        const Vector3 forward = object.transform().forward();
        object.parent(newParent);
        expectNear(object.transform().pointToWorld({1, 2, 3}), point, 0.05f);
        expectNear(object.transform().forward(), forward);
        object.parent(nullptr);
        expectNear(object.transform().pointToWorld({1, 2, 3}), point, 0.05f);

        const Vector3 oldLocalPosition = object.transform().localPosition();
        object.parent(oldParent, Keep::localTransform);
        EXPECT_EQ(object.transform().localPosition(), oldLocalPosition);
    }
}

TEST_F(TransformTest, objectWithAZeroScaleStillConvertsPositions) {
    SceneObject& flatObject = SceneObject::make("flat");
    flatObject.transform().localPosition({5, 5, 5});
    flatObject.transform().localScale({2, 0, 1});
    expectNear(flatObject.transform().pointToLocal({7, 9, 6}), {1, 0, 1});
    SceneObject& child = SceneObject::make("child", flatObject);
    child.transform().position({7, 9, 6});
    expectNear(child.transform().localPosition(), {1, 0, 1});
    child.parent(nullptr);
    expectNear(child.transform().position(), {7, 5, 6});
    flatObject.parent(child);
    flatObject.parent(nullptr);
    expectNear(flatObject.transform().position(), {5, 5, 5});
}

TEST_F(TransformTest, objectCanTurnTowardsAPointAndMoveAroundIt) {
    Transform& transform = SceneObject::make("object").transform();
    transform.localPosition({0, 0, 5});
    transform.lookAt({0, 0, 5});
    expectNear(transform.forward(), axis::forward);
    transform.lookAt({0, 0, 0});
    expectNear(transform.forward(), {0, 0, -1});
    expectNear(transform.up(), axis::up);
    transform.turnAround({0, 0, 0}, axis::up, 90);
    expectNear(transform.position(), {5, 0, 0});
    expectNear(transform.forward(), {-1, 0, 0});
    transform.localRotation({0, 0, 0, 0});
    EXPECT_EQ(transform.localRotation(), (Rotation{0, 0, 0, 0}));
    expectNear(transform.forward(), axis::forward);
}

}  // namespace
}  // namespace engine
