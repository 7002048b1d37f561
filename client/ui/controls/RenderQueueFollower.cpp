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
    if (const auto call = widget ? widget->drawCall() : nullptr) last = call->queue + offset;
    return last;
}

bool RenderQueueFollower::put(const engine::SceneObject& object, bool keepsOrder) {
    const std::int32_t first = queue();
    if (first == 0) return false;
    std::vector<engine::Handle<engine::Material>> materials;
    for (engine::Renderer& renderer : object.collect<engine::Renderer>())
        for (const auto& material : renderer.materials())
            if (material) materials.push_back(material);
    std::set<int> queues;
    if (keepsOrder)
        for (const auto& material : materials) queues.insert(material->queue());
    for (const auto& material : materials) {
        const auto place = std::distance(queues.begin(), queues.lower_bound(material->queue()));
        material->queue(first + static_cast<std::int32_t>(place));
    }
    return true;
}

}  // namespace client
