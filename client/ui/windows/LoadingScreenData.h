#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// What the loading screen shows. getData() always changes and returns the same object. Main thread only.
class LoadingScreenData : public engine::Shared {
public:
    static constexpr std::int32_t LOADING_CODE = 1;    ///< while the client checks for new code
    static constexpr std::int32_t LOADING_RES = 2;     ///< a bar that fills again and again
    static constexpr std::int32_t LOADING_NOR = 3;     ///< while a scene loads; shows tips, too
    static constexpr std::int32_t LOADING_NO_BG = 4;   ///< without a background; only scripts use it
    static constexpr std::int32_t LOADING_CONFIG = 5;  ///< while the configuration tables are loaded
    static constexpr std::int32_t LOADING_HOTFIX = 6;  ///< a bar with the real progress

    static std::shared_ptr<LoadingScreenData> getData(std::int64_t maxValue, std::int64_t curValue,
                                                      std::string str, std::int32_t type);

    /// Opens the loading screen, or updates the open one.
    static void show(std::int64_t maxValue, std::int64_t curValue, std::string str, std::int32_t type);
    static void hide();
    /// True if a script was the last to open the loading screen. Then it stays until the scripts close it or
    /// the town is loaded.
    static inline bool isShownByScripts = false;

    std::int64_t maxValue = 0;
    std::int64_t curValue = 0;
    std::string str;  ///< only shown with LOADING_HOTFIX, which replaces "{1}" by the percentage
    std::int32_t type = LOADING_NOR;
};

}  // namespace client
