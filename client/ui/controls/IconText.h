#pragma once

#include "client/ui/controls/TextField.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// A text with the icons of items in it, which stand there as "丨30103丨".
struct IconText {
    std::string content;
    std::string space;  ///< makes room for an icon, like a few blanks
    std::int32_t iconW = 0;
    std::int32_t iconH = 0;
    std::int32_t offsetY = 0;  ///< how much higher the icons are than the middle of their lines
    float iconScale = -1;      ///< -1: the icons have the size above; else their own size, scaled

    /// Controls that already lie on the label go back to their pools.
    void show(const std::shared_ptr<TextField>& label) const;
};

}  // namespace client
