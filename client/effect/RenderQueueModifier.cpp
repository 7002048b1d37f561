#include "client/effect/RenderQueueModifier.h"

#include "engine/render/DrawCall.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace client {

void RenderQueueModifier::onFixedStep() {
    if (_renderers.empty())
        for (engine::Renderer& renderer : object().collect<engine::Renderer>())
            _renderers.push_back(renderer);
    const auto call = m_target ? m_target->drawCall() : nullptr;
    if (_renderers.empty() || !call) return;
    const std::int32_t first = offset + call->queue;

    std::vector<engine::Handle<engine::Material>> materials;
    std::int32_t lowest = 9999;
    for (const auto& renderer : _renderers)
        if (const auto material = renderer ? renderer->material() : nullptr) {
            materials.push_back(material);
            lowest = std::min(lowest, material->queue());
        }
    const std::int32_t direction = offset < 0 ? -1 : 1;
    for (const auto& material : materials)
        material->queue(m_sortType == SortType::JustOne ? first
                                                        : first + (material->queue() - lowest) * direction);
}

}  // namespace client
