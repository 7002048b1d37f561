#pragma once

#include "engine/math/Rect.h"
#include "engine/math/Vector.h"
#include "engine/render/Mesh.h"

#include <optional>
#include <vector>

namespace engine {

class SceneObject;

/// Where an object lies in the space of another one above it. Calculated without world coordinates, in which
/// a unit is so small that rounding errors would show.
struct Placement {
    Vector3 origin;
    Vector3 right{1, 0, 0};  ///< one unit of the object, in the other space
    Vector3 up{0, 1, 0};

    bool operator==(const Placement&) const = default;

    /// None when `space` isn't above it.
    static std::optional<Placement> of(const SceneObject& object, const SceneObject& space);

    Vector3 at(const Vector2& place) const { return origin + right * place.x + up * place.y; }
};

/// The pixels on which a panel was drawn when it last stood still. Widgets are fitted to them to look sharp.
struct PixelGrid {
    float scale = 1;     ///< pixels for one unit of the panel
    Vector2 origin{};    ///< from a pixel corner to the panel's origin, in pixels
    bool isFlat = true;  ///< the panel isn't turned

    bool operator==(const PixelGrid&) const = default;
};

/// The number of pixels per unit for which letters should be drawn. `drawn` is the number so far, `seen` the
/// one on the screen now. At rest the result is `seen`. While something moves, the number stays or doubles,
/// since each size costs new letters.
float sharpScale(float drawn, float seen, bool isResting);

/// Takes the rectangles of one widget, in its own space, and puts them among the triangles of its panel.
class Painter {
public:
    /// A widget that moves isn't fitted to the pixels, or it would tremble.
    Painter(std::vector<Mesh::Vertex>& vertices, const Placement& placement, const PixelGrid& grid,
            bool isResting);

    bool isResting() const { return isAtRest; }
    /// Pixels for one unit of the widget.
    float pixelScale() const { return scale; }

    /// Moves all that is painted from now on by less than a pixel, so that `place` lies on a pixel corner.
    void fitToPixels(const Vector2& place);

    void rectangle(const Rect& place, const Rect& uv, const PackedColour& colour) {
        rectangle(place, uv, colour, colour);
    }
    void rectangle(const Rect& place, const Rect& uv, const PackedColour& top, const PackedColour& bottom);

    struct Corner {
        Vector2 place;
        Vector2 uv;
        bool isFaded = false;  ///< transparent at this corner
    };
    /// Any four corners, clockwise; some may be the same.
    void shape(const Corner (&corners)[4], const PackedColour& colour);

private:
    std::vector<Mesh::Vertex>& vertices;
    Placement placement;
    const PixelGrid& grid;
    float scale;
    bool isAtRest;
};

/// Makes the triangles of a shape that painters have filled: two for each four corners.
void joinRectangles(Mesh::Shape& shape);

/// Adds a rim to a flat mesh, in which it fades out: without one its edges have steps. `width` is that of a
/// pixel, in the space of the mesh.
void softenEdges(Mesh::Shape& shape, float width);

}  // namespace engine
