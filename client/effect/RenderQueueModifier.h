#pragma once

#include "engine/render/Renderer.h"
#include "engine/ui/Widget.h"

#include <cstdint>
#include <vector>

namespace client {

/// Draws its object and the child objects that are visible at its first step right after the widget m_target,
/// or before it if `offset` is negative.
class RenderQueueModifier final : public engine::Component {
public:
    enum class RenderType : std::int32_t { FRONT, BACK };
    enum class SortType : std::int32_t {
        JustOne,    ///< all materials get the same render queue
        NormalSort  ///< materials keep their order and the distances between their render queues
    };

    engine::Handle<engine::Widget> m_target;
    std::int32_t offset = 1;
    RenderType m_type = RenderType::FRONT;  ///< not used, but the downloaded content sets it
    SortType m_sortType = SortType::NormalSort;

protected:
    void onFixedStep() override;

private:
    std::vector<engine::Handle<engine::Renderer>> _renderers;
};

}  // namespace client
