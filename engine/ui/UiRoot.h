#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

namespace engine {

/// The top object of a user interface. It scales its object so that the screen is effectiveHeight() units
/// high in the object's space, and 2 units high in the world. The origin is the middle of the screen. The
/// object may be anywhere in the world, with an orthographic camera of size 1 at the same position.
class UiRoot final : public Component {
public:
    int manualHeight() const { return ownManualHeight; }
    void manualHeight(int height);
    int minimumHeight() const { return ownMinimumHeight; }
    void minimumHeight(int height);
    int maximumHeight() const { return ownMaximumHeight; }
    void maximumHeight(int height);

    /// manualHeight(), but not below minimumHeight() and not above maximumHeight().
    int effectiveHeight() const;

    /// Where a point of the world is on the screen, in pixels from the lower left corner.
    Vector2 worldToScreen(const Vector3& point) const;

protected:
    void onEnabled() override { updateScale(); }
    void onLateUpdate() override;

private:
    void updateScale();

    int ownManualHeight = 720;
    int ownMinimumHeight = 320;
    int ownMaximumHeight = 1536;
};

}  // namespace engine
