#include "engine/physics/BoxCollider.h"
#include "engine/ui/EventCamera.h"
#include "engine/ui/EventListener.h"
#include "engine/ui/InputField.h"
#include "tests/engine/ui/UiTest.h"

namespace engine {
namespace {

class InputFieldTest : public UiTest {
protected:
    InputFieldTest() {
        label.size(200, 30);
        label.lineLimit(1);
        input.label = label;
        input.addChangeListener(listener);
        input.addChangeListener(listener);
    }

    void type(const std::string& characters) {
        Input::getInstance().reportTextInput(characters);
        runFrame();
    }
    void type(Key key) {
        Input::getInstance().reportKey(key);
        runFrame();
    }

    int changeCount = 0;
    const VoidCallback listener = [this] { ++changeCount; };
    InputField& input = makeObject("input", panel.object()).add<InputField>();
    Label& label = makeLabel(input.object(), "");
};

TEST_F(InputFieldTest, pressingAnInputFieldFocusesItForTyping) {
    input.object().add<BoxCollider>().size({200, 30, 0});
    input.defaultText("your name");
    input.defaultColour = {0.5f, 0.5f, 0.5f, 1};
    input.valueColour = {1, 0, 0, 1};
    type("x");
    EXPECT_EQ(input.value(), "") << "a field without the focus should ignore typed text";
    EXPECT_EQ(label.text(), "your name");
    EXPECT_EQ(label.colour(), input.defaultColour);

    press({400, 300});
    release({400, 300});
    EXPECT_TRUE(input.isFocused());
    EXPECT_TRUE(Input::getInstance().textInputArea) << "the screen keyboard should open";
    type("a中[b]");
    EXPECT_EQ(input.value(), "a中[b]");
    EXPECT_EQ(label.text(), "a中[b]") << "typed tags should be shown like other characters";
    EXPECT_EQ(label.colour(), input.valueColour);
    EXPECT_EQ(changeCount, 1);
    label.alignment(TextAlignment::right);
    runFrame();
    EXPECT_NEAR(Input::getInstance().textInputArea->x, 500, 1) << "the caret is behind the last character";

    press({10, 10});
    EXPECT_FALSE(input.isFocused());
    EXPECT_FALSE(Input::getInstance().textInputArea);
    type("x");
    EXPECT_EQ(input.value(), "a中[b]");
}

TEST_F(InputFieldTest, keysMoveTheCaretAndDeleteByWholeCharacters) {
    input.isFocused(true);
    type("a😀c");
    type(Key::left);
    type(Key::left);
    type("b");
    EXPECT_EQ(input.value(), "ab😀c");
    type(Key::remove);
    EXPECT_EQ(input.value(), "abc");
    type(Key::home);
    type(Key::remove);
    type(Key::end);
    type(Key::backspace);
    type(Key::backspace);
    type(Key::backspace);
    EXPECT_EQ(input.value(), "");

    for (const char* composedCharacter : {"👩‍👩‍👧", "e\u0301", "🇨🇳"}) {
        input.value(std::string("a") + composedCharacter);
        type(Key::left);
        EXPECT_EQ(input.selectionStart(), 1) << composedCharacter;
        type(Key::end);
        type(Key::backspace);
        EXPECT_EQ(input.value(), "a") << composedCharacter;
    }

    input.value("12345");
    input.selectionStart(1);
    input.selectionEnd(4);
    type("x");
    EXPECT_EQ(input.value(), "1x5");
    EXPECT_EQ(input.selectionStart(), 2);
    input.selectionEnd(99);
    EXPECT_EQ(input.selectionEnd(), 3);
    type(Key::enter);
    EXPECT_FALSE(input.isFocused());
}

TEST_F(InputFieldTest, textTypedAfterEnterGoesToTheNextField) {
    // Tested in both directions, because one of the fields is updated before the other one.
    InputField& otherInput = makeObject("second", panel.object()).add<InputField>();
    otherInput.label = makeLabel(otherInput.object(), "");
    for (InputField* const firstField : {&input, &otherInput}) {
        InputField* const nextField = firstField == &input ? &otherInput : &input;
        input.value("");
        otherInput.value("");
        EventListener::of(firstField->object()).focus = [&](SceneObject&, bool hasFocus) {
            if (!hasFocus) nextField->isFocused(true);
        };
        EventListener::of(nextField->object()).focus = nullptr;
        firstField->isFocused(true);
        runFrame();
        Input::getInstance().reportTextInput("name");
        Input::getInstance().reportKey(Key::enter);
        Input::getInstance().reportTextInput("word");
        runFrame();
        EXPECT_EQ(firstField->value(), "name");
        EXPECT_EQ(nextField->value(), "word");
        EXPECT_TRUE(nextField->isFocused());
        EXPECT_TRUE(Input::getInstance().textInputArea) << "the screen keyboard should stay open";

        EventListener::of(firstField->object()).focus = nullptr;
        Input::getInstance().composition = "zhong";
        firstField->isFocused(true);
        runFrame();
        EXPECT_EQ(nextField->value(), "wordzhong")
            << "text that is still being composed should stay in the field that loses the focus";
        EXPECT_EQ(firstField->value(), "name");
        EXPECT_EQ(Input::getInstance().composition, "");
        EXPECT_TRUE(Input::getInstance().textInputArea);
    }
}

TEST_F(InputFieldTest, typedAndAssignedTextsAreValidatedTheSameWay) {
    using Check = InputField::Check;
    struct {
        Check check;
        const char* enteredText;
        const char* acceptedText;
    } const cases[]{
        {Check::none, "a\n中 ", "a中 "},
        {Check::integer, "-1-2.3a", "-123"},
        {Check::decimal, "1.2.3", "1.23"},
        {Check::alphanumeric, "aB1_中", "aB1"},
        {Check::userName, "aB1_中", "ab1"},
        {Check::name, " Anne-  Marie 1中", "Anne-Marie 中"},
        {Check::fileName, "a/b\\c:d.txt", "abcd.txt"},
    };
    input.isFocused(true);
    for (const auto& [check, enteredText, acceptedText] : cases) {
        input.check = check;
        input.value("");
        input.value(enteredText);
        EXPECT_EQ(input.value(), acceptedText);
        input.value("");
        type(enteredText);
        EXPECT_EQ(input.value(), acceptedText);
    }

    input.value("");
    input.characterLimit = 3;
    input.validator = [](const std::string& text, int position, char32_t character) -> char32_t {
        return position == static_cast<int>(text.size()) && character != 'x' ? character + 1 : 0;
    };
    changeCount = 0;
    input.value("axbcd");
    EXPECT_EQ(input.value(), "bcd") << "the validator takes the place of the check";
    EXPECT_EQ(changeCount, 1);
    input.value("bcd");
    EXPECT_EQ(changeCount, 1) << "setting an equal value shouldn't call the listener";
    input.removeChangeListener(listener);
    input.value("");
    EXPECT_EQ(changeCount, 1);
}

TEST_F(InputFieldTest, anInputFieldHidesPasswordsAndShowsTheTextAroundTheCaret) {
    input.inputType = InputField::InputType::password;
    input.value("a中b");
    EXPECT_EQ(label.text(), "●●●");
    input.inputType = InputField::InputType::standard;
    input.isFocused(true);
    input.value("");
    std::string line;
    for (int i = 0; i < 50; ++i) line += std::to_string(i % 10);
    type(line);
    EXPECT_LT(label.text().size(), 30);
    EXPECT_TRUE(line.ends_with(label.text()));
    type(Key::home);
    EXPECT_TRUE(line.starts_with(label.text()));
    EXPECT_LE(label.printedSize().x, 200);
    Input::getInstance().composition = "zhong";
    runFrame();
    EXPECT_TRUE(label.text().starts_with("zhong0"));
    EXPECT_EQ(input.value(), line) << "the value shouldn't contain text that is still being composed";
    Input::getInstance().composition.clear();
    type(std::string(1'000'000, 'x'));
    EXPECT_EQ(input.value().size(), 10'000) << "the length of the value should be limited";
    EXPECT_LT(label.text().size(), 40);
    input.isFocused(false);
    runFrame();
    EXPECT_FALSE(Input::getInstance().textInputArea);
    input.isFocused(true);
    runFrame();
    input.object().destroy();
    runFrame();
    EXPECT_FALSE(Input::getInstance().textInputArea);
}

}  // namespace
}  // namespace engine
