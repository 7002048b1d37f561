#pragma once

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// Called with the new state of a check box.
using CheckBoxChange = engine::Callback<void(bool)>;

/// A check box with a label to its right. A press on the box or on the label changes the state.
class CheckBox : public UIComponent {
public:
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    using UIComponent::UIComponent;

    bool selected() const { return _selected; }
    /// Changes the state without calling the functions of addBoxChange().
    void selected(bool value);
    void label(const std::string& value);
    void setStyle(std::int32_t style);
    /// Sets the label's colour for the ticked state. It takes effect with the next change of the state.
    void setSelectedTxtColor(const std::string& color);

    /// Sets the function that is called when the player changes the state. A function that is given with a
    /// table is set separately, and also gets the scene object of the check box.
    void addBoxChange(const CheckBoxChange& fun) { _changeFun = fun; }
    void addBoxChange(const Table& table, const Function& fun);
    void setBoxEnable(bool value) { boxBg->mouseEnable(value); }

    void setBoxClliderSize(float x, float y, float z) { boxBg->setBoxClliderSize(x, y, z); }
    void setBoxClliderCenterOffset(float x, float y) { boxBg->setBoxClliderCenterOffset(x, y); }
    /// Fits the area that can be pressed to the box and its label.
    void resetBoxBg();

    const std::shared_ptr<TextField>& txt() const { return textField; }
    const std::shared_ptr<AtlasImage>& boxSprite() const { return box; }

    using UIComponent::setParent;
    void setParent(const engine::Handle<engine::Transform>& transform) override;
    void setDepth(std::int32_t value) override;
    void SetDimensions(std::int32_t w, std::int32_t h) override;
    using UIComponent::color;
    void color(const engine::Colour& value) override;
    void setGray(bool becomesGray) override;
    void callUIItemClick() override { onPressed(nullptr); }

    const engine::Class* getPoolType() const override { return &engine::Class::of<CheckBox>(); }
    void doWhenGetOutPool() override;
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    using LuaChangeFunction = engine::Callback<void(bool, const SceneObject&)>;
    void setUpChildControls();
    void onPressed(const SceneObject& target);
    void onBoxLoaded(const SceneObject& /*target*/) { resetBoxBg(); }

    std::shared_ptr<TextField> textField;
    std::shared_ptr<AtlasImage> box;
    std::shared_ptr<AtlasImage> boxBg;  ///< nearly invisible background that receives the presses
    std::int32_t _style = 2;
    std::string _label;
    bool _selected = false;
    CheckBoxChange _changeFun;
    LuaChangeFunction _changeLuaFun;
    std::string selectedTxtColor;
    std::string originTxtColor;
};

}  // namespace client
