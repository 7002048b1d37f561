#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <vector>

namespace engine {

/// Puts the shown objects below its own side by side, line after line downward, each column as wide and each
/// line as high as its largest widgets. It does so whenever one has come or gone, and when it is asked.
class GridTable final : public Component {
public:
    int columns = 0;  ///< 0: all in one line
    enum class Sorting : std::int32_t { none = 0, byName = 1, byX = 2, byY = 3 };
    Sorting sorting = Sorting::none;
    /// On each side of each cell.
    Vector2 padding;

    void arrange();

protected:
    void onLateUpdate() override;

private:
    std::vector<Handle<SceneObject>> arranged;
};

}  // namespace engine
