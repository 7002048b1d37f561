#pragma once

#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace engine {

/// The base of panels and widgets. Both lie below other panels and widgets, whose opacity multiplies theirs.
/// Main thread only.
class UiRect : public Component {
public:
    UiRect() { ++made; }

    /// For a widget, the panel on the same object if there is one. Otherwise the nearest panel or widget on
    /// the objects above; none at the top.
    Handle<UiRect> above() const;
    virtual bool isPanel() const { return false; }

    float alpha() const { return ownAlpha; }
    /// Clamped to the range from 0 to 1.
    void alpha(float alpha);
    /// alpha(), multiplied by that of all panels and widgets above.
    virtual float finalAlpha() const;

    /// Call this when the object, or one above it, has got a new parent. A widget then joins the panel above
    /// its new place.
    virtual void parentChanged();
    /// Calls parentChanged() for everything on this object and below it, also for what is hidden.
    static void tellParentChanged(const SceneObject& object);

protected:
    void onMarkedDestroyed() override;
    /// Called when its own alpha(), or that of something above it, may have changed.
    virtual void alphaChanged() {}

private:
    float ownAlpha = 1;
    static std::uint32_t made;  ///< how many there ever were; a new one may lie above the others

    // above() keeps its result here, since every drawing asks for it.
    mutable Handle<UiRect> nearest;
    mutable std::uint32_t madeBefore = 0;  ///< the value of `made` when `nearest` was found; 0: not found yet
};

}  // namespace engine
