#pragma once

#include "client/core/FrameTimerManager.h"
#include "engine/core/Callback.h"
#include "engine/core/Handle.h"
#include "engine/core/Shared.h"

namespace engine {
class Volume;
}

namespace client {

/// Darkens the picture for as long as the player goes from one room of the main hall to the next, and brings
/// it back. A new fade takes the place of the one that runs. Main thread only.
class RoomManager : public engine::Permanent {
public:
    static RoomManager& getInstance();

    // Each takes a third of a second and then calls back; at once when the picture can't be darkened.
    /// When this calls back, the picture is black.
    void PlayChangeRoomFadeBlackEff(const engine::VoidCallback& cb);
    void PlayChangeRoomFadeWhiteEff(const engine::VoidCallback& cb = {});
    /// Brings the picture back at once, without a callback.
    void stop();

private:
    RoomManager() = default;
    bool InitVignette();
    void fade(const char* name, float brightness, const TimeFrameItem::OnTick0& step,
              const engine::VoidCallback& cb);
    void darken(float elapsed);
    void brighten(float elapsed);
    void shade(float brightness);
    void end();

    engine::Handle<engine::Volume> vignetteVolume;
    float brightness = 1;
    engine::VoidCallback done;
};

}  // namespace client
