#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Vector.h"

#include <deque>

namespace engine {
class SceneObject;
class Value;
}  // namespace engine

namespace client {

/// The player's finger on the map, where no window lies: a click reaches what stands there, and a drag moves
/// the view, which glides on for a moment. Main thread only.
class MapInput : public engine::Permanent {
public:
    static MapInput& getInstance();

    /// Listens to clicks and drags on the object "mapClick", which fills the screen below all windows.
    void init();
    /// Ends a drag and its glide.
    void dispose();
    /// Stops the movement of the view by a drag or its glide.
    void removeCamMoveTween();

    bool checkDis = false;  ///< clicks measure distances

private:
    MapInput() = default;

    void coverScreen(const engine::Value& argument);
    void onClick(engine::SceneObject& object);
    void clickThing() const;
    void onDragStart(engine::SceneObject& object);
    void onDragEnd(engine::SceneObject& object);
    void onUpdateCameraPos(float elapsed);
    void onCameraTweenUpdate(float elapsed);

    /// How far the finger has moved to the left and down since the sample before, and when that was.
    struct Sample {
        engine::Vector2 way;
        double time;
    };
    std::deque<Sample> samples;  ///< of the last second
    bool bStartDrag = false;
    engine::Vector2 lastPlace;

    // The glide, in pixels for each tick.
    engine::Vector3 startStep;
    double _camTweenStartTime = 0;
    double lastClickTime = -1;
};

}  // namespace client
