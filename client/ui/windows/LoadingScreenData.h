#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>

namespace client {

/// What the loading screen is to show. There is only one such record: the window reads it at once. Main
/// thread only.
class LoadingScreenData : public engine::Shared {
public:
    static constexpr std::int32_t LOADING_CODE = 1;    ///< the check for a code patch
    static constexpr std::int32_t LOADING_RES = 2;     ///< a percentage that runs by itself
    static constexpr std::int32_t LOADING_NOR = 3;     ///< a scene, with tips
    static constexpr std::int32_t LOADING_NO_BG = 4;   ///< only scripts ask for this one
    static constexpr std::int32_t LOADING_CONFIG = 5;  ///< the first tables
    static constexpr std::int32_t LOADING_HOTFIX = 6;  ///< the real percentage, with a bar

    static std::shared_ptr<LoadingScreenData> getData(std::int64_t maxValue, std::int64_t curValue,
                                                      std::string str, std::int32_t type);

    /// Opens the loading screen, or updates the open one.
    static void show(std::int64_t maxValue, std::int64_t curValue, std::string str, std::int32_t type);
    static void hide();
    /// Scripts have shown the loading screen last. It stays until they close it or the town is there.
    static inline bool isShownByScripts = false;

    std::int64_t maxValue = 0;
    std::int64_t curValue = 0;
    std::string str;  ///< "{1}" becomes the real percentage
    std::int32_t type = LOADING_NOR;
};

}  // namespace client
