#include "engine/core/Json.h"
#include "engine/core/Random.h"
#include "engine/physics/BoxCollider.h"
#include "engine/physics/InertComponents.h"
#include "engine/physics/MeshCollider.h"
#include "engine/physics/Physics.h"
#include "engine/scene/Scenes.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>

namespace engine {
namespace {

constexpr Ray downwardRay{{0, 10, 0}, {0, -1, 0}};

BoxCollider& addBoxCollider(const std::string& name, const Vector3& position,
                            const Vector3& size = {1, 1, 1}) {
    SceneObject& object = SceneObject::make(name);
    object.transform().localPosition(position);
    BoxCollider& box = object.add<BoxCollider>();
    box.size(size);
    return box;
}

/// A horizontal square of 10 x 10 whose front faces up.
std::shared_ptr<const CollisionMesh> makeSquareMesh() {
    return std::make_shared<CollisionMesh>(CollisionMesh::IndexedTriangles{
        {{-5, 0, -5}, {-5, 0, 5}, {5, 0, 5}, {5, 0, -5}}, {0, 1, 2, 0, 2, 3}});
}

/// The name of the object that the ray hits, or "none".
std::string hitObjectName(const Ray& ray, float maxDistance = 100, std::uint32_t layers = allLayers) {
    const auto hit = castRay(ray, maxDistance, layers);
    return hit ? hit->object->name() : "none";
}

TEST(Ray, aRayHitsTheNearestBoxOnTheRequestedLayers) {
    addBoxCollider("low", {0, 0, 0});
    addBoxCollider("high", {0, 5, 0}).object().layer(layer::actor);
    addBoxCollider("aside", {3, 8, 0});

    const auto hit = castRay({{0, 10, 0}, {0, -7, 0}});  // the length of the direction has no effect
    ASSERT_TRUE(hit);
    EXPECT_EQ(hit->object->name(), "high");
    EXPECT_FLOAT_EQ(hit->distance, 4.5f);
    EXPECT_FLOAT_EQ(hit->point.y, 5.5f);

    EXPECT_EQ(hitObjectName(downwardRay, 4.4f), "none");
    EXPECT_EQ(hitObjectName(downwardRay, 100, ~layer::mask(layer::actor)), "low");
    EXPECT_EQ(hitObjectName({{0, 10, 0}, {0, 1, 0}}), "none") << "a ray must not hit a box behind its start";
    EXPECT_EQ(hitObjectName({{0, 10, 0}, {0, 0, 0}}), "none") << "a ray without a direction must hit nothing";
}

TEST(Ray, colliderChangesAffectTheNextRay) {
    BoxCollider& box = addBoxCollider("box", {0, 0, 0});
    SceneObject& object = box.object();
    EXPECT_EQ(hitObjectName(downwardRay), "box");
    object.transform().localPosition({50, 0, 0});
    EXPECT_EQ(hitObjectName(downwardRay), "none");
    box.centre({-50, 0, 0});
    EXPECT_EQ(hitObjectName(downwardRay), "box");
    box.size({0, 0, 1});
    EXPECT_EQ(hitObjectName(downwardRay), "none") << "a box that is only a line must not be hit";
    box.size({2, 2, 0});
    EXPECT_EQ(hitObjectName({{0, 0, -5}, {0, 0, 1}}), "box") << "a flat box must be hit";

    SceneObject& parent = SceneObject::make("parent");
    object.parent(parent);
    parent.transform().localPosition({0, 0, 7});
    EXPECT_EQ(hitObjectName({{0, 0, 6}, {0, 0, 1}}), "box") << "a box must move with its parent";
    box.enabled(false);
    EXPECT_EQ(hitObjectName({{0, 0, 6}, {0, 0, 1}}), "none");
    box.enabled(true);
    parent.shown(false);
    EXPECT_EQ(hitObjectName({{0, 0, 6}, {0, 0, 1}}), "none");
    parent.shown(true);
    EXPECT_EQ(hitObjectName({{0, 0, 6}, {0, 0, 1}}), "box");
    parent.destroy();
    EXPECT_EQ(hitObjectName({{0, 0, 6}, {0, 0, 1}}), "none")
        << "a destroyed box must not be hit, even in the same frame";
}

TEST(Ray, aRayIgnoresAColliderThatContainsItsStart) {
    addBoxCollider("around", {0, 10, 0}, {2, 2, 2});
    addBoxCollider("below", {0, 0, 0});
    EXPECT_EQ(hitObjectName(downwardRay), "below");
}

TEST(Ray, raysHitRotatedScaledAndFlattenedBoxes) {
    BoxCollider& box = addBoxCollider("box", {0, 0, 0}, {2, 2, 2});
    Transform& transform = box.transform();
    transform.localEuler({0, 0, 45});
    EXPECT_NEAR(castRay(downwardRay)->distance, 10 - std::sqrt(2.0f), 1e-4f);

    transform.localEuler({});
    transform.localScale({-1, 3, 1});
    EXPECT_NEAR(castRay(downwardRay)->distance, 7, 1e-4f);
    transform.localScale({1, 0, 1});
    EXPECT_NEAR(castRay(downwardRay)->distance, 10, 1e-4f);
    EXPECT_EQ(hitObjectName({{5, 10, 0}, {0, -1, 0}}), "none");
    transform.localScale({});
    EXPECT_EQ(hitObjectName(downwardRay), "none");
}

TEST(Ray, raysHitMeshesOnlyFromTheirFront) {
    MeshCollider& ground = SceneObject::make("ground").add<MeshCollider>();
    EXPECT_EQ(hitObjectName(downwardRay), "none") << "a collider without a mesh must not be hit";
    ground.mesh(makeSquareMesh());
    Transform& transform = ground.transform();
    for (const Vector3& scale : {Vector3(1, 1, 1), Vector3(1, 0, 1), Vector3(-2, 1, 1)}) {
        transform.localScale(scale);
        EXPECT_EQ(hitObjectName(downwardRay), "ground")
            << "a ray must also hit the line between two triangles";
        EXPECT_EQ(hitObjectName({{1, 10, 2}, {0.1f, -1, 0}}), "ground");
        EXPECT_EQ(hitObjectName({{0, -10, 0}, {0, 1, 0}}), "none")
            << "a ray from below must not hit the ground";
        EXPECT_EQ(hitObjectName({{0, 10, 6}, {0, -1, 0}}), "none")
            << "a ray beside the ground must not hit it";
    }
}

TEST(Ray, raysHitCollidersOfALoadedScene) {
    struct EmptyReferenceResolver : ReferenceResolver {
        Tracked* find(std::string_view, Filter) const override { return nullptr; }
    };
    registerPhysicsClasses();
    Scenes::getInstance().load("room", Json::read(R"({"objects": [
        {"name": "ground", "layer": 8, "components": [{"class": "MeshCollider", "mesh":
            {"points": [[-5, 0, -5], [0, 0, 5], [5, 0, -5]], "triangles": [0, 1, 2]}}]},
        {"name": "door", "position": [0, 4, 0], "components": [
            {"class": "SphereCollider", "radius": 3},
            {"class": "BoxCollider", "centre": [0, 1, 0], "size": [1, 2, 0.1], "trigger": true}]}
    ]})"),
                               EmptyReferenceResolver());
    EXPECT_EQ(hitObjectName(downwardRay, 100, layer::mask(layer::ground)), "ground");
    EXPECT_FLOAT_EQ(castRay(downwardRay)->point.y, 6);
    EXPECT_TRUE(castRay(downwardRay)->collider->isTrigger);

