#include "client/ui/controls/MaskObj.h"

#include "client/core/FrameTimerManager.h"
#include "client/resource/UrlManager.h"
#include "engine/physics/Collider.h"
#include "engine/render/Material.h"
#include "engine/render/PrimitiveShapes.h"

namespace client {
namespace {

constexpr float planeSideLength = 10;

}  // namespace

void MaskObj::buildShowItem() {
    if (!content) return;
    panel = engine::makePrimitiveObject(
        shape == 0 ? engine::PrimitiveShape::plane : engine::PrimitiveShape::quad, "MaskObj", content);
    panel->layer(content->layer());
    engine::destroy(panel->get<engine::Collider>());
    panel->transform().localPosition({0, 0, -10});
    if (shape == 0) panel->transform().localRotation(engine::Rotation::fromEuler({-90, 0, 0}));
    panel->shown(false);
    LoadManager::getInstance().LoadShader(UrlManager::fixFileSuffix("/shader/shaderpackage"),
                                          {this, &MaskObj::onShaderLoaded});
}

void MaskObj::onShaderLoaded(LoadRequest& request, const engine::Value& /*param*/) {
    if (!panel) return;
    shaders = {request, "Map"};
    panel->get<engine::MeshRenderer>()->material(shaders ? shaders->getMaterial("mask") : nullptr);
    panel->shown(true);
}

void MaskObj::SetDimensions(std::int32_t w, std::int32_t h) const {
    if (!panel) return;
    const auto width = static_cast<float>(w), height = static_cast<float>(h);
    panel->transform().localScale(shape == 0
                                      ? engine::Vector3(width / planeSideLength, 0, height / planeSideLength)
                                      : engine::Vector3(width, height, 1));
}

void MaskObj::SetRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset) {
    if (!panel || !queueFollower.follow(control, offset)) return;
    ResetQueue(0);
    FrameTimerManager::getInstance().add("UIEffect_SetRenderQueue", 0.01f, {this, &MaskObj::ResetQueue},
                                         {.runsWhilePaused = true});
}

void MaskObj::ResetQueue(float /*elapsed*/) {
    if (!panel) return FrameTimerManager::getInstance().removeCallback({this, &MaskObj::ResetQueue});
    const std::int32_t queue = FinalRenderQueue();
    if (!queueFollower.isFollowing() || queue == 0) return;
    if (const auto material = panel->get<engine::MeshRenderer>()->material()) material->queue(queue);
}

void MaskObj::dispose() {
    const auto self = shared_from_this();
    DisplayObject::dispose();
    FrameTimerManager::getInstance().removeCallback({this, &MaskObj::ResetQueue});
    shaders.giveBack();
}

}  // namespace client
