#include "engine/ui/WidgetBounds.h"

#include "engine/ui/Widget.h"

namespace engine {

std::optional<Bounds> boundsOfWidgets(const SceneObject& object, SearchScope scope) {
    std::optional<Bounds> bounds;
    for (const Widget& widget : object.collect<Widget>(scope)) {
        const auto placement = Placement::of(widget.object(), object);
        const Rect area = widget.area();
        for (const Vector2& corner : {Vector2(0, 0), Vector2(0, area.height),
                                      Vector2(area.width, area.height), Vector2(area.width, 0)}) {
            const Vector3 point = placement->pointToAncestor(Vector2(area.x, area.y) + corner);
            bounds ? bounds->grow(point) : void(bounds = Bounds{point, point});
        }
    }
    return bounds;
}

}  // namespace engine
