#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

/// The top of a user interface. It scales itself so that the screen is 2 units of the world high and so many
/// of its own as the active height tells: with the screen's height in pixels, one unit is one pixel. Its
/// origin is the middle of the screen. It may lie anywhere in the world, with an orthographic camera of size
/// 1 beside it.
class UiRoot final : public Component {
public:
    int manualHeight() const { return manual; }
    void manualHeight(int height);
    int minimumHeight() const { return lowest; }
    void minimumHeight(int height);
    int maximumHeight() const { return highest; }
    void maximumHeight(int height);

    /// The manual one, held between the other two.
    int activeHeight() const;

    /// Where a point of the world is seen on the screen, in pixels from the lower left.
    Vector2 toScreen(const Vector3& point) const;

protected:
    void onEnabled() override { scaleItself(); }
    void onLateUpdate() override;

private:
    void scaleItself();

    int manual = 720;
    int lowest = 320;
    int highest = 1536;
};

}  // namespace engine
