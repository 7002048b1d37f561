#pragma once

#include "engine/math/Rect.h"
#include "engine/math/Vector.h"
#include "engine/render/Mesh.h"

#include <optional>
#include <vector>

namespace engine {

class SceneObject;

/// The position, rotation and scale of an object in the space of one of its ancestors. World coordinates
/// would cause visible rounding errors here, because a unit of the interface is very small in the world.
struct Placement {
    Vector3 origin;
    Vector3 right{1, 0, 0};  ///< one unit along the object's x axis, as a vector in the ancestor's space
    Vector3 up{0, 1, 0};

    bool operator==(const Placement&) const = default;

    /// The placement of `object` relative to `space`. Empty if `object` is neither `space` nor a descendant
    /// of it.
    static std::optional<Placement> of(const SceneObject& object, const SceneObject& space);

    Vector3 pointToAncestor(const Vector2& localPoint) const {
        return origin + right * localPoint.x + up * localPoint.y;
    }
};

/// How a panel lies on the pixels of the screen. Widgets are aligned with these pixels to look sharp.
struct PixelGrid {
    float pixelsPerUnit = 1;      ///< pixels per unit of the panel
    Vector2 subpixelOffset{};     ///< how far the panel's origin is from the corner of its pixel, in pixels
    bool isScreenAligned = true;  ///< the panel isn't rotated

    bool operator==(const PixelGrid&) const = default;
};

/// Returns the resolution at which glyphs should be drawn, in pixels per unit. `drawnResolution` is their
/// resolution now, and `screenResolution` that of the screen. At rest, the result is `screenResolution`,
/// clamped to the range from 0.25 to 8. While something moves, `drawnResolution` is kept, and doubled only if
/// it is much too low, because all glyphs have to be drawn again for each new resolution.
float chooseGlyphResolution(float drawnResolution, float screenResolution, bool isWidgetStationary);

/// Paints the rectangles of one widget: converts them to the space of the panel, and adds them to its mesh.
class Painter {
public:
    /// A moving widget isn't aligned with the pixels of the screen, because it would tremble.
    Painter(std::vector<Mesh::Vertex>& vertices, const Placement& placement, const PixelGrid& pixelGrid,
            bool isWidgetStationary);

    bool isWidgetStationary() const { return ownIsWidgetStationary; }
    /// Pixels per unit of the widget.
    float pixelsPerUnit() const { return ownPixelsPerUnit; }

    /// Moves everything painted after this by less than a pixel, so that `point` lies on the corner of a
    /// pixel. Has no effect if the widget moves, is rotated or is part of the 3D world.
    void snapToPixels(const Vector2& point);

    void paintRectangle(const Rect& area, const Rect& uv, const PackedColour& colour) {
        paintRectangle(area, uv, colour, colour);
    }
    void paintRectangle(const Rect& area, const Rect& uv, const PackedColour& topColour,
                        const PackedColour& bottomColour);

    struct Corner {
        Vector2 position;
        Vector2 uv;
        bool isTransparent = false;
    };
    /// Paints a shape with these four corners, clockwise. A triangle has one corner twice.
    void paintQuad(const Corner (&corners)[4], const PackedColour& colour);

private:
    std::vector<Mesh::Vertex>& vertices;
    Placement placement;
    const PixelGrid& pixelGrid;
    float ownPixelsPerUnit;
    bool ownIsWidgetStationary;
};

/// Adds the triangles to a mesh whose vertices a Painter has written.
void triangulateRectangles(Mesh::Shape& shape);

/// Adds a rim to a flat mesh, in which its colour fades out. Without the rim, the edges would look jagged.
/// `pixelWidth` is the width of a pixel in the space of the mesh.
void antialiasEdges(Mesh::Shape& shape, float pixelWidth);

}  // namespace engine
