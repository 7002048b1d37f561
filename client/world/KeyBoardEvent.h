#pragma once

#include "engine/math/Vector.h"
#include "engine/scene/Component.h"

#include <cstdint>
#include <optional>

namespace client {

/// Keys for developers on a desktop. This component must be on the same object as OutLog, the error log.
///
///     F1   shows or hides the log button         F7   toggles the window "Lua_AllEntranceWindow"
///     F2   toggles the debug window              F8   pauses the error log, or resumes it
///     F4   forgets the last login                F10  goes back to the login
///     F5   makes heartbeats count as unanswered  F11  breaks the connection
///     F6   logs the counts of textures
///
/// If bOpen is set, A, D, W, S and the arrows ask the scripts to move the camera, C shows its angles, Q and E
/// enter and leave a scene, and 1 to 3 choose a career.
class KeyBoardEvent final : public engine::Component {
public:
    bool bOpen = false;

protected:
    void onDeveloperWindow(std::optional<engine::Key> pressed) override;

private:
    void onGameKey(engine::Key key);
    void onFunctionKey(engine::Key key);
    void onMove(float elapsed);
    void stopUnloadingMipmaps(float elapsed);

    bool bRegisterTimer = false;  ///< the timer that moves the camera is running
    std::int32_t moveStep = 0;    ///< number of key presses since the camera began to move
    engine::Vector3 position{};   ///< the direction of the movement
    bool bOutLog = true;
};

}  // namespace client
