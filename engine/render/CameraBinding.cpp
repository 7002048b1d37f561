#include "engine/render/CameraMembers.h"
#include "engine/render/Material.h"
#include "engine/script/EngineBindings.h"
#include "engine/script/List.h"

namespace engine {
namespace {

std::vector<Handle<Camera>> allCameras() {
    std::vector<Handle<Camera>> cameras;
    for (Camera& camera : Camera::all()) cameras.push_back(camera);
    return cameras;
}

script::Table rayAsTable(const Camera& camera, const Vector2& point) {
    const Ray ray = camera.rayThrough(point);
    const auto table = script::Table::make();
    table.set("origin", ray.origin);
    table.set("direction", ray.direction);
    return table;
}

}  // namespace

void bindCamera(const script::Module& module) {
    module.bindClass<Camera, Component>("Camera")
        .members(cameraMembers())
        .function<&Camera::main>("main")
        .function<&allCameras>("all")
        .method<&Camera::removeOverlay>("removeOverlay")
        .method<&Camera::removeOverlaysExcept>("removeOverlaysExcept")
        .getter<&Camera::pictureSize>("pixels")
        .method<&Camera::screenToWorld>("screenToWorld")
        .method<&Camera::worldToScreen>("worldToScreen")
        .method<&Camera::viewportToWorld>("viewToWorld")
        .method<&rayAsTable>("rayThrough");
}

void bindCameraClear(const script::Module& module) {
    module.bindEnumeration<Camera::Clear>("CameraClear")
        .value("sky", Camera::Clear::sky)
        .value("colour", Camera::Clear::colour)
        .value("depth", Camera::Clear::depth)
        .value("nothing", Camera::Clear::nothing);
}

void bindRenderTexture(const script::Module& module) {
    module.bindClass<RenderTexture, Texture>("RenderTexture")
        .function<[](int width, int height, std::optional<int> depthBits) -> RenderTexture& {
            return RenderTexture::make(width, height, depthBits.value_or(16));
        }>("make")
        .function<[](int width, int height, std::optional<int> depthBits) -> RenderTexture& {
            return RenderTexture::takeTemporary(width, height, depthBits.value_or(0));
        }>("take")
        .function<&RenderTexture::giveBack>("giveBack")
        .method<&RenderTexture::resize>("resize")
        .method<&RenderTexture::fill>("fill");
}

}  // namespace engine
