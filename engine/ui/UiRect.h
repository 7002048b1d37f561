#pragma once

#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace engine {

/// What panels and widgets have in common: both lie below others, whose opacity multiplies theirs. Main
/// thread only.
class UiRect : public Component {
public:
    UiRect() { ++made; }

    /// The panel beside a widget, or else the nearest one on the objects above; none at the top.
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
    void onVanished() override;
    /// The opacity that it gets from above, or its own, may be another one.
    virtual void alphaChanged() {}

private:
    float ownAlpha = 1;
    static std::uint32_t made;  ///< how many; a new one may lie above those that are there

    // Looked for once, since every drawing asks for it.
    mutable Handle<UiRect> nearest;
    mutable std::uint32_t madeBefore = 0;  ///< when it was looked for; 0: it wasn't
};

}  // namespace engine
