#include "engine/timeline/TimelinePlayer.h"

#include "engine/app/Clock.h"
#include "engine/core/Log.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/ClipBehaviour.h"
#include "engine/timeline/PlayedTrack.h"

#include <algorithm>
#include <cmath>
#include <limits>

namespace engine {

/// A CustomClip while it is played.
struct TimelinePlayer::Node {
    enum class Stage { ahead, playing, over };

    std::string logName;  ///< the name of the clip, for the log
    std::shared_ptr<ClipBehaviour> behaviour;
    double start;
    double duration;
    /// When the clip is stopped. Infinite for a clip that lasts until the end of the timeline: such a clip is
    /// stopped together with the TimelinePlayer.
    double end;
    Stage stage = Stage::ahead;
    bool hasPlayedFrame = false;  ///< onFrame() was called since the clip has started

    bool isPlaying() const { return stage == Stage::playing; }
    bool covers(double time) const { return start <= time && time < end; }

    void call(void (ClipBehaviour::*hook)()) const {
        runGuarded(logName, [&] { (behaviour.get()->*hook)(); });
    }
    void call(void (ClipBehaviour::*hook)(const ClipTime&), double time) const {
        runGuarded(logName, [&] { (behaviour.get()->*hook)({time - start, duration}); });
    }
    /// Stops the clip. It can start again if its time isn't over, or if onFrame() wasn't called yet.
    void stop(double time) {
        stage = covers(time) || start >= time || !hasPlayedFrame ? Stage::ahead : Stage::over;
        call(&ClipBehaviour::onStopped, time);
    }
};

/// A copy of what the TimelinePlayer needs from its timeline, which may be destroyed while it is played.
struct TimelinePlayer::Graph {
    double end;
    bool hasBegun = false;
    std::vector<std::unique_ptr<PlayedTrack>> tracks;
    std::vector<Node> nodes;
};

class TimelineUpdater : public Permanent {
public:
    static TimelineUpdater& getInstance() {
        static TimelineUpdater& instance = *new TimelineUpdater;
        return instance;
    }

    void add(TimelinePlayer& player) {
        if (!std::exchange(player.isInUpdateList, true)) players.push_back(player);
    }

private:
    TimelineUpdater() {
        Frame::getInstance().addCallback(FrameMoment::timelines, {this, &TimelineUpdater::run});
    }

    void run() {
        std::erase_if(players, [](const Handle<TimelinePlayer>& player) {
            return !player || !(player->isInUpdateList = player->needsUpdates());
        });
        const double seconds = Clock::getInstance().frameSeconds();
        const std::size_t count =
            players.size();  // those that are added in this loop start in the next frame
        for (std::size_t i = 0; i < count; ++i)
            if (const Handle<TimelinePlayer> player = players[i]; player && player->needsUpdates())
                runGuarded("timeline", [&] { player->advance(seconds); });
    }

