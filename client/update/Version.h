#pragma once

#include "client/core/MsgUtil.h"
#include "client/core/ProgramVersion.h"
#include "engine/core/Shared.h"

#include <cstdint>
#include <memory>
#include <string>

namespace engine {
class WebRequest;
}

namespace client {

/// The version of this program. Also checks whether the server has published newer content since the client
/// has updated its content. Main thread only.
class Version : public engine::Permanent, public ProgramVersion {
public:
    static Version& GetInstance();

    /// Asks the player to restart if there is newer content. If the server's version can't be read, asks him
    /// to try again, and quits after the fourth failure. Does nothing if this run of the client hasn't
    /// updated the content.
    void CheckResVersionNeedUpdate();
    /// Returns true if the content server has answered the latest check.
    bool hasServerAnswered() const;

private:
    Version() = default;

    void loadWebVersionFile();
    void pollVersionRequest(float elapsed);
    void onWebVersionLoaded(const std::string& versionStr);
    void onWebVersionLoadError2();
    void RestartToUpdate(const engine::Value& box);

    std::shared_ptr<engine::WebRequest> request;
    std::int32_t errorTime = 0;  // failures in a row
};

}  // namespace client
