#pragma once

#include "engine/ui/WidgetContainer.h"

#include <cstdint>
#include <vector>

namespace engine {

/// Gives places to the shown objects below its own, whenever one has come or gone, and when it is asked.
class ArrangedChildren : public WidgetContainer {
public:
    enum class Sorting : std::int32_t { none = 0, byName = 1, byX = 2, byY = 3 };
    Sorting sorting = Sorting::none;

    void arrange();

protected:
    using Entries = std::vector<Handle<SceneObject>>;
    virtual void place(const Entries& entries) = 0;

    void onLateUpdate() override;

private:
    Entries arranged;
};

}  // namespace engine
