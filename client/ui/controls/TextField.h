#pragma once

#include "client/ui/controls/SimpleComponent.h"
#include "engine/ui/Label.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Called with the address of the link that was pressed.
using TextFieldUrlClickFun = engine::Callback<void(const std::string&)>;

/// A control that shows a text with mark-up. Colours are texts that colourFromText() can convert.
class TextField : public SimpleComponent {
public:
    explicit TextField(const SceneObject& parent);

    const std::string& text() const { return _text; }
    void text(const std::string& value);
    std::int32_t fontSize() const { return _fontSize; }
    void fontSize(std::int32_t value);
    void fontStyle(engine::Label::FontStyle value);
    void overflowMethod(engine::Label::Overflow value);
    /// 0 means no limit.
    void maxLineCount(std::int32_t value);
    float spacingX() const { return _spacing.x; }
    void spacingX(float value);
    float spacingY() const { return _spacing.y; }
    void spacingY(float value);
    /// Aligns the text: 1 left, 2 centre, 3 right, 4 justified, any other number like the pivot.
    void alignment(std::int32_t value);

    /// The number of one of four fonts. 0 is the font of fontName(), and the other three are fixed.
    std::int32_t fontType() const { return _fontType; }
    void fontType(std::int32_t value);
    /// The font for fontType() 0. An empty name is ignored. If fontType() isn't 0, the label shows a new font
    /// only until its next update, for example with a new text.
    const std::string& fontName() const { return _fontName; }
    void fontName(const std::string& value);
    engine::Handle<engine::Font> currentFont() const;

    /// Sets the effect: 0 none, 1 shadow, 2 outline, 3 outline with square corners. Ignores other numbers.
    void effectStyle(std::int32_t value);
    void setEffectDistance(float x, float y);
    /// Sets the colour of the shadow or outline. "" is black.
    void effectColorStr(const std::string& value);
    /// 1 switches the colour gradient on, any other number switches it off.
    void applyGradient(std::int32_t value);
    /// In these two functions, "" is white.
    void gradientTop(const std::string& value);
    void gradientBottom(const std::string& value);

    /// Shows a text in one line. If it is wider than `maxWidth`, it is drawn smaller.
    void fitTextInWidth(const std::string& value, float maxWidth);

    /// The width and height that a text would have in this label.
    engine::Vector2 lastPrintedSize(const std::string& str) const;
    engine::Vector2 printedSize() const;
    /// Sets up engine::textMeasure for this label, for callers that measure texts themselves.
    void updateQuilText() const;
    engine::Vector2 localSize() const;

    /// Called when the player presses a link in the text. Adding the same function again changes nothing.
    void addUrlClickFuntion(const TextFieldUrlClickFun& callback);
    void addUrlClickFuntion(const Table& table, const Function& fun);
    void removeUrlClickFuntion(const TextFieldUrlClickFun& callback) { std::erase(urlClickCList, callback); }
    void removeUrlClickFuntion(const Table& table, const Function& fun);
    /// The address of the link under the pointer, or "".
    std::string getUrlByMousePos() const;

    bool dispathUIClickEvent = true;  ///< only scripts read this

    void clearListener() override;
    const engine::Class* getPoolType() const override { return &engine::Class::of<TextField>(); }
    void doWhenReturnPool() override;

protected:
    void buildShowItem() override;
    void resetzBoxPos() override;

private:
    void addUrlClickListener(std::vector<TextFieldUrlClickFun>& listeners,
                             const TextFieldUrlClickFun& callback);
    void onUrlClick(const SceneObject& target);
    void updateState();
    engine::Handle<engine::Label> label() const;

    std::string _text;
    engine::Label::FontStyle _fontStyle = engine::Label::FontStyle::normal;
    std::int32_t _fontSize = 20;
    engine::Label::Overflow _overflowMethod = engine::Label::Overflow::clamp;
    std::int32_t _maxLineCount = 0;
    engine::Vector2 _spacing;
    engine::Vector2 _effectDistance;
    std::int32_t _alignment = 0;
    std::string _fontName;
    std::int32_t _fontType = 0;
    std::vector<TextFieldUrlClickFun> urlClickCList;    ///< added without a Lua table
    std::vector<TextFieldUrlClickFun> urlClickLuaList;  ///< added with a Lua table, called after the others
};

}  // namespace client