    std::vector<Handle<TimelinePlayer>> players;
};

void TimelinePlayer::timeline(const Handle<Timeline>& timeline) {
    stop();
    ownTimeline = timeline;
}

void TimelinePlayer::bind(const Handle<Tracked>& source, const Handle<Tracked>& object) {
    std::erase_if(boundObjects, [](const auto& binding) { return !binding.first; });
    boundObjects[source] = object;
}

Handle<Tracked> TimelinePlayer::findBoundObject(const Handle<Tracked>& source) const {
    if (const auto found = boundObjects.find(source); found != boundObjects.end()) return found->second;
    if (!ownTimeline || !source) return nullptr;
    for (const Timeline::Output& output : ownTimeline->outputs)
        for (const Binding& binding : bindings)
            if (output.source == source && output.trackName == binding.track) return binding.object;
    return nullptr;
}

Handle<Tracked> TimelinePlayer::namedObject(std::string_view name) const {
    const auto found = namedObjects.find(name);
    return found == namedObjects.end() ? nullptr : found->second;
}

void TimelinePlayer::play() {
    if (state == State::paused) return resume();
    if (state == State::playing || !ownTimeline || isDestroyed()) return;
    state = State::playing;
    mustShowFrame = hasJumped = true;
    requestUpdates();
    const auto startedGraph = graph = std::make_shared<Graph>();
    buildGraph(*startedGraph);
    for (const Node& node : startedGraph->nodes)
        if (graph == startedGraph) node.call(&ClipBehaviour::onTimelineStarted);
}

void TimelinePlayer::buildGraph(Graph& newGraph) {
    newGraph.end = ownTimeline->duration();
    for (const Timeline::Output& output : std::vector(ownTimeline->outputs)) {
        const auto* const track = dynamic_cast<TimelineTrack*>(output.source.get());
        if (!track) continue;
        if (auto playedTrack =
                PlayedTrack::make(*track, findBoundObject(output.source), object(), newGraph.end))
            newGraph.tracks.push_back(std::move(playedTrack));
        if (track->kind != TimelineTrack::Kind::custom) continue;
        for (const TimelineTrack::Clip& clip : track->clips) {
            Node node{
                .logName = "clip '" + clip.name + "'",
                .behaviour = nullptr,
                .start = clip.start(),
                .duration = clip.duration,
                .end = clip.end() < newGraph.end ? clip.end() : std::numeric_limits<double>::infinity()};
            runGuarded(node.logName,
                       [&] { node.behaviour = static_cast<CustomClip&>(*clip.asset).makeBehaviour(*this); });
            if (graph.get() != &newGraph) return;
            if (!node.behaviour) continue;
            newGraph.nodes.push_back(std::move(node));
            newGraph.nodes.back().call(&ClipBehaviour::onCreated);
            if (graph.get() != &newGraph) return;
        }
    }
}

void TimelinePlayer::pause() {
    if (state != State::playing) return;
    state = State::paused;
    isInterrupted = true;
    const std::shared_ptr<Graph> pausedGraph = graph;
    for (const auto& track : pausedGraph->tracks) track->pause();
    stopAllClips(*pausedGraph, currentTime);
}

void TimelinePlayer::resume() {
    if (state != State::paused) return;
    state = State::playing;
    mustShowFrame = true;
    requestUpdates();
    if (isLive())
        for (const auto& track : graph->tracks) track->resume();
}

void TimelinePlayer::stop() {
    const double time = std::exchange(currentTime, 0);
    if (state == State::stopped) return;
    state = State::stopped;
    isInterrupted = true;
    const std::shared_ptr<Graph> stoppedGraph = std::exchange(graph, nullptr);
    for (const auto& track : stoppedGraph->tracks) track->pause();
    stopAllClips(*stoppedGraph, time);
    for (const Node& node : stoppedGraph->nodes) node.call(&ClipBehaviour::onTimelineStopped);
    for (const Node& node : stoppedGraph->nodes) node.call(&ClipBehaviour::onDestroyed);
}

bool TimelinePlayer::hasBegun() const {
    return graph && graph->hasBegun;
}

void TimelinePlayer::time(double seconds) {
    if (!std::isfinite(seconds)) return;
    currentTime = seconds;
    mustShowFrame = hasJumped = true;
    requestUpdates();
}

void TimelinePlayer::onEnabled() {
    if (playsOnAwake && state == State::stopped) play();
    if (state != State::playing) return;
    for (const auto& track : graph->tracks) track->resume();
    requestUpdates();
}

void TimelinePlayer::onDisabled() {
    if (state == State::playing)
        for (const auto& track : graph->tracks) track->pause();
}

void TimelinePlayer::requestUpdates() {
    if (state != State::stopped) TimelineUpdater::getInstance().add(*this);
}

bool TimelinePlayer::isAdvancing() const {
    return state == State::playing && (mustShowFrame || currentTime < graph->end);
}

bool TimelinePlayer::needsUpdates() const {
    return isLive() && ownTimeline && graph &&
           (isAdvancing() || std::ranges::any_of(graph->tracks, [](const auto& track) {
                return track->competesWithAnimators();
            }));
}

void TimelinePlayer::advance(double seconds) {
    // This pointer keeps the playback alive, because a called function may stop the timeline.
    const std::shared_ptr<Graph> playedGraph = graph;
    if (!isAdvancing() || seconds <= 0) {
        for (const auto& track : playedGraph->tracks) track->rewritePose();
        return;
    }
    isInterrupted = mustShowFrame = false;
    // In the first frame, `seconds` isn't added to the time, because it may include the time for loading.
    const bool advancesTime = std::exchange(playedGraph->hasBegun, true);
    const double newTime = std::min(advancesTime ? currentTime + seconds : currentTime, playedGraph->end);
    if (std::exchange(hasJumped, false)) {
        currentTime = std::min(currentTime, playedGraph->end);
        jump(*playedGraph);
        if (!canContinue() || hasJumped) return;
    }
    // Several clips may end within one long frame. The timeline then moves from one end to the next, so that
    // no clip is skipped, and each clip can pause the timeline when it ends.
    while (true) {
        double end = std::numeric_limits<double>::infinity();
        for (const Node& node : playedGraph->nodes)
            if (node.stage != Node::Stage::over) end = std::min(end, node.end);
        if (end > newTime) break;
        advanceToClipEnd(*playedGraph, end);
        if (!canContinue() || hasJumped) return;
    }
    currentTime = newTime;
    showTracks(*playedGraph, newTime);
    playClips(*playedGraph, newTime, newTime);
    if (canContinue() && !hasJumped && newTime >= playedGraph->end && !holdsEnd) stop();
}

void TimelinePlayer::showTracks(Graph& playedGraph, double time) {
    for (const auto& track : playedGraph.tracks)
        if (canContinue()) track->show(time);
}

void TimelinePlayer::jump(Graph& playedGraph) {
    for (const auto& track : playedGraph.tracks) track->jump(currentTime);
    for (Node& node : playedGraph.nodes)
        if (!node.isPlaying())
            node.stage = node.covers(currentTime) || node.start >= currentTime ? Node::Stage::ahead
                                                                               : Node::Stage::over;
    for (Node& node : playedGraph.nodes)
        if (canContinue() && !hasJumped && node.isPlaying() && !node.covers(currentTime))
            node.stop(currentTime);
}

void TimelinePlayer::advanceToClipEnd(Graph& playedGraph, double end) {
    // A clip that begins at `end` doesn't start yet, because another clip that ends at this time may pause
    // the timeline.
    const double justBeforeEnd = std::nextafter(end, 0.0);
    currentTime = end;
    showTracks(playedGraph, justBeforeEnd);
    const auto wouldBeSkipped = [end](const Node& node) {
        return node.stage == Node::Stage::ahead && node.end <= end;
    };
    if (std::ranges::any_of(playedGraph.nodes, wouldBeSkipped)) playClips(playedGraph, end, justBeforeEnd);
    for (Node& node : playedGraph.nodes)
        if (canContinue() && !hasJumped && node.isPlaying() && node.end <= end) node.stop(end);
}

void TimelinePlayer::playClips(Graph& playedGraph, double time, double latestStart) {
    for (Node& node : playedGraph.nodes) {
        if (!canContinue() || node.stage != Node::Stage::ahead || node.start > latestStart) continue;
        node.stage = Node::Stage::playing;
        node.hasPlayedFrame = false;
        node.call(&ClipBehaviour::onStarted, time);
    }
    for (const Node& node : playedGraph.nodes)
        if (canContinue() && node.isPlaying()) node.call(&ClipBehaviour::onBeforeFrame, time);
    for (Node& node : playedGraph.nodes) {
        if (!canContinue() || !node.isPlaying()) continue;
        node.hasPlayedFrame = true;
        node.call(&ClipBehaviour::onFrame, time);
    }
}

void TimelinePlayer::stopAllClips(Graph& stoppedGraph, double time) {
    for (Node& node : stoppedGraph.nodes)
        if (node.isPlaying()) node.stop(time);
}

}  // namespace engine
