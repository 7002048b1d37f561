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
/// All calls may come at any time, also from what it plays; those that don't fit do nothing. While its object
/// is hidden it stands still. However it ends, all stays as it last stood. Main thread only.
class TimelinePlayer final : public Component {
public:
    /// Another one, or the same again, stops it.
    const Handle<Timeline>& timeline() const { return ownTimeline; }
    void timeline(const Handle<Timeline>& timeline);

    /// As soon as it is shown.
    bool playsOnAwake = true;
    /// At the end the last frame stays, with all that happens in it. Otherwise it stops there.
    bool holdsEnd = false;

    /// What a track plays on, by its name. For content.
    struct Binding {
        std::string track;
        Handle<SceneObject> object;
    };
    std::vector<Binding> bindings;
    /// The same in code, which counts before content: an object or one of its components, or what clips of
    /// the game's own ask for. From the next beginning on.
    void bind(const Handle<Tracked>& source, const Handle<Tracked>& object);
    Handle<Tracked> boundTo(const Handle<Tracked>& source) const;

    /// Things that clips of the game's own know by a name.
    void reference(std::string name, const Handle<Tracked>& object) { references[std::move(name)] = object; }
    Handle<Tracked> reference(std::string_view name) const;

    /// From its time on. One that is paused goes on.
    void play();
    void pause();
    void resume();
    /// Its time is 0 then.
    void stop();

    /// Something of it has been shown since play().
    bool hasBegun() const;
    /// In seconds. From what is set the next frame goes on, and clips that were jumped over never happen.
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
    /// Whoever is called may have taken the rest of the frame away.
    bool goesOn() const { return !isInterrupted && isLive() && ownTimeline; }

    void showTracks(Graph& graph, double time);
    /// Leaves the clips around which the time has jumped.
    void jump(Graph& graph);
    /// Comes to a moment at which clips end.
    void endClips(Graph& graph, double end);
    void playClips(Graph& graph, double time, double latestStart);
    void stopClips(Graph& graph, double time);

    Handle<Timeline> ownTimeline;
    std::unordered_map<Handle<Tracked>, Handle<Tracked>> bound;
    std::map<std::string, Handle<Tracked>, std::less<>> references;

    State state = State::stopped;
    std::shared_ptr<Graph> graph;  ///< unless it is stopped
    double now = 0;
    bool isFresh = false;        ///< the next frame has something to show, also at the end
    bool hasJumped = false;      ///< since the last frame
    bool isInterrupted = false;  ///< in this frame, by a pause or an end
    bool isListed = false;
};

}  // namespace engine
