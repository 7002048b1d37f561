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

/// The version of the program itself, and a look for content that was published after the update. Main thread
/// only.
class Version : public engine::Permanent, public ProgramVersion {
public:
    static Version& GetInstance();

    /// Asks the player to restart when there is newer content. Does nothing where nothing is updated.
    void CheckResVersionNeedUpdate();
    /// Whether the content server has answered the latest look.
    bool isAnswered() const;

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
