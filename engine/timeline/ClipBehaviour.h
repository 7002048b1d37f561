#pragma once

#include "engine/core/Shared.h"

namespace engine {

/// How far a clip has played.
struct ClipTime {
    double time = 0;  ///< seconds since the start of the clip
    double duration = 0;
    float weight = 1;  ///< always 1, because clips don't blend
};

/// What a CustomClip does while a TimelinePlayer plays it. The player calls these functions. Each of them may
/// pause, resume, stop or destroy the player, or set its time. Main thread only.
///
///     class Curtain final : public ClipBehaviour {
///         Handle<Widget> widget;
///         void onFrame(const ClipTime& clip) override { widget->alpha(clip.time / clip.duration); }
///         void onStopped(const ClipTime&) override { widget->object().shown(false); }
///     };
class ClipBehaviour : public Shared {
public:
    // Called on all clips when the TimelinePlayer starts, and after it has stopped. When it has stopped,
    // windows and assets may already be destroyed.
    virtual void onTimelineStarted() {}
    virtual void onTimelineStopped() {}
    /// onCreated() is the first function that is called on a clip, and onDestroyed() the last one.
    virtual void onCreated() {}
    virtual void onDestroyed() {}

    /// Called when the clip starts, and when the timeline resumes in the middle of the clip.
    virtual void onStarted(const ClipTime& /*clip*/) {}
    /// Called when the clip ends, and when the timeline is paused or stopped in the middle of the clip.
    virtual void onStopped(const ClipTime& /*clip*/) {}

    // Called in each frame in which the clip plays: onBeforeFrame() of all clips, then onFrame() of all.
    virtual void onBeforeFrame(const ClipTime& /*clip*/) {}
    virtual void onFrame(const ClipTime& /*clip*/) {}
};

}  // namespace engine
