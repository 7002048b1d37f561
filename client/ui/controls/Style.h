#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <map>
#include <string>
#include <vector>

namespace client {

/// The faces of buttons (free, pressed) and of check boxes (empty, ticked).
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

    /// An ArgumentError for a number without a style.
    const StyleStruct& getStyleSkin(std::int32_t number) const;
    /// In the atlas "commonAtlas", until setStyleUIAtlas() names another one.
    void addStyle(std::int32_t number, std::vector<std::string> spriteNames);
    void setStyleUIAtlas(std::int32_t number, const std::string& atlas);

private:
    Style() = default;

    std::map<std::int32_t, StyleStruct> styles{
        {STYLE1, {"commonAtlas3", {"ui_common_huanganniu", "ui_common_zhihui"}}},
        {STYLE2, {"commonAtlas3", {"ui_common_xiaogou2", "ui_common_xiaogou"}}}};
};

}  // namespace client
