#pragma once

#include "engine/core/Json.h"
#include "engine/core/Shared.h"
#include "engine/math/Colour.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

/// Settings that the centre server sends, so that they can change without a new version of the client. The
/// only object of this class is in PlayerData. If an answer lacks a setting, or contains an invalid value,
/// the old value stays. Only an invalid colour becomes white.
class PhpDefineData : public engine::Permanent {
public:
    /// Resets most settings to their defaults. On Windows, it also loads the pictures of the loading screen,
    /// which then stay in memory.
    void initDefaultData();

    /// Applies the centre server's answer. A text that isn't a JSON object changes nothing.
    void decodeFromServer(const std::string& text);

    bool bPhpDataInit = false;  ///< true once the server has answered
    bool bResPathInit = false;  ///< only scripts set and read this
    bool bTishenServer = true;  ///< for scripts: false if the server's latest answer was an empty object
    std::string tishenServerAesPw;

    /// The colour by which all sprites, pictures and labels are multiplied.
    const engine::Colour& color() const { return _color; }
    /// Sets the colour from a text like "FF8000". Any other text sets white.
    void setColorStr(const std::string& text);
    // These adjust the colours of sprites and pictures, but only while no_func_open_tips is 1.
    std::int32_t hue = 0;
    float saturation = 1;
    float bright = 1;
    /// 1 has three effects: the three values above adjust the colours, the server selection has no button for
    /// the notice of the day, and the player gets no message when a feature is still locked (errors 1048,
    /// 1055 and 1056).
    std::int32_t no_func_open_tips = 0;

    // File names of pictures in the folder "/images/loading/".
    std::string game_name_bg = "ui_notice_logo.png";
    std::string login_bg = "ui_notice_bj.png";  ///< background of the server and role selection
    /// Background while an SDK logs the player in.
    std::string sdk_login_bg = "ui_blackbg.png";
    /// One of them is shown while a scene loads.
    std::vector<std::string> loading_screens = defaultLoadingPictures();

    /// Number of the game's edition. Some editions load other files for some tables, see
    /// IosReplaceConfigData. The default edition is 0.
    std::int32_t config_replace = 0;

    std::int32_t recharge_style = 0;
    std::vector<std::int32_t> recharge_items;
    std::string getRechargeItemsStr() const;  ///< the items as a text like "6_30_68"

private:
    static std::vector<std::string> defaultLoadingPictures();
    void apply(const engine::Json& settings);

    engine::Colour _color{1, 1, 1, 1};
};

}  // namespace client
