#pragma once

#include "client/ui/controls/AtlasImage.h"
#include "client/ui/controls/TextField.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// Hears the new state of a check box.
using CheckBoxChange = engine::Callback<void(bool)>;

/// A box to tick, with a label to its right. A press on either changes the state.
class CheckBox : public UIComponent {
public:
    using Table = engine::script::Table;
    using Function = engine::script::Function;
    using UIComponent::UIComponent;

    bool selected() const { return _selected; }
    /// Tells nobody.
    void selected(bool value);
    void label(const std::string& value);
    void setStyle(std::int32_t style);
    /// Of the label while the box is ticked, from the next change on.
    void setSelectedTxtColor(const std::string& color);

    /// When the player changes the state; in place of an earlier one. That of the scripts also gets the
    /// content.
    void addBoxChange(const CheckBoxChange& fun) { _changeFun = fun; }
    void addBoxChange(const Table& table, const Function& fun);
    void setBoxEnable(bool value) { boxBg->mouseEnable(value); }

    void setBoxClliderSize(float x, float y, float z) { boxBg->setBoxClliderSize(x, y, z); }
    void setBoxClliderCenterOffset(float x, float y) { boxBg->setBoxClliderCenterOffset(x, y); }
    /// Makes what can be pressed fit box and label again.
    void resetBoxBg();

    const std::shared_ptr<TextField>& txt() const { return textField; }
    const std::shared_ptr<AtlasImage>& boxSprite() const { return box; }

    using UIComponent::setParent;
    void setParent(const engine::Handle<engine::Transform>& transform) override;
    void setDepth(std::int32_t value) override;
    void SetDimensions(std::int32_t w, std::int32_t h) override;
    using UIComponent::color;
    void color(const engine::Colour& value) override;
    void setGray(bool show) override;
    void callUIItemClick() override { onPressed(nullptr); }

    const engine::Class* getPoolType() const override { return &engine::Class::of<CheckBox>(); }
    void doWhenGetOutPool() override;
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    using LuaChange = engine::Callback<void(bool, const SceneObject&)>;
    void dress();
    void onPressed(const SceneObject& target);
    void onBoxLoaded(const SceneObject& /*target*/) { resetBoxBg(); }

    std::shared_ptr<TextField> textField;
    std::shared_ptr<AtlasImage> box;
    std::shared_ptr<AtlasImage> boxBg;  ///< nearly invisible, behind both
    std::int32_t _style = 2;
    std::string _label;
    bool _selected = false;
    CheckBoxChange _changeFun;
    LuaChange _changeLuaFun;
    std::string selectedTxtColor;
    std::string originTxtColor;
};

}  // namespace client
