#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "engine/math/Vector.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/Panel.h"

#include <cstdint>
#include <optional>

namespace client {

/// An area of a window that shows a part of larger contents. The player can drag them. If he drags them
/// beyond their ends, they glide back when he releases them.
class DragContainer : public DisplayObject {
public:
    static constexpr std::int32_t Horizontal = 1;  ///< horizontal rows, dragged up and down
    static constexpr std::int32_t Vertical = 2;    ///< vertical columns, dragged left and right

    /// `rect` is the visible area: x and y of its middle, width and height. `dragType` is Horizontal or
    /// Vertical.
    DragContainer(const SceneObject& parentObject, const engine::Vector4& rect, std::int32_t dragType);

    /// The scene object that the player drags. Callers add their controls to it.
    const SceneObject& container() const { return _container; }
    /// Sets the start position of the container, and moves it there.
    void setOffsetPos(float offsetX, float offsetY);
    /// Must be called when the contents of the container have changed.
    void resetSize() { bounds.reset(); }

    /// After a drag, the container comes to rest between these two positions.
    float minPos() const { return positionBounds().min; }
    float maxPos() const { return positionBounds().max; }

    bool dragable() const { return _dragable; }
    void dragable(bool value);
    /// Lets the container glide back if it isn't between minPos() and maxPos().
    void checkPosFix();

    void dispose() override;

protected:
    struct Bounds {
        float min;
        float max;
    };
    /// The length of the container's contents in the direction in which the player drags them.
    virtual float contentLength() const;
    /// Called after a press that didn't drag the container.
    virtual void checkClick() {}
    virtual void setCurContainerPos(float position);

    void buildShowItem() override;

    bool scrollsVertically() const { return _dragType == Horizontal; }
    /// The coordinate of `position` on the drag axis: y if the container moves up and down, otherwise x.
    float alongDragAxis(const engine::Vector2& position) const {
        return scrollsVertically() ? position.y : position.x;
    }
    const engine::Vector4 _rect;

private:
    Bounds positionBounds() const;
    float getCurContainerPos() const;
    void onPress(engine::SceneObject& object, bool pressed);
    void onEnterFrame(float elapsed);
    void gotoTargetPos(float pos);
    void onBackPostion(float elapsed);
    void stopMovement();

    const std::int32_t _dragType;
    SceneObject _container;
    engine::Handle<engine::BoxCollider> dragcollider;
    engine::Vector2 _containerOffset;
    mutable std::optional<Bounds> bounds;
    bool _dragable = true;
    // Positions on the drag axis.
    float startMousePos = 0;
    float startContainerPos = 0;
    float _targetPos = 0;
};

}  // namespace client
