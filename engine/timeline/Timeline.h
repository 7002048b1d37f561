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

/// What a clip on a timeline plays. It belongs to its timeline.
class ClipAsset : public Tracked {};

class AnimationClipAsset final : public ClipAsset {
public:
    Handle<AnimationClip> animation;
};

class AudioClipAsset final : public ClipAsset {
public:
    Handle<AudioClip> sound;  ///< may be replaced until the clip starts
};

/// Base of the clips that the game defines. Content names the class and gives its values, as for a component.
class CustomClip : public ClipAsset {
public:
    /// Called whenever a player begins. If it returns none, the clip does nothing.
    virtual std::shared_ptr<ClipBehaviour> makeBehaviour(TimelinePlayer& player) = 0;
};

/// One line of clips, which all play on what a player binds to it.
class TimelineTrack final : public Tracked {
public:
    enum class Kind { animation, shown, audio, custom };
    struct Clip {
        std::string name;
        double from;      ///< in seconds, like all times, and not rounded
        double duration;  ///< above 0
        std::unique_ptr<ClipAsset> asset;

        // Rounded to a millionth of a second. Otherwise 0.1 + 0.2 would be more than 0.3, and a clip that
        // ends there would overlap with one that begins there.
        double start() const { return rounded(from); }
        double end() const { return rounded(from + duration); }
        static double rounded(double seconds) { return std::round(seconds * 1e6) / 1e6; }
    };

    explicit TimelineTrack(Kind kind) : kind(kind) {}

    const Kind kind;
    std::vector<Clip> clips;  ///< in the order in which they were written
};

/// A cut-scene: what happens when. A TimelinePlayer binds the objects to which it happens. README.md shows
/// how one is written.
class Timeline final : public Asset {
public:
    struct Output {
        std::string streamName;
        Handle<Tracked> source;  ///< mostly a TimelineTrack
    };

    static std::unique_ptr<Asset> read(AssetKind::Source source);

    explicit Timeline(std::string name) : Asset(std::move(name)) {}

    void add(std::string streamName, std::unique_ptr<TimelineTrack> track);

    std::vector<Output> outputs;
    /// The end of its last clip.
    double duration() const;

private:
    std::vector<std::unique_ptr<TimelineTrack>> tracks;
};

/// Signals that timelines could send. Content may have such an asset, but only its name is read: nothing
/// sends signals here.
class TimelineSignals final : public Asset {
public:
    explicit TimelineSignals(std::string name) : Asset(std::move(name)) {}
};

}  // namespace engine
