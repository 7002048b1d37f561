#pragma once

#include "engine/scene/SceneObject.h"

namespace engine {

/// What panels and widgets have in common: both lie below others, whose opacity multiplies theirs. Main
/// thread only.
class UiRect : public Component {
public:
    /// The nearest one above its object; none at the top.
    Handle<UiRect> above() const;
    virtual bool isPanel() const { return false; }

    float alpha() const { return ownAlpha; }
    /// What lies outside 0 to 1 is cut.
    void alpha(float alpha);
    /// With that of all above it.
    virtual float finalAlpha() const;

    /// Tells it that it, or something above it, has a new place in the tree. A widget then joins the panel
    /// above that place.
    virtual void parentChanged();
    /// Tells all on this object and below it, hidden ones too.
    static void tellParentChanged(const SceneObject& object);

protected:
    /// The opacity that it gets from above, or its own, may be another one.
    virtual void alphaChanged() {}

private:
    float ownAlpha = 1;
    // Looked for once, since every drawing asks for it.
    mutable Handle<UiRect> nearest;
    mutable bool isNearestKnown = false;
};

}  // namespace engine
