#pragma once

#include "client/ui/controls/UIComponent.h"
#include "engine/core/Callback.h"
#include "engine/physics/BoxCollider.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/Widget.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

namespace engine::script {
class Function;
class Table;
}  // namespace engine::script

namespace client {

/// A control that shows one widget, which the subclass adds in buildShowItem(). The player can press the
/// control if it has a listener. Its colours are multiplied by the tint in PhpDefineData.
class SimpleComponent : public UIComponent {
public:
    using UIComponent::UIComponent;

    /// Called with the object that was pressed. Scripts pass a table and a function instead.
    using ClickFunction = engine::Callback<void(const SceneObject&)>;
    using Table = engine::script::Table;
    using Function = engine::script::Function;

    engine::Handle<engine::Widget> widget;

    using UIComponent::setParent;
    void setParent(const engine::Handle<engine::Transform>& transform) override;
    /// Must be called after a parent of this control has got another parent, which may be in another panel.
    void updateParent() const;

    engine::Pivot pivot() const { return _pivot; }
    virtual void pivot(engine::Pivot value);
    void alpha(float value);
    void SetDimensions(std::int32_t w, std::int32_t h) override;
    std::int32_t width() const override { return widget ? widget->width() : _w; }
    std::int32_t height() const override { return widget ? widget->height() : _h; }
    void setDepth(std::int32_t value) override;

    using UIComponent::color;
    void color(const engine::Colour& value) override;
    /// The colour 0xAARRGGBB as a decimal number, or "" for black. Only for labels.
    const std::string& colorStr() const { return _colorStr; }
    virtual void colorStr(const std::string& value);
    void setGray(bool becomesGray) override;

    bool mouseEnable() const { return _mouseEnable; }
    void mouseEnable(bool value);
    /// Makes sure that the control reacts to presses. Adding a listener does this, too.
    void checkListener();

    /// Adds a function that is called when the player presses the control. Adding it again changes nothing.
    void addClickFuntion(const ClickFunction& fun);
    void addClickFuntion(const Table& table, const Function& fun);
    void removeClickFuntion(const ClickFunction& fun) { std::erase(clickListeners.nativeCallbacks, fun); }
    void removeClickFuntion(const Table& table, const Function& fun);
    /// Adds a function that is called when the player lifts his finger, even outside the control.
    void addMouseUpFuntion(const ClickFunction& fun);
    void addMouseUpFuntion(const Table& table, const Function& fun);
    void removeMouseUpFuntion(const ClickFunction& fun) { std::erase(mouseUpListeners.nativeCallbacks, fun); }
    void removeMouseUpFuntion(const Table& table, const Function& fun);
    virtual void clearListener();
    void callUIItemClick() override;

    std::string clickSound = "UIClick";
    bool clickScale = true;  ///< the control grows a little while it is pressed

    virtual void setBoxClliderCenterOffset(float x, float y);
    /// Sets the size of the area that can be pressed, instead of the widget's. Call checkListener() first.
    virtual void setBoxClliderSize(float x, float y, float z);
    /// Whether a point in world coordinates lies in the area that can be pressed.
    bool checkBounds(const engine::Vector3& point) const;

    void doWhenGetOutPool() override;
    void doWhenReturnPool() override;

protected:
    virtual void onPress(engine::SceneObject& obj, bool pressed);
    virtual void resetzBoxPos();
    /// Updates the size and position of `box`, which must not be null.
    void updateCollider();

    static engine::Colour tinted(const engine::Colour& colour);

    engine::Handle<engine::EventListener> listener;
    engine::Handle<engine::BoxCollider> box;
    std::optional<engine::Vector3> _boxSize;
    float _alpha = 1;
    std::string _colorStr;

private:
    struct ClickListeners {
        std::vector<ClickFunction> nativeCallbacks;  ///< added without a Lua table
        std::vector<ClickFunction>
            scriptCallbacks;  ///< added with a Lua table, called after those in `nativeCallbacks`

        void call(const SceneObject& obj) const;
        void clear();
    };
    void addListener(std::vector<ClickFunction>& listeners, const ClickFunction& fun);

    void updatePressedScale(bool pressed) const;

    engine::Pivot _pivot = engine::Pivot::left;
    engine::Vector2 _boxCenterOffset;
    bool _mouseEnable = true;
    bool isPressed = false;
    ClickListeners clickListeners;
    ClickListeners mouseUpListeners;
};

/// The vector from the pivot of a rectangle to its middle. Its coordinates are truncated to integers.
engine::Vector2 offsetToCentre(engine::Pivot pivot, const engine::Vector2& size);
/// Converts the decimal form of a colour 0xAARRGGBB: "4294967295" is opaque white. "" is black.
engine::Colour colourFromText(const std::string& text);

}  // namespace client
