#pragma once

#include "engine/scene/SceneObject.h"

#include <cstdint>

namespace engine {

/// The base class of panels and widgets. The opacity of each also applies to all panels and widgets on the
/// descendants of its object. Main thread only.
class UiRect : public Component {
public:
    UiRect() { ++createdCount; }

    /// The nearest panel or widget on an ancestor of the object. For a widget, this may be the panel on the
    /// same object instead. Null if there is none.
    Handle<UiRect> above() const;
    virtual bool isPanel() const { return false; }

    float alpha() const { return ownAlpha; }
    /// Clamped to the range from 0 to 1.
    void alpha(float alpha);
    /// alpha(), multiplied by that of all outer panels and widgets, and for a widget by the opacity of its
    /// colour.
    virtual float finalAlpha() const;

    /// Call this when the object or one of its ancestors has got a new parent. A widget then joins the panel
    /// that contains it now.
    virtual void parentChanged();
    /// Calls parentChanged() for all panels and widgets on this object and its descendants, including hidden
    /// ones.
    static void tellParentChanged(const SceneObject& object);

protected:
    void onMarkedDestroyed() override;
    /// Called when alpha() of this panel or widget, or of an outer one, may have changed.
    virtual void alphaChanged() {}

private:
    float ownAlpha = 1;
    static std::uint32_t createdCount;  ///< the number of objects of this class that were ever created

    // above() stores its result here, because each drawing needs it. A new UiRect may change the result.
    mutable Handle<UiRect> cachedOuterRect;
    mutable std::uint32_t rectCountAtLastSearch = 0;  ///< 0: not searched yet
};

}  // namespace engine
