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

/// Plays a timeline, on game time, after the animators of each frame. README.md tells in which order.
///
///     auto& player = object.add<TimelinePlayer>();
///     player.timeline(bundle->find<Timeline>("gate"));
///     player.bind(player.timeline()->outputs[0].source, gate);
///     player.play();
///
/// All functions may be called at any time, also by the clips that are playing. A call that makes no sense at
/// that time does nothing. The player stands still while its object is hidden. However it ends, all objects
/// stay as they last stood. Main thread only.
class TimelinePlayer final : public Component {
public:
    /// Setting a timeline stops the player, even if it is the same one again.
    const Handle<Timeline>& timeline() const { return ownTimeline; }
    void timeline(const Handle<Timeline>& timeline);

    /// Begins as soon as its object is shown.
    bool playsOnAwake = true;
    /// At its end the player stays in the last frame, with all clips that play there. Otherwise it stops.
    bool holdsEnd = false;

    /// The object on which the track of this name plays. For content.
    struct Binding {
        std::string track;
        Handle<SceneObject> object;
    };
    std::vector<Binding> bindings;
    /// The same in code, which overrides content. The object may also be a component, or whatever clips of
    /// the game's own ask for. Takes effect when the player next begins.
    void bind(const Handle<Tracked>& source, const Handle<Tracked>& object);
    Handle<Tracked> boundTo(const Handle<Tracked>& source) const;

    /// Objects that clips of the game's own look up by name.
    void reference(std::string name, const Handle<Tracked>& object) { references[std::move(name)] = object; }
    Handle<Tracked> reference(std::string_view name) const;

    /// Begins at time(). A player that is paused goes on.
    void play();
    void pause();
    void resume();
    /// Also sets the time to 0.
    void stop();

    /// True if a frame has been shown since play().
    bool hasBegun() const;
    /// In seconds. After a new time is set, the next frame goes on from there. Clips that were jumped over
    /// are never played.
    double time() const { return now; }
    void time(double seconds);
    double duration() const { return ownTimeline ? ownTimeline->duration() : 0; }

protected:
    void onEnabled() override;
    void onDisabled() override;
    void onDestroyed() override { stop(); }

private:
    friend class TimelineStep;
    struct Node;
    struct Graph;
    enum class State : std::uint8_t { stopped, playing, paused };

    void build(Graph& graph);
    void awaitFrames();
    bool isMoving() const;
    bool needsFrames() const;
    void advance(double seconds);
    /// False if a called function has paused, stopped, hidden or destroyed the player. The rest of the frame
    /// is skipped then.
    bool goesOn() const { return !isInterrupted && isLive() && ownTimeline; }

    void showTracks(Graph& graph, double time);
    /// After a jump in time: stops the clips that don't play there.
    void jump(Graph& graph);
    /// Moves on to a time at which clips end, and stops them.
    void endClips(Graph& graph, double end);
    void playClips(Graph& graph, double time, double latestStart);
    void stopClips(Graph& graph, double time);

    Handle<Timeline> ownTimeline;
    std::unordered_map<Handle<Tracked>, Handle<Tracked>> bound;
    std::map<std::string, Handle<Tracked>, std::less<>> references;

    State state = State::stopped;
    std::shared_ptr<Graph> graph;  ///< null while it is stopped
    double now = 0;
    bool isFresh = false;        ///< the next frame must be shown, even if the time is at the end
    bool hasJumped = false;      ///< since the last frame
    bool isInterrupted = false;  ///< in this frame, by a pause or an end
    bool isListed = false;
};

}  // namespace engine
