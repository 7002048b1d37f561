#pragma once

#include "engine/ui/Widget.h"

namespace engine {

/// What sprites and pictures have in common: they fill their size with a part of a texture.
class PictureWidget : public Widget {
public:
    enum class DrawType : std::int32_t {
        simple = 0,
        sliced = 1,   ///< the border keeps its size, only what lies between is stretched
        tiled = 2,    ///< again and again in its own size
        filled = 3,   ///< only `fillAmount` of it
        advanced = 4  ///< as sliced, but for what lies between the borders: see `centre()`
    };
    DrawType drawType() const { return ownType; }
    void drawType(DrawType type);

    enum class AdvancedType : std::int32_t { invisible = 0, sliced = 1, tiled = 2 };
    AdvancedType centre() const { return ownCentre; }
    void centre(AdvancedType type);

    /// The direction in which a `filled` picture grows.
    enum class FillDirection : std::int32_t {
        horizontal = 0,  ///< from the left
        vertical = 1,    ///< from below
        round90 = 2,     ///< clockwise about the lower left corner
        round180 = 3,    ///< clockwise about the middle of the lower edge
        round360 = 4     ///< clockwise about the centre, from the top
    };
    FillDirection fillDirection() const { return ownDirection; }
    void fillDirection(FillDirection direction);
    float fillAmount() const { return ownAmount; }
    /// Clamped to the range from 0 to 1.
    void fillAmount(float amount);
    /// Grows from the other end, in the opposite direction.
    bool isFillInverted() const { return isInverted; }
    void isFillInverted(bool inverted);

    /// Gives the widget the size of its part of the texture: one unit for each pixel, or as many as the atlas
    /// says. Without a texture nothing changes.
    void takeOwnSize();

protected:
    struct Source {
        Rect uv;
        Vector2 size;    ///< of this part of the texture, in units
        Vector4 border;  ///< left, bottom, right, top, in units
    };
    /// If its size is 0, nothing is drawn.
    virtual Source source() const = 0;

    void paint(Painter& painter) const override;

private:
    void paintSliced(Painter& painter, const Source& source, const PackedColour& colour) const;
    void paintFilled(Painter& painter, const Source& source, const PackedColour& colour) const;

    DrawType ownType = DrawType::simple;
    AdvancedType ownCentre = AdvancedType::sliced;
    FillDirection ownDirection = FillDirection::horizontal;
    float ownAmount = 1;
    bool isInverted = false;
};

}  // namespace engine
