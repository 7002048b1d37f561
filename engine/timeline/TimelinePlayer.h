#pragma once

#include "engine/scene/Component.h"
#include "engine/timeline/Timeline.h"

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

namespace engine {

/// Plays a Timeline on game time. In each frame it runs after the animators. README.md describes the order of
/// the calls.
///
///     auto& player = object.add<TimelinePlayer>();
///     player.timeline(bundle->find<Timeline>("gate"));
///     player.bind(player.timeline()->outputs[0].source, gate);
///     player.play();
///
/// All functions may be called at any time, even by the clips that are playing. A call that makes no sense at
/// that time does nothing. While the player's object is hidden, its time stands still. When the player stops,
/// the objects keep the state that they have. Main thread only.
class TimelinePlayer final : public Component {
public:
    /// Setting a timeline stops the player, even if it is the timeline that the player already has.
    const Handle<Timeline>& timeline() const { return ownTimeline; }
    void timeline(const Handle<Timeline>& timeline);

    /// If true, the player starts as soon as its object is shown.
    bool playsOnAwake = true;
    /// If true, the timeline stays at its last frame, and CustomClips that last until then aren't stopped.
    /// Otherwise the TimelinePlayer stops at the end.
    bool holdsEnd = false;

    /// Binds an object to a track by the track's name. Used in scene files; code calls bind().
    struct Binding {
        std::string trackName;
        Handle<SceneObject> object;
    };
    std::vector<Binding> bindings;
    /// Binds an object to the track `source`. Timeline::outputs lists the tracks. This overrides `bindings`,
    /// and takes effect when the timeline starts the next time. The object may also be a component or, for
    /// CustomClips, anything else that they expect.
    void bind(const Handle<Tracked>& source, const Handle<Tracked>& object);
    Handle<Tracked> findBoundObject(const Handle<Tracked>& source) const;

    /// Objects that CustomClips look up by name.
    void namedObject(std::string name, const Handle<Tracked>& object) {
        namedObjects[std::move(name)] = object;
    }
    Handle<Tracked> namedObject(std::string_view name) const;

    /// Starts at time(). If the timeline is paused, it resumes.
    void play();
    void pause();
    void resume();
    /// Stops the timeline, and sets time() to 0.
    void stop();

    /// True if a frame has been shown since play(). False after the player has stopped.
    bool hasBegun() const;
    /// The current time in seconds. After a new time is set, the next frame continues from there. CustomClips
    /// and sounds between the old and the new time are skipped.
    double time() const { return currentTime; }
    void time(double seconds);
    double duration() const { return ownTimeline ? ownTimeline->duration() : 0; }

protected:
    void onEnabled() override;
    void onDisabled() override;
    void onDestroyed() override { stop(); }

private:
    friend class TimelineUpdater;
    struct PlayedClip;
    struct Playback;
    enum class State : std::uint8_t { stopped, playing, paused };

    void preparePlayback(Playback& newPlayback);
    void requestUpdates();
    bool isAdvancing() const;
    bool needsUpdates() const;
    void advance(double seconds);
    /// False if a called function has paused, stopped, hidden or destroyed this TimelinePlayer. Then the rest
    /// of the frame is skipped.
    bool canContinue() const { return !isInterrupted && isLive() && ownTimeline; }

    void showTracks(Playback& currentPlayback, double time);
    /// Called if `hasJumped` is true: stops the clips that don't play at the current time.
    void jump(Playback& currentPlayback);
    /// Advances to the time `end`, and stops the clips that end at this time.
    void advanceToClipEnd(Playback& currentPlayback, double end);
    /// Starts the clips whose start isn't after `latestStart`, and calls all clips that play.
    void playClips(Playback& currentPlayback, double time, double latestStart);
    void stopAllClips(Playback& stoppedPlayback, double time);

    Handle<Timeline> ownTimeline;
    std::unordered_map<Handle<Tracked>, Handle<Tracked>> boundObjects;
    std::map<std::string, Handle<Tracked>, std::less<>> namedObjects;

    State state = State::stopped;
    std::shared_ptr<Playback> playback;  ///< null while the timeline is stopped
    double currentTime = 0;
    bool mustShowFrame = false;  ///< the next frame must be shown, even if the timeline is at its end
    bool hasJumped = false;      ///< since the last frame, the timeline has started or got a new time
    bool isInterrupted = false;  ///< pause() or stop() was called during this frame
    bool isInUpdateList = false;
};

}  // namespace engine
