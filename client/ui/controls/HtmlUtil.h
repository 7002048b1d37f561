#pragma once

#include "engine/core/Shared.h"
#include "engine/ui/Label.h"

#include <string>

namespace client {

/// Adds mark-up to the texts of labels. A colour in a text consists of six hexadecimal digits.
class HtmlUtil : public engine::Permanent {
public:
    static constexpr const char* tipProNameColor = "00ff00";
    static constexpr const char* tipProValueColor = "609bfd";
    static constexpr engine::Colour fontBule{4 / 255.0f, 77 / 255.0f, 131 / 255.0f, 1};
    static constexpr engine::Colour fontDefaultBlack = fontBule;
    static constexpr const char* black = "044d83";
    static constexpr const char* blue = "044dff";
    static constexpr const char* gray = "7D7D7D";

    static std::string Color(const std::string& str, const std::string& color) {
        return "[" + color + "]" + str + "[-]";
    }
    static std::string blod(const std::string& str) { return "[b]" + str + "[/b]"; }
    static void addBuleColor(engine::Label& label) { label.colour(fontBule); }
};

}  // namespace client
