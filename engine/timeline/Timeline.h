#pragma once

#include "engine/animation/AnimationClip.h"
#include "engine/assets/Asset.h"
#include "engine/assets/AssetKind.h"
#include "engine/audio/AudioClip.h"

#include <cmath>
#include <memory>
#include <string>
#include <utility>
#include <vector>

namespace engine {

class ClipBehaviour;
class TimelinePlayer;

/// What a clip on a timeline plays. It is destroyed together with its Timeline.
class ClipAsset : public Tracked {};

class AnimationClipAsset final : public ClipAsset {
public:
    Handle<AnimationClip> animation;
};

class AudioClipAsset final : public ClipAsset {
public:
    Handle<AudioClip> sound;  ///< may be replaced until the clip starts
};

/// Base class of the clips that the game defines. A timeline file contains the name of the subclass and the
/// values of its fields, as a scene file does for components.
class CustomClip : public ClipAsset {
public:
    /// Called whenever a TimelinePlayer starts. If it returns null, the clip does nothing.
    virtual std::shared_ptr<ClipBehaviour> makeBehaviour(TimelinePlayer& player) = 0;
};

/// Clips that all play on the object that a TimelinePlayer binds to this track.
class TimelineTrack final : public Tracked {
public:
    enum class Kind { animation, visibility, audio, custom };
    struct Clip {
        std::string name;
        double unroundedStart;  ///< in seconds
        double duration;        ///< in seconds, above 0
        std::unique_ptr<ClipAsset> asset;

        // Rounded to a millionth of a second. Otherwise 0.1 + 0.2 would be more than 0.3, and a clip that
        // ends there would overlap with one that begins there.
        double start() const { return rounded(unroundedStart); }
        double end() const { return rounded(unroundedStart + duration); }
        static double rounded(double seconds) { return std::round(seconds * 1e6) / 1e6; }
    };

    explicit TimelineTrack(Kind kind) : kind(kind) {}

    const Kind kind;
    std::vector<Clip> clips;  ///< in the order of the timeline's file
};

/// A cut-scene: tracks with clips, and when each clip starts. A TimelinePlayer plays it, and binds objects to
/// the tracks. README.md shows an example of such a file.
class Timeline final : public Asset {
public:
    struct Output {
        std::string trackName;
        Handle<Tracked> source;  ///< usually a TimelineTrack; TimelinePlayer ignores other objects
    };

    static std::unique_ptr<Asset> read(AssetKind::Source source);

    explicit Timeline(std::string name) : Asset(std::move(name)) {}

    void add(std::string trackName, std::unique_ptr<TimelineTrack> track);

    std::vector<Output> outputs;
    /// The time at which the last clip ends, in seconds.
    double duration() const;

private:
    std::vector<std::unique_ptr<TimelineTrack>> tracks;
};

/// Bundles may contain assets with signals for timelines. Only the name of such an asset is read, because
/// timelines send no signals.
class TimelineSignals final : public Asset {
public:
    explicit TimelineSignals(std::string name) : Asset(std::move(name)) {}
};

}  // namespace engine
