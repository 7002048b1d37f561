#include "client/ui/controls/RenderQueueFollower.h"

#include "client/ui/controls/SimpleComponent.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

#include <iterator>
#include <set>
#include <vector>

namespace client {

bool RenderQueueFollower::follow(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset) {
    if (!control || !control->widget) return false;
    widget = control->widget;
    this->offset = offset;
    return true;
}

std::int32_t RenderQueueFollower::queue() {
    if (const auto drawCall = widget ? widget->drawCall() : nullptr) lastQueue = drawCall->queue + offset;
    return lastQueue;
}

bool RenderQueueFollower::applyQueueTo(const engine::SceneObject& object, bool keepsOrder) {
    const std::int32_t firstQueue = queue();
    if (firstQueue == 0) return false;
    std::vector<engine::Handle<engine::Material>> materials;
    for (engine::Renderer& renderer : object.collect<engine::Renderer>())
        for (const auto& material : renderer.materials())
            if (material) materials.push_back(material);
    std::set<int> originalQueues;
    if (keepsOrder)
        for (const auto& material : materials) originalQueues.insert(material->queue());
    for (const auto& material : materials) {
        const auto queueIndex =
            std::distance(originalQueues.begin(), originalQueues.lower_bound(material->queue()));
        material->queue(firstQueue + static_cast<std::int32_t>(queueIndex));
    }
    return true;
}

}  // namespace client
