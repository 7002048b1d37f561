#pragma once

#include "engine/core/Json.h"
#include "engine/core/Shared.h"
#include "engine/math/Colour.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Settings that the operator can change at the centre server, without a new client. The only record is in
/// PlayerData. If an answer lacks a setting, or has nonsense in its place, the old value stays; only a wrong
/// colour becomes white.
class PhpDefineData : public engine::Permanent {
public:
    /// Resets most settings to the values that hold until the server sends others. On Windows, it also loads
    /// the pictures of the loading screen, which then stay in memory.
    void initDefaultData();

    /// A text that is no JSON object changes nothing.
    void decodeFromServer(const std::string& text);

    bool bPhpDataInit = false;  ///< an answer has come
    bool bResPathInit = false;  ///< the server has said where the resources lie
    bool bTishenServer = true;  ///< false when the last answer was an empty object
    std::string tishenServerAesPw;

    /// Multiplies all sprites, pictures and labels.
    const engine::Colour& color() const { return _color; }
    /// "FF8000"; white for anything else.
    void setColorStr(const std::string& text);
    // For the colours of sprites and pictures. They count only while no_func_open_tips is 1.
    std::int32_t hue = 0;
    float saturation = 1;
    float bright = 1;
    /// 1: the player isn't told that a function is still closed (errors 1048, 1055 and 1056).
    std::int32_t no_func_open_tips = 0;

    // Pictures below "/images/loading/".
    std::string game_name_bg = "ui_notice_logo.png";
    std::string login_bg = "ui_notice_bj.png";                  ///< behind the server selection
    std::string sdk_login_bg = "ui_blackbg.png";                ///< the same with a platform SDK
    std::vector<std::string> loading_screens = usualScreens();  ///< one of them while a scene loads

    /// Which replacements of file names the table "ios_replace" gives; 0 none.
    std::int32_t config_replace = 0;

    std::int32_t recharge_style = 0;
    std::vector<std::int32_t> recharge_items;
    std::string getRechargeItemsStr() const;  ///< "6_30_68"

private:
    static std::vector<std::string> usualScreens();
    void apply(const engine::Json& settings);

    engine::Colour _color{1, 1, 1, 1};
};

}  // namespace client
