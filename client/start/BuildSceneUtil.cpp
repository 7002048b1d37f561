#include "client/start/BuildSceneUtil.h"

#include "client/core/ContainerUtil.h"
#include "client/core/GlobalVar.h"
#include "client/core/ServerConfig.h"
#include "engine/app/Platform.h"
#include "engine/device/Screen.h"
#include "engine/physics/InertComponents.h"
#include "engine/render/Camera.h"
#include "engine/scene/Layers.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/Panel.h"
#include "engine/ui/UiRoot.h"

namespace client {
namespace {

namespace layer = engine::layer;
using engine::Camera;
using engine::SceneObject;

SceneObject& makeUiObject(const char* name, engine::Handle<SceneObject> parent = {}) {
    SceneObject& object = SceneObject::make(name, parent);
    object.layer(layer::ui);
    return object;
}

void lockToLandscape() {
    engine::Screen& screen = engine::Screen::getInstance();
    screen.wantedOrientation = engine::ScreenOrientation::automatic;
    screen.allowedOrientations = {
        .portrait = false, .portraitUpsideDown = false, .landscapeLeft = true, .landscapeRight = true};
}

void setUpMainCamera(Camera& worldCamera) {
    worldCamera.clear = Camera::Clear::colour;
    worldCamera.background = {0, 0, 0, 0};
    worldCamera.layers = layer::mask(layer::standard, layer::pooledModels, layer::skillEffect, layer::ui3D,
                                     layer::ground, layer::actor, layer::uiModel);
    BuildSceneUtil::makeOrthographic(worldCamera);
}

SceneObject& makeUiRoot() {
    SceneObject& root = makeUiObject("UI Root");
    root.transform().localPosition({1000, 0, 0});  // far away from the objects of the game world
    auto& uiRoot = root.add<engine::UiRoot>();
    uiRoot.minimumHeight(engine::Screen::getInstance().height());
    uiRoot.maximumHeight(engine::Screen::getInstance().height());
    root.add<engine::Panel>();
    auto& body = root.add<engine::PhysicsBody>();
    body.isKinematic = true;
    body.usesGravity = false;
    return root;
}

Camera& makeUiCamera(SceneObject& root) {
    Camera& camera = makeUiObject("Camera", root).add<Camera>();
    camera.isOverlay = true;
    camera.clear = Camera::Clear::depth;
    camera.isOrthographic = true;
    camera.orthographicSize = 1;
    camera.layers = layer::mask(layer::ui);
    camera.nearPlane = -100;  // room for many windows, each 1.4 units in front of the previous one
    camera.farPlane = 10000;
    camera.depth = 2;
    camera.object().tag("UICamera");
    GlobalVar::uiCam2D(&camera.object().add<engine::EventCamera>());
    return camera;
}

}  // namespace

void BuildSceneUtil::makeOrthographic(Camera& camera) {
    camera.isOrthographic = true;
    camera.orthographicSize = 10;
    camera.nearPlane = -20;
    camera.farPlane = 1000;
}

void BuildSceneUtil::buildScene() {
    if (engine::platform() == engine::Platform::windowsEditor) ServerConfig::isLuaPack = true;
    lockToLandscape();

    SceneObject& mainCamera = *ContainerUtil::getConainer("Main Camera");
    Camera& worldCamera = *mainCamera.get<Camera>();
    setUpMainCamera(worldCamera);

    SceneObject& root = makeUiRoot();
    Camera& uiCamera = makeUiCamera(root);
    makeUiObject("uiContainer", root);
    SceneObject& thingContainer = SceneObject::make("Thing");
    auto& textPanel =
        thingContainer.add<engine::Panel>();  // draws the texts that rise above actors in fights
    textPanel.setDepthAndQueue(3500);
    textPanel.isDrawnOverModels = true;
    makeUiObject("mapClick", root);
    GlobalVar::headContainer = SceneObject::make("headContainer", root);

    SceneObject& cameraRoot = SceneObject::make("camRoot");
    SceneObject::make("camRoot2", cameraRoot);
    mainCamera.parent(cameraRoot);
    mainCamera.transform().localPosition({0, 0, 0});
    SceneObject::make("ghostRoot", thingContainer);
    SceneObject::make("pool");
    worldCamera.stack.push_back(&uiCamera);
    // This makes ContainerUtil remember the three objects until a logout or a lost connection. It then finds
    // them even if they are hidden or another object has the same name.
    for (const char* name : {"UI Root", "Camera", "uiContainer"}) ContainerUtil::getConainer(name);
}

}  // namespace client
