#include "client/ui/models/UIDrawGraph.h"

#include "client/core/ContainerUtil.h"
#include "client/core/FrameTimerManager.h"
#include "client/resource/holders/ShaderMananger.h"
#include "engine/core/Log.h"
#include "engine/render/Material.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Panel.h"

#include <limits>
#include <utility>

namespace client {

void UIDrawGraph::buildShowItem() {
    if (!content) return;
    _filter = content->getOrAdd<engine::MeshHolder>();
    _render = content->getOrAdd<engine::MeshRenderer>();
    setMaterial(materialName);
}

void UIDrawGraph::setMaterial(const std::string& name) {
    materialName = name;
    if (!_render) return;
    _render->material(ShaderMananger::getInstance().getMaterial(name));
    CalcClipArea();
}

void UIDrawGraph::addTriangles(std::int32_t index1, std::int32_t index2, std::int32_t index3) {
    tArr.insert(tArr.end(), {index1, index2, index3});
}

void UIDrawGraph::refreshDraw() {
    setDrawData(std::exchange(v3Arr, {}), std::exchange(tArr, {}));
}

void UIDrawGraph::setDrawData(const std::vector<engine::Vector3>& vertices,
                              const std::vector<std::int32_t>& triangles) {
    this->vertices = vertices;
    this->triangles = triangles;
    v3Arr.clear();
    tArr.clear();
    if (triangles.size() % 3 != 0) engine::log::error("triangles 长度必须为3的倍数");
    if (!_filter) return;
    engine::Mesh::Shape& shape = _filter->mesh().editShape();
    shape.clear();
    for (const engine::Vector3& vertex : vertices) shape.vertices.push_back({vertex, {}, {}});
    for (const std::int32_t index : triangles) shape.triangles.push_back(static_cast<std::uint32_t>(index));
    engine::antialiasEdges(shape, 1);
}

void UIDrawGraph::setRenderQueue(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset) {
    if (!queueFollower.follow(control, offset)) return;
    resetQueue(0);
    FrameTimerManager::getInstance().add("UIDrawGraph_SetRenderQueue", 0.01f,
                                         {this, &UIDrawGraph::resetQueue}, {.runsWhilePaused = true});
}

void UIDrawGraph::resetQueue(float /*deltaTime*/) {
    if (!content) return FrameTimerManager::getInstance().removeCallback({this, &UIDrawGraph::resetQueue});
    const std::int32_t queue = FinalRenderQueue();
    if (!queueFollower.isFollowing() || queue == 0 || !_render) return;
    CalcClipArea();
    if (const auto material = _render->material()) material->queue(queue);
}

void UIDrawGraph::CalcClipArea() {
    const auto panel = content->getFromSelfOrParents<engine::Panel>();
    const auto root = ContainerUtil::getConainer("UI Root");
    const auto material = _render->material();
    if (!root || !material) return;
    constexpr float unlimited = std::numeric_limits<float>::max();
    engine::Vector4 visibleRect(-unlimited, -unlimited, unlimited, unlimited);
    if (panel && panel->clipping == engine::Panel::Clipping::soft) {
        const engine::Vector4 region = panel->finalClipRegion();
        const engine::Vector3 halfSize(region.z / 2, region.w / 2, 0), centre(region.x, region.y, 0);
        const engine::Vector3 origin = root->transform().position();
        const engine::Vector3 minCorner = panel->transform().pointToWorld(centre - halfSize) - origin;
        const engine::Vector3 maxCorner = panel->transform().pointToWorld(centre + halfSize) - origin;
        visibleRect = {minCorner.x, minCorner.y, maxCorner.x, maxCorner.y};
    }
    material->set("_showRect", visibleRect);
}

void UIDrawGraph::dispose() {
    const auto self = shared_from_this();
    DisplayObject::dispose();
    FrameTimerManager::getInstance().removeCallback({this, &UIDrawGraph::resetQueue});
}

}  // namespace client
