#pragma once

#include "engine/core/Members.h"
#include "engine/ui/Font.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"

namespace engine {

consteval auto labelMembers() {
    return Members<Label>()
        .property<std::string, &Label::text, &Label::text>("text")
        .property<bool, &Label::hasMarks, &Label::hasMarks>("hasMarks")
        .property<Handle<Font>, &Label::font, &Label::font>("font")
        .property<int, &Label::fontSize, &Label::fontSize>("fontSize")
        .property<Label::FontStyle, &Label::fontStyle, &Label::fontStyle>("fontStyle")
        .property<Label::Overflow, &Label::overflow, &Label::overflow>("overflow")
        .property<int, &Label::lineLimit, &Label::lineLimit>("lineLimit")
        .property<Vector2, &Label::spacing, &Label::spacing>("spacing")
        .property<TextAlignment, &Label::alignment, &Label::alignment>("alignment")
        .property<Label::Effect, &Label::effect, &Label::effect>("effect")
        .property<Colour, &Label::effectColour, &Label::effectColour>("effectColour")
        .property<Vector2, &Label::effectDistance, &Label::effectDistance>("effectDistance")
        .property<bool, &Label::hasGradient, &Label::hasGradient>("hasGradient")
        .property<Colour, &Label::gradientTop, &Label::gradientTop>("gradientTop")
        .property<Colour, &Label::gradientBottom, &Label::gradientBottom>("gradientBottom")
        .field<&Label::keepsCrisp>("keepsCrisp");
}

consteval auto inputFieldMembers() {
    return Members<InputField>()
        .field<&InputField::label>("label")
        .field<&InputField::valueColour>("valueColour")
        .field<&InputField::defaultColour>("defaultColour")
        .field<&InputField::inputType>("inputType")
        .field<&InputField::characterLimit>("characterLimit")
        .field<&InputField::check>("check")
        .field<&InputField::selectionColour>("selectionColour");
}

}  // namespace engine
