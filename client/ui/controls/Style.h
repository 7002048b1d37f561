#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace client {

/// The sprites of one style. A button has two, normal and pressed, and a check box has two, empty and ticked.
struct StyleStruct {
    std::string uiatlas;
    std::vector<std::string> spriteNames;
};

/// The styles of buttons and check boxes, by number.
class Style : public engine::Permanent {
public:
    static constexpr std::int32_t STYLE1 = 1;
    static constexpr std::int32_t STYLE2 = 2;

    static Style& getInstance();

    /// Throws an ArgumentError if there is no style with this number.
    const StyleStruct& getStyleSkin(std::int32_t number) const;
    /// Adds or replaces a style. Its sprites are in "commonAtlas", unless setStyleUIAtlas() changes that.
    void addStyle(std::int32_t number, std::vector<std::string> spriteNames);
    void setStyleUIAtlas(std::int32_t number, const std::string& atlas);

private:
    Style() = default;

    std::map<std::int32_t, StyleStruct> styles{
        {STYLE1, {"commonAtlas3", {"ui_common_huanganniu", "ui_common_zhihui"}}},
        {STYLE2, {"commonAtlas3", {"ui_common_xiaogou2", "ui_common_xiaogou"}}}};
};

}  // namespace client
