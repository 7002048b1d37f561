#pragma once

#include "client/core/MsgUtil.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class WebRequest;
}

namespace client {

/// The version of the program itself, and a late look whether new content was published since the update.
/// Main thread only.
class Version : public engine::Permanent {
public:
    static constexpr std::int64_t PROGRAM_VERSION = 202208050001;
    static inline std::string SHOW_VERSION = "1.0.1.1";
    static constexpr std::int32_t SHOW_VERSION_NUM = 1011;

    static Version& GetInstance();

    /// With newer content the player is asked to restart. Where nothing is updated this does nothing.
    void CheckResVersionNeedUpdate();

private:
    Version() = default;

    void loadWebVersionFile();
    void onAnswer(float elapsed);
    void onWebVersionLoaded(const std::string& versionStr);
    void onWebVersionLoadError2();
    void RestartToUpdate(const engine::Value& o);

    std::shared_ptr<engine::WebRequest> request;
    std::int32_t errorTime = 0;  // failures in a row
};

}  // namespace client
