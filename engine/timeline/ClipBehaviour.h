#pragma once

#include "engine/core/Shared.h"

namespace engine {

/// Where a clip stands. A behaviour may keep a copy.
struct ClipTime {
    double time = 0;  ///< seconds since its start
    double duration = 0;
    float weight = 1;  ///< from 0 to 1; clips don't blend, so each counts fully
};

/// What a clip of the game's own does while a player plays it. The player calls these functions; each may
/// pause, resume, stop or destroy the player, or set its time. Main thread only.
///
///     class Curtain final : public ClipBehaviour {
///         void onProcess(const ClipTime& clip) override { curtain.alpha(clip.time / clip.duration); }
///         void onStopped(const ClipTime&) override { curtain.shown(false); }
///     };
class ClipBehaviour : public Shared {
public:
    // The player begins, with all of its clips, and ends. By then windows and assets may be gone.
    virtual void onGraphStarted() {}
    virtual void onGraphStopped() {}
    /// Before and after all else.
    virtual void onCreated() {}
    virtual void onDestroyed() {}

    /// Its time has come, or the player goes on in the middle of it.
    virtual void onStarted(const ClipTime& /*clip*/) {}
    /// Its time is over, or the player pauses or stops.
    virtual void onStopped(const ClipTime& /*clip*/) {}

    // In each frame in which it plays: first all clips prepare, then all do what they do.
    virtual void onPrepare(const ClipTime& /*clip*/) {}
    virtual void onProcess(const ClipTime& /*clip*/) {}
};

}  // namespace engine
