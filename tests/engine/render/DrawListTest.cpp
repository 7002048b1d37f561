#include "engine/device/Screen.h"
#include "engine/render/Camera.h"
#include "engine/render/DrawCall.h"
#include "engine/render/DrawList.h"
#include "engine/render/DrawMesh.h"
#include "engine/render/Material.h"
#include "engine/render/MeshRenderer.h"
#include "engine/render/PrimitiveShapes.h"
#include "engine/render/RenderTexture.h"
#include "engine/scene/Frame.h"
#include "engine/scene/Layers.h"
#include "engine/scene/Scenes.h"

#include <gmock/gmock.h>

#include <limits>
#include <memory>
#include <utility>

namespace engine {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

class DrawListTest : public testing::Test {
protected:
    DrawListTest() {
        camera.isOrthographic = true;
        camera.nearPlane = -100;
    }
    ~DrawListTest() override {
        drawCalls.clear();
        Scenes::getInstance().dispose();
        Asset::disposeAll();
    }

    /// Adds a square in the middle of the picture.
    MeshRenderer& addModel(const std::string& name, int queue, float distance = 0) {
        SceneObject& object = makePrimitiveObject(PrimitiveShape::quad, name);
        object.transform().position({0, 0, distance});
        MeshRenderer& model = *object.get<MeshRenderer>();
        model.material()->queue(queue);
        return model;
    }
    DrawCall& addDrawCall(const std::string& name, int queue, int panelDepth = 0) {
        DrawCall& call = *drawCalls.emplace_back(std::make_unique<DrawCall>(SceneObject::make(name)));
        call.material = transparentMaterial;
        call.queue = queue;
        call.panelDepth = panelDepth;
        call.mesh.editShape().addRectangle({-1, -1, 2, 2}, {0, 0, 1, 1});
        return call;
    }
    std::vector<std::string> drawnNames() const {
        std::vector<std::string> names;
        const DrawList list(camera);
        for (const DrawList::Item* item : list.items())
            names.push_back(
                (item->drawCall ? *item->drawCall->panelObject() : item->renderer->object()).name());
        return names;
    }

