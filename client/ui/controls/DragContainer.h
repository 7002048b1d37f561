#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "engine/math/Vector.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/Panel.h"

#include <cstdint>
#include <optional>

namespace client {

/// Shows a part of something larger, which the player drags. Released beyond its ends, it glides back.
class DragContainer : public DisplayObject {
public:
    static constexpr std::int32_t Horizontal = 1;  ///< lines below each other, which move up and down
    static constexpr std::int32_t Vertical = 2;    ///< lines beside each other, which move left and right

    /// `rect` is the visible area: x and y of its middle, width and height. `dt` is Horizontal or Vertical.
    DragContainer(const SceneObject& go, const engine::Vector4& rect, std::int32_t dt);

    /// What moves: put things into it, then call resetSize().
    const SceneObject& container() const { return _container; }
    /// Sets the position of the container before any drag, and moves it there.
    void setOffsetPos(float ox, float oy);
    /// To be called when the things in the container have changed.
    void resetSize() { bounds.reset(); }

    /// The container always comes to rest between these two positions.
    float minPos() const { return ends().least; }
    float maxPos() const { return ends().most; }

    bool dragable() const { return _dragable; }
    void dragable(bool value);
    /// Lets the container glide back if it isn't between minPos() and maxPos().
    void checkPosFix();

    void dispose() override;

protected:
    struct Bounds {
        float least;
        float most;
    };
    /// How long everything in the container is, in the direction in which it moves.
    virtual float length() const;
    /// Called after a press that didn't drag the container.
    virtual void checkClick() {}
    virtual void setCurContainerPos(float val);

    void buildShowItem() override;

    bool isUpAndDown() const { return _dragType == Horizontal; }
    /// The coordinate in the direction in which the container moves.
    float along(const engine::Vector2& place) const { return isUpAndDown() ? place.y : place.x; }
    const engine::Vector4 _rect;

private:
    Bounds ends() const;
    float getCurContainerPos() const;
    void onPress(engine::SceneObject& go, bool state);
    void onEnterFrame(float elapsed);
    void gotoTargetPos(float pos);
    void onBackPostion(float elapsed);
    void stop();

    const std::int32_t _dragType;
    SceneObject _container;
    engine::Handle<engine::BoxCollider> dragcollider;
    engine::Vector2 _offset;
    mutable std::optional<Bounds> bounds;
    bool _dragable = true;
    // Positions in the direction in which the container moves.
    float startMousePos = 0;
    float startContainerPos = 0;
    float _targetPos = 0;
};

}  // namespace client
