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

/// A clip of the game's own. Content names the class and gives it its values, as it does with a component.
class CustomClip : public ClipAsset {
public:
    /// Asked whenever a player begins. None does nothing.
    virtual std::shared_ptr<ClipBehaviour> makeBehaviour(TimelinePlayer& player) = 0;
};

/// One line of clips, which all play on what a player binds to it.
class TimelineTrack final : public Tracked {
public:
    enum class Kind { animation, shown, audio, custom };
    struct Clip {
        std::string name;
        double from;      ///< in seconds, as all times, and just as it was written
        double duration;  ///< above 0
        std::unique_ptr<ClipAsset> asset;

        // To a millionth of a second: 0.1 and 0.2 make 0.3, and what begins there is never too early.
        double start() const { return rounded(from); }
        double end() const { return rounded(from + duration); }
        static double rounded(double seconds) { return std::round(seconds * 1e6) / 1e6; }
    };

    explicit TimelineTrack(Kind kind) : kind(kind) {}

    const Kind kind;
    std::vector<Clip> clips;  ///< in the order in which they were written
};

/// A cut-scene: what happens when, but not yet to whom. README.md shows how one is written.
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

/// Names signals that timelines may send. Nothing here sends any, so it only has its kind.
class TimelineSignals final : public Asset {
public:
    explicit TimelineSignals(std::string name) : Asset(std::move(name)) {}
};

}  // namespace engine
