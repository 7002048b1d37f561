#pragma once

#include "client/ui/controls/DisplayObject.h"
#include "client/ui/controls/IPoolable.h"
#include "engine/core/Class.h"
#include "engine/math/Colour.h"

#include <cstdint>

namespace client {

class PoolConnect;

/// A control with a size and a colour. When its window closes, it may return to the pool of its class and be
/// reused. For this, a subclass returns its own class from getPoolType(), and resets all its settings in
/// doWhenReturnPool().
class UIComponent : public DisplayObject, public IPoolable {
public:
    using DisplayObject::DisplayObject;

    /// False marks a part of another control. Such a part isn't returned to a pool separately.
    void setIsPool(bool value);

    using DisplayObject::setParent;
    /// Unlike the other setParent(), this also changes parent().
    void setParent(const SceneObject& parent);

    virtual void SetDimensions(std::int32_t w, std::int32_t h);
    virtual std::int32_t width() const { return _w; }
    virtual std::int32_t height() const { return _h; }

    const engine::Colour& color() const { return _color; }
    virtual void color(const engine::Colour& value);
    /// True makes the control grey, false gives it its former colour back.
    virtual void setGray(bool becomesGray);

    /// Calls the listeners as if the player had tapped the control.
    virtual void callUIItemClick() {}

    void dispose() override;
    void doWhenGetOutPool() override;
    void doWhenReturnPool() override;
    const engine::Class* getPoolType() const override { return nullptr; }
    bool isPoolDispose() const override { return _isDispose; }
    void setReturnTime() override;
    bool checkGetInternval() const override;

protected:
    void buildShowItem() override;
    /// Creates a control that is a part of this one, see setIsPool().
    template <class Control>
    std::shared_ptr<Control> makeChildControl() const {
        const auto childControl = engine::make<Control>(content);
        childControl->setIsPool(false);
        return childControl;
    }
    /// Resets all settings of a child control. It stays a part of this control.
    void resetChildControl(UIComponent& childControl) const;

    engine::Colour _color;
    std::int32_t _w = 100;
    std::int32_t _h = 30;
    bool isGray = false;
    engine::Colour oldColor;  ///< the colour that setGray(false) gives back

private:
    bool _isPool = true;
    bool _isDispose = false;
    engine::Handle<PoolConnect> pc;
    double returnTime = 0;
};

}  // namespace client
