#pragma once

#include "engine/core/Shared.h"

#include <cstdint>
#include <string>
#include <vector>

namespace client {

enum class LanTypeEnum : std::int32_t { China = 0 };

/// Information about the application and its device, and a few functions that every subsystem needs. Scripts
/// see more functions in this class, see CommonUtilBinding.cpp. Main thread only.
class CommonUtil : public engine::Permanent {
public:
    /// Frees what nobody uses any more: loaded files, see LoadManager::UnloadUnusedAssets(), and Lua objects.
    /// `async` has no effect.
    static void clearMemory(bool async, bool delNoUse, const std::vector<std::int32_t>& checkTypes,
                            bool removeAll);
    static void logError(const std::string& message);

    /// The battery level in percent. Only Android reports it; on other platforms, the result is 80.
    static float getBatteryLevel();

    static bool isApplePlatform();
    static bool isGooglePlatform64() { return false; }
    static bool bShowStartEff() { return false; }
    static bool IsChina() { return lanTypeEnum == LanTypeEnum::China; }
    static inline LanTypeEnum lanTypeEnum = LanTypeEnum::China;

    /// The MD5 of the text, as 32 lower-case hexadecimal digits.
    static std::string getMD5(const std::string& text);

    /// The application's data folder.
    static const std::string& resPath();
    /// Writes a report about the textures' memory to "textureInfo.txt" in resPath(), or on a phone in the
    /// persistent folder.
    static void showTextureInfo();
};

}  // namespace client
