#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "engine/math/Vector.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/Panel.h"

#include <cstdint>
#include <optional>

namespace client {

/// Shows a part of something larger, which a finger drags along. Past its ends it glides back.
class DragContainer : public DisplayObject {
public:
    static constexpr std::int32_t Horizontal = 1;  ///< lines below each other, which move up and down
    static constexpr std::int32_t Vertical = 2;    ///< lines beside each other

    /// What is shown: x and y of its middle, width and height.
    DragContainer(const SceneObject& go, const engine::Vector4& rect, std::int32_t dt);

    /// What moves: put things into it, then call resetSize().
    const SceneObject& container() const { return _container; }
    /// Where it rests at first.
    void setOffsetPos(float ox, float oy);
    /// What lies in it has changed.
    void resetSize() { bounds.reset(); }

    /// Between these it rests, wherever it is left.
    float minPos() const { return ends().least; }
    float maxPos() const { return ends().most; }

    bool dragable() const { return _dragable; }
    void dragable(bool value);
    /// Back between its ends, when it is beyond them.
    void checkPosFix();

    void dispose() override;

protected:
    struct Bounds {
        float least;
        float most;
    };
    /// Of the moving side: how long everything in it is.
    virtual float length() const;
    /// A press that moved nothing.
    virtual void checkClick() {}
    virtual void setCurContainerPos(float val);

    void buildShowItem() override;

    bool isUpAndDown() const { return _dragType == Horizontal; }
    /// Of the moving side.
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
    // Of the moving side.
    float startMousePos = 0;
    float startContainerPos = 0;
    float _targetPos = 0;
};

}  // namespace client
