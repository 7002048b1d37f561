#pragma once

#include "engine/render/Renderer.h"
#include "engine/ui/Widget.h"

#include <cstdint>
#include <vector>

namespace client {

/// Draws all below its object right after a widget, or before it with an offset below 0.
class RenderQueueModifier final : public engine::Component {
public:
    enum class RenderType : std::int32_t { FRONT, BACK };
    enum class SortType : std::int32_t {
        JustOne,    ///< all in one queue
        NormalSort  ///< as many queues apart as before; in the same order unless the offset is below 0
    };

    engine::Handle<engine::Widget> m_target;
    std::int32_t offset = 1;
    RenderType m_type = RenderType::FRONT;  ///< without effect, but stored content has it
    SortType m_sortType = SortType::NormalSort;

protected:
    void onFixedStep() override;

private:
    std::vector<engine::Handle<engine::Renderer>> _renderers;
};

}  // namespace client
