#pragma once

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// A button with a caption and perhaps an icon. The class Style defines its sprites. The background is the
/// part that the player presses.
class Button : public UIComponent {
public:
    using ClickFunction = SimpleComponent::ClickFunction;
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    using UIComponent::UIComponent;

    void setStyle(std::int32_t style);
    /// The text field that shows the caption, for settings that Button has no function for.
    const std::shared_ptr<TextField>& txt() const { return textField; }
    void label(const std::string& value);
    void fontSize(std::int32_t value);
    /// Shows an icon beside the caption. An empty atlas or sprite name removes the icon.
    void setIcon(const std::string& atlas, const std::string& sprite, float x, float y, float scale);

    /// A disabled button looks pressed and ignores presses.
    void setBtnEnable(bool enable);
    void setBtnMouseEnable(bool enable);
    /// Disables the button for this many seconds. The caption shows a countdown meanwhile.
    void setDisableTime(float seconds);
    void setClickScale(bool on) { bg->clickScale = on; }

    void addClickFuntion(const ClickFunction& fun) { bg->addClickFuntion(fun); }
    void removeClickFuntion(const ClickFunction& fun) { bg->removeClickFuntion(fun); }
    void addClickFuntion(const Table& table, const Function& fun) { bg->addClickFuntion(table, fun); }
    void removeClickFuntion(const Table& table, const Function& fun) { bg->removeClickFuntion(table, fun); }
    void addMouseUpFuntion(const Table& table, const Function& fun) { bg->addMouseUpFuntion(table, fun); }
    void removeMouseUpFuntion(const Table& table, const Function& fun) {
        bg->removeMouseUpFuntion(table, fun);
    }
    void callUIItemClick() override { bg->callUIItemClick(); }

    using UIComponent::name;
    /// Also gives this name to the background. Click listeners get the background's scene object, and
    /// recognise the button by its name.
    void name(const std::string& value) override;
    using UIComponent::setParent;
    void setParent(const engine::Handle<engine::Transform>& transform) override;
    void setDepth(std::int32_t value) override;
    void SetDimensions(std::int32_t w, std::int32_t h) override;
    std::int32_t width() const override { return bg->width(); }
    std::int32_t height() const override { return bg->height(); }
    using UIComponent::color;
    void color(const engine::Colour& value) override;
    void setGray(bool becomesGray) override;

    const engine::Class* getPoolType() const override { return &engine::Class::of<Button>(); }
    void doWhenGetOutPool() override;
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    enum class BackgroundSprite { normal, pressed };
    void showBackground(BackgroundSprite sprite);
    void setUpChildControls();
    void onDisTimer(float deltaTime);

    std::shared_ptr<TextField> textField;
    std::shared_ptr<AtlasImage> bg;
    std::shared_ptr<AtlasImage> icon;
    std::int32_t _style = 1;
    bool _btnEnable = true;
    std::string _label;
    double disabledUntil = 0;  ///< when the countdown of setDisableTime() ends, in real time
};

}  // namespace client
