#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>

namespace client {

/// The data of one toast. Its colours are texts for colourFromText().
struct MsgStruct : engine::Shared {
    std::string msg;
    std::string bgStyle;  ///< a sprite of "commonAtlas" behind the text; "" for none
    std::int32_t showpos = 0;
    // These colours are only used with LEFT_BUTTOM_POS.
    std::string topColor;
    std::string bottomColor;
    std::string effectColor;
};

/// Shows toasts: short messages that rise, stay for a moment and fade out. The player needn't confirm them.
class OperateAlert : public engine::Permanent {
public:
    static constexpr std::int32_t LEFT_BUTTOM_POS = 1;
    static constexpr std::int32_t BOTTOM_POS = 2;

    static void show(const std::string& msg, const std::string& bg = "ui_common_black80",
                     std::int32_t pos = BOTTOM_POS);
    static void show(const std::string& msg, const std::string& bg, std::int32_t pos,
                     const std::string& topColor, const std::string& bottomColor,
                     const std::string& effectColor);
};

}  // namespace client
