#pragma once

#include "engine/ui/Widget.h"

namespace engine {

/// The base class of Sprite and Picture, which fill their area with a part of a texture.
class PictureWidget : public Widget {
public:
    enum class DrawType : std::int32_t {
        simple = 0,
        sliced = 1,   ///< the border keeps its size, and only the part inside it is stretched
        tiled = 2,    ///< the picture is repeated in its original size
        filled = 3,   ///< only a part of the picture is shown, see `fillAmount()`
        advanced = 4  ///< like `sliced`, but `centre()` says how the part inside the border is drawn
    };
    DrawType drawType() const { return ownDrawType; }
    void drawType(DrawType type);

    enum class AdvancedType : std::int32_t { invisible = 0, sliced = 1, tiled = 2 };
    AdvancedType centre() const { return ownCentreType; }
    void centre(AdvancedType type);

    /// The direction in which a `filled` picture grows.
    enum class FillDirection : std::int32_t {
        horizontal = 0,  ///< from the left
        vertical = 1,    ///< from below
        round90 = 2,     ///< clockwise around the lower left corner
        round180 = 3,    ///< clockwise around the middle of the lower edge
        round360 = 4     ///< clockwise around the centre, from the top
    };
    FillDirection fillDirection() const { return ownFillDirection; }
    void fillDirection(FillDirection direction);
    float fillAmount() const { return ownFillAmount; }
    /// Clamped to the range from 0 to 1.
    void fillAmount(float amount);
    /// If this is true, the picture grows from the opposite side.
    bool isFillInverted() const { return hasInvertedFill; }
    void isFillInverted(bool isInverted);

    /// Gives the widget the size of its part of the texture: one unit per pixel for a picture,
    /// Atlas::pixelSize units per pixel for a sprite. If the widget shows nothing, its size stays.
    void takeOwnSize();

protected:
    struct TextureRegion {
        Rect uv;
        Vector2 size;    ///< of the part `uv`, in units of the user interface
        Vector4 border;  ///< left, bottom, right, top: width of the border, in the same units as `size`
    };
    /// The part of the texture that is drawn. If its size is 0, nothing is drawn.
    virtual TextureRegion textureRegion() const = 0;

    void paint(Painter& painter) const override;

private:
    void paintSliced(Painter& painter, const TextureRegion& region, const PackedColour& colour) const;
    void paintFilled(Painter& painter, const TextureRegion& region, const PackedColour& colour) const;

    DrawType ownDrawType = DrawType::simple;
    AdvancedType ownCentreType = AdvancedType::sliced;
    FillDirection ownFillDirection = FillDirection::horizontal;
    float ownFillAmount = 1;
    bool hasInvertedFill = false;
};

}  // namespace engine
