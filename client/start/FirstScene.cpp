#include "client/start/FirstScene.h"

#include "client/start/CodeUpdate.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Camera.h"
#include "engine/render/RenderTexture.h"
#include "engine/render/volume/Volume.h"
#include "engine/scene/Layers.h"

namespace client {
namespace {

/// The game's windows copy this camera to show 3D models. They search for it by name, which doesn't find
/// hidden objects. So the camera is active, but draws into a texture that is never shown.
void addModelCamera() {
    using namespace engine;
    Camera& camera = SceneObject::make("UIModule Camera", SceneObject::make("UIModule Root")).add<Camera>();
    camera.layers = layer::mask(layer::uiModel);
    camera.clear = Camera::Clear::colour;
    camera.background = {0, 0, 0, 0};
    camera.target = RenderTexture::make(1, 1);
}

}  // namespace

void fillFirstScene() {
    using engine::SceneObject;
    SceneObject& mainCamera = SceneObject::make("Main Camera");
    mainCamera.tag("MainCamera");
    mainCamera.add<engine::Camera>();
    mainCamera.add<engine::AudioListener>();
    SceneObject::make("Global Volume").add<engine::Volume>();
    addModelCamera();
    SceneObject::make("CodeUpdate").add<CodeUpdate>();
}

}  // namespace client