    Camera& camera = SceneObject::make("eye").add<Camera>();
    Material& transparentMaterial = Material::make("Unlit/Transparent Colored");
    std::vector<std::unique_ptr<DrawCall>> drawCalls;
};

TEST_F(DrawListTest, modelsAndWidgetsAreDrawnInTheOrderOfTheirQueues) {
    addDrawCall("widget 3001", 3001);
    addDrawCall("widget 3000", 3000);
    addModel("effect 3001", 3001);
    addModel("model 500", 500);
    addModel("effect 8600", 8600);
    EXPECT_THAT(drawnNames(),
                ElementsAre("model 500", "widget 3000", "effect 3001", "widget 3001", "effect 8600"));

    drawCalls[0]->sortingOrder = -1;
    EXPECT_EQ(drawnNames().front(), "widget 3001");
}

TEST_F(DrawListTest, fartherModelsAndLowerPanelsOfTheSameQueueAreDrawnFirst) {
    addDrawCall("upper panel", 3000, 7);
    addDrawCall("lower panel", 3000, 2);
    addDrawCall("panel behind", 3000, 9).panelObject()->transform().position({0, 0, 1});
    for (const auto& [name, distance] : {std::pair("near", 2.0f), std::pair("far", 50.0f)}) {
        MeshRenderer& model = addModel(name, 3000, distance);
        model.material(transparentMaterial.copy());
        model.material()->queue(3000);
    }
    EXPECT_THAT(drawnNames(), ElementsAre("far", "near", "panel behind", "lower panel", "upper panel"));
}

TEST_F(DrawListTest, opaqueModelsAreGroupedByMaterialAndDrawnNearestFirst) {
    Material& stone = Material::make("Model/Unlit");
    Material& wood = stone.copy();
    const std::tuple<const char*, Material*, float> models[]{
        {"far stone", &stone, 50}, {"wood", &wood, 1}, {"near stone", &stone, 2}};
    for (const auto& [name, material, distance] : models)
        addModel(name, 2000, distance).sharedMaterials({*material});
    EXPECT_THAT(drawnNames(), ElementsAre("wood", "near stone", "far stone"));
}

TEST_F(DrawListTest, objectsThatTheCameraCannotSeeAreNotDrawn) {
    camera.layers = layer::mask(layer::standard);
    addModel("far to the side", 1).transform().position({30, 0, 0});
    addModel("behind", 1, -101);
    addModel("too far", 1, 1001);
    addModel("hidden", 1).object().shown(false);
    addModel("switched off", 1).enabled(false);
    addModel("on another layer", 1).object().layer(layer::ui);
    addModel("without material", 1).material(nullptr);
    addModel("without mesh", 1).object().get<MeshHolder>()->sharedMesh(nullptr);
    addDrawCall("hidden panel", 1).panelObject()->shown(false);
    addDrawCall("faded out", 1).alpha = 0;
    addDrawCall("without triangles", 1).mesh.editShape().clear();
    Mesh::Shape shape;
    shape.addRectangle({-1, -1, 2, 2}, {0, 0, 1, 1});
    auto& figure = SceneObject::make("destroyed in this frame").add<SkinnedMeshRenderer>();
    figure.mesh = Mesh::make(shape);
    figure.material(transparentMaterial);
    figure.object().destroy();
    EXPECT_THAT(drawnNames(), IsEmpty());

    addModel("partly visible", 1).transform().position({9.3f, 0, 0});
    EXPECT_THAT(drawnNames(), ElementsAre("partly visible"));
    camera.layers = layer::mask(layer::ui);
    EXPECT_THAT(drawnNames(), ElementsAre("on another layer"));
}

TEST_F(DrawListTest, widgetsWithADestroyedTextureAreNotDrawn) {
    Texture& texture = Texture::make(4, 4);
    addDrawCall("own picture", 1).texture = texture;
    Material& material = transparentMaterial.copy();
    material.mainTexture(texture);
    addDrawCall("picture of its material", 2).material = material;
    addDrawCall("plain colour", 3);
    EXPECT_EQ(drawnNames().size(), 3);

    texture.destroy();
    EXPECT_THAT(drawnNames(), ElementsAre("plain colour"));
    drawCalls[1]->panelObject()->destroy();
    drawCalls[2]->panelObject()->destroy();
    transparentMaterial.destroy();
    EXPECT_THAT(drawnNames(), IsEmpty());
}

TEST_F(DrawListTest, eachPartOfAMeshIsDrawnWithItsOwnMaterial) {
    MeshRenderer& model = addModel("model", 1);
    Mesh& mesh = model.object().get<MeshHolder>()->mesh();
    mesh.editShape().addRectangle({0, 0, 1, 1}, {0, 0, 1, 1});
    mesh.editShape().partStarts = {6};
    Material& secondMaterial = Material::make("Model/Transparent");
    model.sharedMaterials({secondMaterial, nullptr});
    EXPECT_THAT(drawnNames(), ElementsAre("model"));
    model.sharedMaterials({secondMaterial, transparentMaterial, transparentMaterial});
    EXPECT_THAT(drawnNames(), ElementsAre("model", "model"));
}

TEST_F(DrawListTest, boundsOfASkinnedModelFollowItsBones) {
    Mesh::Shape shape;
    shape.addRectangle({-0.1f, 0, 0.2f, 1}, {0, 0, 1, 1});
    shape.weights = {{{0}}, {{1}}, {{1}}, {{0}}};
    shape.inverseBindPoses = {Matrix(1), inverse(composeMatrix({0, 1, 0}, {}, {1, 1, 1}))};
    SceneObject& figure = SceneObject::make("figure");
    SceneObject& hand = SceneObject::make("hand", figure);
    auto& model = figure.add<SkinnedMeshRenderer>();
    model.mesh = Mesh::make(shape);
    model.material(transparentMaterial);
    model.bones = {figure.transform(), hand.transform()};
    hand.transform().position({3, 1, 0});
    const Bounds expectedBounds{{-0.1f, 0, 0}, {3.1f, 1, 0}};
    EXPECT_EQ(model.bounds(), expectedBounds);

    // A baked mesh keeps its pose when the model moves.
    Mesh& bakedMesh = model.bake();
    figure.transform().position({1, 0, 0});
    EXPECT_EQ(bakedMesh.bounds(), expectedBounds);
    const auto boundsAndBoneCount = [](Mesh& mesh) {
        return std::pair(mesh.bounds(), mesh.shape().inverseBindPoses.size());
    };
    EXPECT_EQ(boundsAndBoneCount(model.bake()), boundsAndBoneCount(bakedMesh));
    bakedMesh.destroy();

    // The figure stands outside of the picture, but its hand reaches into it.
    figure.transform().position({-10, 0, 0});
    hand.transform().position({0, 0, 0});
    EXPECT_THAT(drawnNames(), ElementsAre("figure"));
    hand.destroyNow();
    EXPECT_THAT(drawnNames(), IsEmpty());
}

TEST_F(DrawListTest, drawMeshShowsAMeshForOneFrameOnly) {
    camera.layers = layer::mask(layer::standard);
    Mesh::Shape shape;
    shape.addRectangle({-1, -1, 2, 2}, {0, 0, 1, 1});
    const Handle<Mesh> mesh = Mesh::make(shape);
    drawMesh(mesh, Matrix(1), transparentMaterial, layer::standard);
    drawMesh(mesh, Matrix(1), transparentMaterial, layer::ui);
    drawMesh(mesh, composeMatrix({50, 0, 0}, {}, {1, 1, 1}), transparentMaterial, layer::standard);
    EXPECT_EQ(DrawList(camera).items().size(), 1u);
    Frame::getInstance().run();
    EXPECT_THAT(drawnNames(), IsEmpty());
}

class CameraTest : public testing::Test {
protected:
    CameraTest() { Screen::getInstance().resize(400, 200); }
    ~CameraTest() override { Scenes::getInstance().dispose(); }

