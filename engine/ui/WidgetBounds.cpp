#include "engine/ui/WidgetBounds.h"

#include "engine/ui/Widget.h"

namespace engine {

std::optional<Bounds> boundsOfWidgets(const SceneObject& object, Take take) {
    std::optional<Bounds> all;
    for (const Widget& widget : object.collect<Widget>(take)) {
        const auto placement = Placement::of(widget.object(), object);
        const Rect area = widget.area();
        for (const Vector2& corner : {Vector2(0, 0), Vector2(0, area.height),
                                      Vector2(area.width, area.height), Vector2(area.width, 0)}) {
            const Vector3 place = placement->at(Vector2(area.x, area.y) + corner);
            all ? all->grow(place) : void(all = Bounds{place, place});
        }
    }
    return all;
}

}  // namespace engine
