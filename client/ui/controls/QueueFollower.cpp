#include "client/ui/controls/QueueFollower.h"

#include "client/ui/controls/SimpleComponent.h"
#include "engine/render/DrawCall.h"
#include "engine/render/Renderer.h"
#include "engine/scene/SceneObject.h"

#include <iterator>
#include <set>
#include <vector>

namespace client {

bool QueueFollower::follow(const std::shared_ptr<SimpleComponent>& control, std::int32_t offset) {
    if (!control || !control->widget) return false;
    widget = control->widget;
    this->offset = offset;
    return true;
}

std::int32_t QueueFollower::queue() {
    if (const auto call = widget ? widget->drawCall() : nullptr) last = call->queue + offset;
    return last;
}

bool QueueFollower::put(const engine::SceneObject& object, bool inOrder) {
    const std::int32_t first = queue();
    if (first == 0) return false;
    std::vector<engine::Handle<engine::Material>> materials;
    for (engine::Renderer& renderer : object.collect<engine::Renderer>())
        for (const auto& material : renderer.materials())
            if (material) materials.push_back(material);
    std::set<int> queues;
    if (inOrder)
        for (const auto& material : materials) queues.insert(material->queue());
    for (const auto& material : materials) {
        const auto place = std::distance(queues.begin(), queues.lower_bound(material->queue()));
        material->queue(first + static_cast<std::int32_t>(place));
    }
    return true;
}

}  // namespace client
