#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <optional>

namespace client {

/// The keys that developers have on a desktop. It lies beside the error log.
///
///     F1   the button of the log window          F7   the window of all entrances
///     F2   the debug window                      F8   the error log records or rests
///     F4   forgets the last login                F10  back to the login
///     F5   heartbeats count as unanswered        F11  the line breaks
///     F6   counts of textures
///
/// With bOpen also A, D, W, S and the arrows, which move the camera, C for its state, Q and E to enter and
/// leave a scene, and 1 to 3 for careers.
class KeyBoardEvent final : public engine::Component {
public:
    bool bOpen = false;

protected:
    void onDeveloperWindow(std::optional<engine::Key> pressed) override;

private:
    void onWorldKey(engine::Key key);
    void onToolKey(engine::Key key);
    void onMove(float elapsed);
    void onStreamingWait(float elapsed);

    bool bRegisterTimer = false;  ///< the camera moves
    std::int32_t moveStep = 0;    ///< presses since it began to
    engine::Vector3 position{};   ///< where to
    bool bOutLog = true;
};

}  // namespace client
