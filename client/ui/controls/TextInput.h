#pragma once

#include "client/ui/controls/TextField.h"
#include "engine/ui/InputField.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// An input field in which the player writes a text. It has no widget of its own, but contains a TextField
/// that shows the text. Of setByteLenLimit(), setOnlyInputUint() and onValidate(), only the latest call
/// applies.
class TextInput : public SimpleComponent {
public:
    using SimpleComponent::SimpleComponent;
    /// Checks each character that is written. Gets the text so far, the position and the new character, and
    /// returns the character to insert there, or 0 for none.
    using Validator = engine::Callback<char32_t(const std::string&, int, char32_t)>;

    /// Replaces the text. Each character is checked as if the player had typed it.
    void text(const std::string& value);
    std::string text() const { return input ? input->value() : std::string(); }
    /// A text that is shown while the input field is empty.
    void defaultText(const std::string& value);
    std::string defaultText() const { return input ? input->defaultText() : std::string(); }
    void StartInput() const;
    /// Gives the input field the focus, and moves the caret to the end of the text.
    void onUpdateLabel();
    /// The length of the text in UTF-16 units. With `countsBytes`, units above U+00FE count 2.
    std::int32_t getInputLenth(bool countsBytes) const;

    void validation(engine::InputField::Check value);
    void onValidate(const Validator& value);
    /// Limits the length of the text, in UTF-16 units. 0 leaves only the limit of all input fields, 10,000.
    void characterLimit(std::int32_t value);
    void maxBytes(std::int32_t /*value*/) {}  ///< does nothing, but scripts set it; see setByteLenLimit()
    /// Limits the length of the text as counted by ChatUtil::getCheckLenth(). 0 means no limit.
    void setByteLenLimit(std::int32_t limit);
    void setOnlyInputUint(bool isEnabled);

    /// Sets the function that is called with the text after each change.
    void setLuaCallBackFuc(const Table& table, const Function& fun);
    /// Sets a function that is called when the input field gains the focus (true) or loses it (false).
    void setSelectLuaCallBackFuc(const Table& table, const Function& fun);

    // Settings of the label that shows the text.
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
    /// Moves the area that can be pressed. A change of the size or the pivot moves it back.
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
    void onSelectChange(engine::SceneObject& object, bool isFocused);
    void delaySetCursor(float deltaTime);

    engine::Handle<engine::InputField> input;
    std::shared_ptr<TextField> textField;
    engine::Callback<void(const std::string&)> inputCallBackFuc;
    engine::Callback<void(bool)> inputSelectCallBackFuc;
    std::int32_t _limitLen = 0;
};

}  // namespace client
