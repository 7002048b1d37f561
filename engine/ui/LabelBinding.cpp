#include "engine/script/BoundClass.h"
#include "engine/script/CallbackConvert.h"
#include "engine/script/EngineBindings.h"
#include "engine/ui/LabelMembers.h"

namespace engine {

void bindLabel(const script::Module& module) {
    module.bindClass<Label, Widget>("Label")
        .members(labelMembers())
        .getter<&Label::printedSize>("printedSize")
        .method<&Label::linkAt>("linkAt");
}

void bindFontStyle(const script::Module& module) {
    module.bindEnumeration<Label::FontStyle>("FontStyle")
        .value("normal", Label::FontStyle::normal)
        .value("bold", Label::FontStyle::bold)
        .value("italic", Label::FontStyle::italic)
        .value("boldItalic", Label::FontStyle::boldItalic);
}

void bindLabelEffect(const script::Module& module) {
    module.bindEnumeration<Label::Effect>("Effect")
        .value("none", Label::Effect::none)
        .value("shadow", Label::Effect::shadow)
        .value("outline", Label::Effect::outline)
        .value("outline8", Label::Effect::outline8);
}

void bindLabelOverflow(const script::Module& module) {
    module.bindEnumeration<Label::Overflow>("Overflow")
        .value("shrink", Label::Overflow::shrink)
        .value("clamp", Label::Overflow::clamp)
        .value("resizeFreely", Label::Overflow::resizeFreely)
        .value("resizeHeight", Label::Overflow::resizeHeight);
}

void bindInputField(const script::Module& module) {
    module.bindClass<InputField, WidgetContainer>("InputField")
        .members(inputFieldMembers())
        .accessors<[](const InputField& field) { return field.value(); },
                   [](InputField& field, std::string_view text) { field.value(text); }>("value")
        .property<std::string, &InputField::defaultText, &InputField::defaultText>("defaultText")
        // The validator of a script receives and returns characters as numbers.
        .field<&InputField::validator>("validator")
        .method<&InputField::addChangeListener>("addChangeListener")
        .method<&InputField::removeChangeListener>("removeChangeListener")
        .property<bool, &InputField::isFocused, &InputField::isFocused>("isFocused")
        .property<int, &InputField::selectionStart, &InputField::selectionStart>("selectionStart")
        .property<int, &InputField::selectionEnd, &InputField::selectionEnd>("selectionEnd")
        .method<&InputField::start>("start");
}

void bindInputType(const script::Module& module) {
    module.bindEnumeration<InputField::InputType>("InputType")
        .value("standard", InputField::InputType::standard)
        .value("corrected", InputField::InputType::corrected)
        .value("password", InputField::InputType::password);
}

void bindInputCheck(const script::Module& module) {
    module.bindEnumeration<InputField::Check>("Check")
        .value("none", InputField::Check::none)
        .value("integer", InputField::Check::integer)
        .value("decimal", InputField::Check::decimal)
        .value("alphanumeric", InputField::Check::alphanumeric)
        .value("userName", InputField::Check::userName)
        .value("name", InputField::Check::name)
        .value("fileName", InputField::Check::fileName);
}

}  // namespace engine
