#pragma once

#include "client/core/FrameTimerManager.h"
#include "engine/core/Callback.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

namespace engine {
class Volume;
}

namespace client {

/// Fades the picture to black before the player enters another room of the main hall, and fades it in again
/// afterwards. A new fade replaces the running one. Main thread only.
class RoomManager : public engine::Permanent {
public:
    static RoomManager& getInstance();

    // Both fades take a third of a second and then call `callback`. If the picture can't be darkened,
    // `callback` is called at once.
    void PlayChangeRoomFadeBlackEff(const engine::VoidCallback& callback);
    void PlayChangeRoomFadeWhiteEff(const engine::VoidCallback& callback = {});
    /// Ends the running fade and shows the picture at once, without a callback.
    void stop();

private:
    RoomManager() = default;
    bool InitVignette();
    void fade(const char* timerName, float initialBrightness, const TimeFrameItem::OnTick0& onTick,
              const engine::VoidCallback& callback);
    void darken(float elapsed);
    void brighten(float elapsed);
    void setBrightness(float brightness);
    void end();

    engine::Handle<engine::Volume> vignetteVolume;
    float brightness = 1;
    engine::VoidCallback fadeCallback;
};

}  // namespace client
