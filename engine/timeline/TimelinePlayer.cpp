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
struct TimelinePlayer::PlayedClip {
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
struct TimelinePlayer::Playback {
    double end;
    bool hasBegun = false;
    std::vector<std::unique_ptr<PlayedTrack>> tracks;
    std::vector<PlayedClip> clips;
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
            if (output.source == source && output.trackName == binding.trackName) return binding.object;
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
    const auto startedPlayback = playback = std::make_shared<Playback>();
    preparePlayback(*startedPlayback);
    for (const PlayedClip& clip : startedPlayback->clips)
        if (playback == startedPlayback) clip.call(&ClipBehaviour::onTimelineStarted);
}

void TimelinePlayer::preparePlayback(Playback& newPlayback) {
    newPlayback.end = ownTimeline->duration();
    for (const Timeline::Output& output : std::vector(ownTimeline->outputs)) {
        const auto* const track = dynamic_cast<TimelineTrack*>(output.source.get());
        if (!track) continue;
        if (auto playedTrack =
                PlayedTrack::make(*track, findBoundObject(output.source), object(), newPlayback.end))
            newPlayback.tracks.push_back(std::move(playedTrack));
        if (track->kind != TimelineTrack::Kind::custom) continue;
        for (const TimelineTrack::Clip& clip : track->clips) {
            PlayedClip playedClip{
                .logName = "clip '" + clip.name + "'",
                .behaviour = nullptr,
                .start = clip.start(),
                .duration = clip.duration,
                .end = clip.end() < newPlayback.end ? clip.end() : std::numeric_limits<double>::infinity()};
            runGuarded(playedClip.logName, [&] {
                playedClip.behaviour = static_cast<CustomClip&>(*clip.asset).makeBehaviour(*this);
            });
            if (playback.get() != &newPlayback) return;
            if (!playedClip.behaviour) continue;
            newPlayback.clips.push_back(std::move(playedClip));
            newPlayback.clips.back().call(&ClipBehaviour::onCreated);
            if (playback.get() != &newPlayback) return;
        }
    }
}

void TimelinePlayer::pause() {
    if (state != State::playing) return;
    state = State::paused;
    isInterrupted = true;
    const std::shared_ptr<Playback> pausedPlayback = playback;
    for (const auto& track : pausedPlayback->tracks) track->pause();
    stopAllClips(*pausedPlayback, currentTime);
}

void TimelinePlayer::resume() {
    if (state != State::paused) return;
    state = State::playing;
    mustShowFrame = true;
    requestUpdates();
    if (isLive())
        for (const auto& track : playback->tracks) track->resume();
}

void TimelinePlayer::stop() {
    const double time = std::exchange(currentTime, 0);
    if (state == State::stopped) return;
    state = State::stopped;
    isInterrupted = true;
    const std::shared_ptr<Playback> stoppedPlayback = std::exchange(playback, nullptr);
    for (const auto& track : stoppedPlayback->tracks) track->pause();
    stopAllClips(*stoppedPlayback, time);
    for (const PlayedClip& clip : stoppedPlayback->clips) clip.call(&ClipBehaviour::onTimelineStopped);
    for (const PlayedClip& clip : stoppedPlayback->clips) clip.call(&ClipBehaviour::onDestroyed);
}

bool TimelinePlayer::hasBegun() const {
    return playback && playback->hasBegun;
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
    for (const auto& track : playback->tracks) track->resume();
    requestUpdates();
}

void TimelinePlayer::onDisabled() {
    if (state == State::playing)
        for (const auto& track : playback->tracks) track->pause();
}

void TimelinePlayer::requestUpdates() {
    if (state != State::stopped) TimelineUpdater::getInstance().add(*this);
}

bool TimelinePlayer::isAdvancing() const {
    return state == State::playing && (mustShowFrame || currentTime < playback->end);
}

bool TimelinePlayer::needsUpdates() const {
    return isLive() && ownTimeline && playback &&
           (isAdvancing() || std::ranges::any_of(playback->tracks, [](const auto& track) {
                return track->competesWithAnimators();
            }));
}

void TimelinePlayer::advance(double seconds) {
    // This pointer keeps the playback alive, because a called function may stop the timeline.
    const std::shared_ptr<Playback> currentPlayback = playback;
    if (!isAdvancing() || seconds <= 0) {
        for (const auto& track : currentPlayback->tracks) track->rewritePose();
        return;
    }
    isInterrupted = mustShowFrame = false;
    // In the first frame, `seconds` isn't added to the time, because it may include the time for loading.
    const bool advancesTime = std::exchange(currentPlayback->hasBegun, true);
    const double newTime = std::min(advancesTime ? currentTime + seconds : currentTime, currentPlayback->end);
    if (std::exchange(hasJumped, false)) {
        currentTime = std::min(currentTime, currentPlayback->end);
        jump(*currentPlayback);
        if (!canContinue() || hasJumped) return;
    }
    // Several clips may end within one long frame. The timeline then moves from one end to the next, so that
    // no clip is skipped, and each clip can pause the timeline when it ends.
    while (true) {
        double end = std::numeric_limits<double>::infinity();
        for (const PlayedClip& clip : currentPlayback->clips)
            if (clip.stage != PlayedClip::Stage::over) end = std::min(end, clip.end);
        if (end > newTime) break;
        advanceToClipEnd(*currentPlayback, end);
        if (!canContinue() || hasJumped) return;
    }
    currentTime = newTime;
    showTracks(*currentPlayback, newTime);
    playClips(*currentPlayback, newTime, newTime);
    if (canContinue() && !hasJumped && newTime >= currentPlayback->end && !holdsEnd) stop();
}

void TimelinePlayer::showTracks(Playback& currentPlayback, double time) {
    for (const auto& track : currentPlayback.tracks)
        if (canContinue()) track->show(time);
}

void TimelinePlayer::jump(Playback& currentPlayback) {
    for (const auto& track : currentPlayback.tracks) track->jump(currentTime);
    for (PlayedClip& clip : currentPlayback.clips)
        if (!clip.isPlaying())
            clip.stage = clip.covers(currentTime) || clip.start >= currentTime ? PlayedClip::Stage::ahead
                                                                               : PlayedClip::Stage::over;
    for (PlayedClip& clip : currentPlayback.clips)
        if (canContinue() && !hasJumped && clip.isPlaying() && !clip.covers(currentTime))
            clip.stop(currentTime);
}

void TimelinePlayer::advanceToClipEnd(Playback& currentPlayback, double end) {
    // A clip that begins at `end` doesn't start yet, because another clip that ends at this time may pause
    // the timeline.
    const double justBeforeEnd = std::nextafter(end, 0.0);
    currentTime = end;
    showTracks(currentPlayback, justBeforeEnd);
    const auto wouldBeSkipped = [end](const PlayedClip& clip) {
        return clip.stage == PlayedClip::Stage::ahead && clip.end <= end;
    };
    if (std::ranges::any_of(currentPlayback.clips, wouldBeSkipped))
        playClips(currentPlayback, end, justBeforeEnd);
    for (PlayedClip& clip : currentPlayback.clips)
        if (canContinue() && !hasJumped && clip.isPlaying() && clip.end <= end) clip.stop(end);
}

void TimelinePlayer::playClips(Playback& currentPlayback, double time, double latestStart) {
    for (PlayedClip& clip : currentPlayback.clips) {
        if (!canContinue() || clip.stage != PlayedClip::Stage::ahead || clip.start > latestStart) continue;
        clip.stage = PlayedClip::Stage::playing;
        clip.hasPlayedFrame = false;
        clip.call(&ClipBehaviour::onStarted, time);
    }
    for (const PlayedClip& clip : currentPlayback.clips)
        if (canContinue() && clip.isPlaying()) clip.call(&ClipBehaviour::onBeforeFrame, time);
    for (PlayedClip& clip : currentPlayback.clips) {
        if (!canContinue() || !clip.isPlaying()) continue;
        clip.hasPlayedFrame = true;
        clip.call(&ClipBehaviour::onFrame, time);
    }
}

void TimelinePlayer::stopAllClips(Playback& stoppedPlayback, double time) {
    for (PlayedClip& clip : stoppedPlayback.clips)
        if (clip.isPlaying()) clip.stop(time);
}

}  // namespace engine