    static void expectNear(const Vector3& value, const Vector3& expected, const char* caseName) {
        for (int i = 0; i < 3; ++i)
            EXPECT_NEAR(value[i], expected[i], 1e-3) << caseName << ", coordinate " << i;
    }
    Camera& camera = SceneObject::make("eye").add<Camera>();
};

TEST_F(CameraTest, cameraConvertsBetweenScreenAndWorldPositions) {
    camera.fieldOfView = 90;
    camera.transform().position({10, 0, 0});
    // The camera looks to the right, so the world's z axis points to the left of the picture.
    camera.transform().lookAt({20, 0, 0});

    const struct {
        const char* caseName;
        Vector3 world;
        Vector3 screen;
    } cases[] = {
        {"straight ahead", {15, 0, 0}, {200, 100, 5}},
        {"upper left corner", {15, 5, 10}, {0, 200, 5}},
        {"lower right corner", {12, -2, -4}, {400, 0, 2}},
        {"behind the camera", {5, 5, 0}, {200, 0, -5}},
    };
    for (const auto& [caseName, world, screen] : cases) {
        expectNear(camera.worldToScreen(world), screen, caseName);
        expectNear(camera.screenToWorld(screen), world, caseName);
    }
    expectNear(camera.viewportToWorld({0, 1}, 5), {15, 5, 10}, "position from viewportToWorld()");
    const Ray ray = camera.rayThrough({0, 200});
    expectNear(ray.at(1), ray.origin + normalized({5, 5, 10}), "ray");

    const Vector4 corner = camera.projectionMatrix() * camera.viewMatrix() * Vector4(15, 5, 10, 1);
    expectNear(Vector3(corner) / corner.w, {-1, 1, 0.8806f}, "normalized device coordinates");
}

TEST_F(CameraTest, orthographicCameraConvertsPositionsForScreensAndTextures) {
    camera.isOrthographic = true;
    camera.orthographicSize = 1;
    camera.nearPlane = -20;
    camera.transform().position({1000, 0, 0});
    expectNear(camera.worldToScreen({1002, 1, 7}), {400, 200, 7}, "screen");
    expectNear(camera.rayThrough({400, 0}).origin, {1002, -1, -20}, "ray");
    camera.target = RenderTexture::make(100, 100);
    expectNear(camera.worldToScreen({1001, 1, 7}), {100, 100, 7}, "texture");
}

TEST_F(CameraTest, cameraWithAnInvalidOrInfiniteFarPlaneStillSeesObjects) {
    const struct {
        float near, far;
        bool isOrthographic;
    } cases[] = {{0.3f, std::numeric_limits<float>::infinity(), false},
                 {0.3f, std::numeric_limits<float>::infinity(), true},
                 {0.3f, 0.3f, false},
                 {5, 1, true},
                 {0, 0, false}};
    for (const auto& [near, far, isOrthographic] : cases) {
        camera.nearPlane = near;
        camera.farPlane = far;
        camera.isOrthographic = isOrthographic;
        const Vector4 clipPosition = camera.projectionMatrix() * camera.viewMatrix() * Vector4(0, 0, 40, 1);
        EXPECT_GT(clipPosition.z / clipPosition.w, -1) << near << " to " << far;
        EXPECT_LT(clipPosition.z / clipPosition.w, 1) << near << " to " << far;
    }
}

TEST_F(CameraTest, mainCameraIsTheFirstEnabledOneWithTheMainCameraTag) {
    EXPECT_FALSE(Camera::main());
    Camera& otherCamera = SceneObject::make("other").add<Camera>();
    otherCamera.object().tag("MainCamera");
    EXPECT_EQ(Camera::main(), &otherCamera);
    camera.object().tag("MainCamera");
    EXPECT_EQ(Camera::main(), &camera) << "of two main cameras, the older one must be used";
    camera.enabled(false);
    EXPECT_EQ(Camera::main(), &otherCamera);
    otherCamera.object().tag("Untagged");
    EXPECT_FALSE(Camera::main());
    EXPECT_EQ(Camera::all().size(), 1);
}

}  // namespace
}  // namespace engine
