#pragma once

#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace engine {

/// The base class of panels and widgets. Their opacity also applies to those below them. Main thread only.
class UiRect : public Component {
public:
    UiRect() { ++made; }

    /// The next panel or widget above, whose opacity also applies to this one. For a widget, this may be the
    /// panel on the same object. Null at the top.
    Handle<UiRect> above() const;
    virtual bool isPanel() const { return false; }

    float alpha() const { return ownAlpha; }
    /// Clamped to the range from 0 to 1.
    void alpha(float alpha);
    /// alpha(), multiplied by alpha() of all panels and widgets above.
    virtual float finalAlpha() const;

    /// Call this when the object, or one above it, has got a new parent. A widget then joins the next panel
    /// above its new parent.
    virtual void parentChanged();
    /// Calls parentChanged() for all panels and widgets on this object and below it, including hidden ones.
    static void tellParentChanged(const SceneObject& object);

protected:
    void onMarkedDestroyed() override;
    /// Called when alpha() of this panel or widget, or of one above it, may have changed.
    virtual void alphaChanged() {}

private:
    float ownAlpha = 1;
    static std::uint32_t made;  ///< the number of objects of this class that were ever created

    // above() stores its result here, because each drawing needs it. A new UiRect may change the result.
    mutable Handle<UiRect> nearest;
    mutable std::uint32_t rectCountAtLastSearch =
        0;  ///< the value of `made` when `nearest` was found; 0: not found yet
};

}  // namespace engine
