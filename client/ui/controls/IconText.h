#pragma once

#include "client/ui/controls/TextField.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// A text with icons of items in it: "丨30103丨" in the text stands for the icon of item 30103.
struct IconText {
    std::string content;
    std::string space;  ///< text that leaves room for one icon, like a few blanks
    std::int32_t iconW = 0;
    std::int32_t iconH = 0;
    std::int32_t offsetY = 0;  ///< how much higher the icons are than the middle of their lines
    float iconScale = -1;      ///< -1: icons are iconW x iconH; otherwise their own size times this factor

    /// Shows the text and its icons on `label`. Controls that are already on the label return to their pools.
    void show(const std::shared_ptr<TextField>& label) const;
};

}  // namespace client
