#pragma once

#include "engine/core/Shared.h"
#include "engine/math/Colour.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// What the operator sets at the centre server. So far the defaults, for as much as is used.
struct PhpDefineData : engine::Permanent {
    engine::Colour color;  ///< multiplies all sprites, pictures and labels
    // Of sprites and pictures, while no_func_open_tips is 1.
    std::int32_t hue = 0;
    float saturation = 1;
    float bright = 1;

    /// Which replacements of file names the table "ios_replace" gives; 0 none.
    std::int32_t config_replace = 0;

    /// 1: the player isn't told that a function is still closed (errors 1048, 1055 and 1056).
    std::int32_t no_func_open_tips = 0;

    // Pictures below "/images/loading/": one of these behind the loading of a scene; behind the server selection, and the same with an SDK.
    std::vector<std::string> loading_screens{"loading1.jpg", "loading2.jpg", "loading3.jpg",
                                             "loading4.jpg", "loading5.jpg", "loading6.jpg",
                                             "loading7.jpg", "loading8.jpg", "loading9.jpg"};
    std::string login_bg = "ui_notice_bj.png";
    std::string sdk_login_bg = "ui_blackbg.png";
};

}  // namespace client
