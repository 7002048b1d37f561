#include "client/effect/RenderQueueModifier.h"

#include "engine/render/DrawCall.h"
#include "engine/scene/SceneObject.h"

#include <algorithm>

namespace client {

void RenderQueueModifier::onFixedStep() {
    if (_renderers.empty())
        for (engine::Renderer& renderer : object().collect<engine::Renderer>())
            _renderers.push_back(renderer);
    const auto targetDrawCall = m_target ? m_target->drawCall() : nullptr;
    if (_renderers.empty() || !targetDrawCall) return;
    const std::int32_t baseQueue = offset + targetDrawCall->queue;

    std::vector<engine::Handle<engine::Material>> materials;
    std::int32_t lowestQueue = 9999;
    std::int32_t highestQueue = 0;
    for (const auto& renderer : _renderers)
        if (const auto material = renderer ? renderer->material() : nullptr) {
            materials.push_back(material);
            lowestQueue = std::min(lowestQueue, material->queue());
            highestQueue = std::max(highestQueue, material->queue());
        }
    const std::int32_t shift = baseQueue - (offset < 0 ? highestQueue : lowestQueue);
    for (const auto& material : materials)
        material->queue(m_sortType == SortType::JustOne ? baseQueue : material->queue() + shift);
}

}  // namespace client
