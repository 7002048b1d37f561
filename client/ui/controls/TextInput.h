#pragma once

#include "client/ui/controls/TextField.h"
#include "engine/ui/InputField.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// A line that the player writes. It has no widget of its own: a TextField in it shows the text. Of
/// setByteLenLimit(), setOnlyInputUint() and onValidate() only the latest call applies.
class TextInput : public SimpleComponent {
public:
    using SimpleComponent::SimpleComponent;
    /// Gets the text so far, the position and the character; answers what to insert there, 0 for nothing.
    using Validator = engine::Callback<char32_t(const std::string&, int, char32_t)>;

    /// Goes through the checks like typed text.
    void text(const std::string& value);
    std::string text() const { return input ? input->value() : std::string(); }
    /// Shown while nothing is written.
    void defaultText(const std::string& value);
    std::string defaultText() const { return input ? input->defaultText() : std::string(); }
    void StartInput() const;
    /// Gives it the focus, with the caret behind the last character.
    void onUpdateLabel();
    /// In UTF-16 units; with isByte those above U+00FE count 2.
    std::int32_t getInputLenth(bool isByte) const;

    void validation(engine::InputField::Check value);
    void onValidate(const Validator& value);
    /// In UTF-16 units; 0: none.
    void characterLimit(std::int32_t value);
    void maxBytes(std::int32_t /*value*/) {}  ///< scripts set it, but only setByteLenLimit() has an effect
    /// Limits the length that ChatUtil::getCheckLenth() counts. 0 removes any validator.
    void setByteLenLimit(std::int32_t limit);
    void setOnlyInputUint(bool on);

    /// Called with the text after each change. A new callback replaces the earlier one.
    void setLuaCallBackFuc(const Table& table, const Function& fun);
    /// Called with true when the input gains the focus, with false when it loses it.
    void setSelectLuaCallBackFuc(const Table& table, const Function& fun);

    // Settings of the label.
    void fontSize(std::int32_t value);
    void fontType(std::int32_t value) { textField->fontType(value); }
    void fontStyle(engine::Label::FontStyle value);
    void overflowMethod(engine::Label::Overflow value);
    void maxLineCount(std::int32_t value) { textField->maxLineCount(value); }
    void alignment(std::int32_t value) { textField->alignment(value); }
    void spacingX(std::int32_t value) { textField->spacingX(static_cast<float>(value)); }
    void spacingY(std::int32_t value) { textField->spacingY(static_cast<float>(value)); }
    void effectStyle(std::int32_t value) { textField->effectStyle(value); }
    void setEffectDistance(float x, float y) { textField->setEffectDistance(x, y); }
    virtual void effectColorStr(const std::string& value) { textField->effectColorStr(value); }
    std::int32_t textHeight() const { return textField->height(); }
    std::int32_t texWidth() const { return textField->width(); }

    using SimpleComponent::color;
    void color(const engine::Colour& value) override;
    using SimpleComponent::colorStr;
    void colorStr(const std::string& value) override;

    bool inputMouseEnable() const { return input && input->enabled(); }
    void inputMouseEnable(bool value);
    /// Moves the area that can be pressed, until the size or the pivot changes.
    void SetBoxCenter(float x, float y);

    using SimpleComponent::pivot;
    void pivot(engine::Pivot value) override;
    void SetDimensions(std::int32_t w, std::int32_t h) override;
    void setDepth(std::int32_t value) override;
    using SimpleComponent::setParent;
    void setParent(const engine::Handle<engine::Transform>& transform) override;

    void dispose() override;
    const engine::Class* getPoolType() const override { return &engine::Class::of<TextInput>(); }
    void doWhenGetOutPool() override;
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;

private:
    char32_t onChenkUint(const std::string& text, int position, char32_t character);
    char32_t onCheckByteLenth(const std::string& text, int position, char32_t character);
    void onInputChange();
    void onSelectChange(engine::SceneObject& object, bool selected);
    void delaySetCursor(float deltaTime);

    engine::Handle<engine::InputField> input;
    std::shared_ptr<TextField> textField;
    engine::Callback<void(const std::string&)> inputCallBackFuc;
    engine::Callback<void(bool)> inputSelectCallBackFuc;
    std::int32_t _limitLen = 0;
};

}  // namespace client