    SceneObject& copy = castRay(downwardRay)->object->copy();
    copy.transform().localPosition({20, 0, 0});
    EXPECT_FLOAT_EQ(castRay({{20, 10, 0}, {0, -1, 0}})->point.y, 2);
}

TEST(CollisionMesh, collisionMeshFindsTheSameHitAsTestingEveryTriangle) {
    random::seed(7);
    const auto randomPoint = [] {
        return Vector3(random::real(-5, 5), random::real(-5, 5), random::real(-5, 5));
    };
    CollisionMesh::IndexedTriangles allTriangles;
    std::vector<CollisionMesh> singleTriangleMeshes;
    for (int i = 0; i < 500; ++i) {
        const Vector3 corner = randomPoint();
        const CollisionMesh::IndexedTriangles triangle{
            {corner, corner + randomPoint() * 0.4f, corner + randomPoint() * 0.4f}, {0, 1, 2}};
        singleTriangleMeshes.emplace_back(triangle);
        for (int k = 0; k < 3; ++k) {
            allTriangles.triangles.push_back(static_cast<int>(allTriangles.points.size()));
            allTriangles.points.push_back(triangle.points[k]);
        }
    }
    const CollisionMesh mesh(allTriangles);
    int hits = 0;
    for (int i = 0; i < 1000; ++i) {
        const Ray ray{randomPoint() * 2.0f, randomPoint()};
        float expected = 1e9f;
        for (const CollisionMesh& triangle : singleTriangleMeshes)
            if (const auto distance = triangle.hitDistance(ray, {1, 1, 1}, expected)) expected = *distance;
        ASSERT_FLOAT_EQ(mesh.hitDistance(ray, {1, 1, 1}, 1e9f).value_or(1e9f), expected);
        hits += expected < 1e9f;
    }
    EXPECT_GT(hits, 100);
}

TEST(CollisionMesh, invalidTriangleIndicesOfAMeshAreIgnored) {
    const CollisionMesh mesh(
        {{{0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {INFINITY, 0, 0}}, {0, 1, 4, -1, 0, 1, 0, 1, 3, 0, 1, 2, 0, 1}});
    EXPECT_TRUE(mesh.hitDistance({{0.2f, 1, 0.2f}, {0, -1, 0}}, {1, 1, 1}, 10));
    EXPECT_FALSE(CollisionMesh({}).hitDistance(downwardRay, {1, 1, 1}, 10));
}

}  // namespace
}  // namespace engine
