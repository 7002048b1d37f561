#pragma once

#include "engine/ui/WidgetContainer.h"

#include <cstdint>
#include <vector>

namespace engine {

/// The base class of Grid and GridTable, which arrange the visible children of their object. They do so when
/// a child is added, removed, shown or hidden, and when arrange() is called.
class ArrangedChildren : public WidgetContainer {
public:
    enum class Sorting : std::int32_t { none = 0, byName = 1, byX = 2, byY = 3 };
    Sorting sorting = Sorting::none;

    void arrange();

protected:
    using Children = std::vector<Handle<SceneObject>>;
    virtual void placeChildren(const Children& children) = 0;

    void onLateUpdate() override;

private:
    Children arrangedChildren;
};

}  // namespace engine
