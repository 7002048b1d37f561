#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <deque>

namespace engine {
class SceneObject;
class Value;
}  // namespace engine

namespace client {

/// Handles clicks and drags on the map, where no window covers it. A click is passed to the object at that
/// point. A drag moves the camera, which glides on for a moment afterwards. Main thread only.
class MapInput : public engine::Permanent {
public:
    static MapInput& getInstance();

    /// Listens to clicks and drags on the object "mapClick", which fills the screen below all windows.
    void init();
    /// Ends a drag of the map, and stops the camera.
    void dispose();
    /// Stops the camera if a drag moves it, or if it still glides after a drag.
    void removeCamMoveTween();

    bool checkDis = false;  ///< for developers: clicks measure distances

private:
    MapInput() = default;

    void fitClickAreaToScreen(const engine::Value& argument);
    void onClick(engine::SceneObject& object);
    void handleClickOnThing() const;
    void onDragStart(engine::SceneObject& object);
    void onDragEnd(engine::SceneObject& object);
    void onUpdateCameraPos(float elapsed);
    void onCameraTweenUpdate(float elapsed);

    /// How far the pointer has moved to the left and down since the previous sample, and the time of this
    /// sample.
    struct DragSample {
        engine::Vector2 movement;
        double time;
    };
    std::deque<DragSample> samples;  ///< the samples of the last second
    bool bStartDrag = false;
    engine::Vector2 lastPointerPosition;

    // The camera's movement after a drag. `firstGlideStep` is its first step, in pixels.
    engine::Vector3 firstGlideStep;
    double _camTweenStartTime = 0;
    double lastClickTime = -1;
};

}  // namespace client
