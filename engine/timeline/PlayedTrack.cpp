#include "engine/timeline/PlayedTrack.h"

#include "engine/animation/AnimationPlayer.h"
#include "engine/audio/AudioSource.h"
#include "engine/render/Camera.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/Timeline.h"

#include <algorithm>
#include <cstddef>
#include <limits>
#include <utility>
#include <vector>

namespace engine {
namespace {

Handle<SceneObject> sceneObjectOf(const Handle<Tracked>& bound) {
    if (auto* const component = dynamic_cast<Component*>(bound.get())) return component->object();
    return dynamic_cast<SceneObject*>(bound.get());
}

template <class Asset>
struct ClipSpan {
    double start;
    double end;
    double duration;
    Handle<Asset> asset;  ///< null after its timeline was destroyed
};
template <class Asset>
std::vector<ClipSpan<Asset>> sortedClips(const TimelineTrack& track) {
    std::vector<ClipSpan<Asset>> spans;
    for (const TimelineTrack::Clip& clip : track.clips)
        spans.push_back({clip.start(), clip.end(), clip.duration, static_cast<Asset*>(clip.asset.get())});
    std::ranges::stable_sort(spans, {}, &ClipSpan<Asset>::start);
    return spans;
}

/// Plays animations. After a jump in time, the objects have the same state as if the track had been played up
/// to that time. So when a line of dialogue is skipped, the camera stands where its flight would have ended.
class AnimationTrack final : public PlayedTrack {
public:
    AnimationTrack(const TimelineTrack& track, const Handle<SceneObject>& root, double timelineEnd)
        : clips(sortedClips<AnimationClipAsset>(track)), root(root), timelineEnd(timelineEnd) {}

    void show(double time) override {
        if (time < current.start || time >= nextClipStart) seek(time);
        move(time);
    }

    bool competesWithAnimators() const override {
        return hasCompetingAnimator && (!isOver || current.end >= timelineEnd);
    }
    void keep() override {
        if (competesWithAnimators()) write();
    }

private:
    static constexpr double never = std::numeric_limits<double>::infinity();
    static inline const ClipSpan<AnimationClipAsset> none{-never, -never, 0, {}};

    struct Moving {
        const AnimationClip::Part* part;  ///< belongs to `animation`, and is only valid while that exists
        Handle<Transform> transform;
        bool onlyMovesAndRotates;  ///< the clip changes only position and rotation, which is the usual case
    };

    void seek(double time) {
        if (time < current.start) {
            begun = 0;
            current = none;
            isOver = true;
        }
        for (; begun < clips.size() && clips[begun].start <= time; ++begun) {
            move(clips[begun].start);
            begin(clips[begun]);
        }
        nextClipStart = begun < clips.size() ? clips[begun].start : never;
    }

    void begin(const ClipSpan<AnimationClipAsset>& clip) {
        current = clip;
        isOver = false;
        objects.clear();
        animation = clip.asset ? clip.asset->animation : nullptr;
        if (!root || !animation) return;
        for (const AnimationClip::Part& part : animation->parts)
            if (const Handle<SceneObject> found = part.path.empty() ? root : root->find(part.path))
                objects.push_back({&part, found->transform(),
                                   part.scale.empty() && part.fieldOfView.empty() && part.shown.empty()});
        hasCompetingAnimator = root->getFromSelfOrParents<AnimationPlayer>() ||
                               !root->collect<AnimationPlayer>(Take::liveAndHidden).empty();
    }

    void move(double time) {
        // The last pose of a clip is written only once, so that other code can move the objects afterwards.
        if (std::exchange(isOver, time >= current.end) && isOver) return;
        place = static_cast<float>(isOver ? current.duration : time - current.start);
        write();
    }

    void write() const {
        if (!animation) return;
        for (const Moving& object : objects) {
            Transform* const transform = object.transform.get();
            if (!transform) continue;
            const AnimationClip::Part& part = *object.part;
            if (!part.position.empty()) transform->localPosition(part.position.at(place));
            if (!part.rotation.empty()) {
                const Vector4 turn = part.rotation.at(place);
                transform->localRotation({turn.x, turn.y, turn.z, turn.w});
            }
            if (!object.onlyMovesAndRotates) writeAllButPositionAndRotation(part, *transform);
        }
    }
    void writeAllButPositionAndRotation(const AnimationClip::Part& part, Transform& transform) const {
        if (!part.scale.empty()) transform.localScale(part.scale.at(place));
        SceneObject& object = transform.object();
        if (!part.fieldOfView.empty())
            if (const Handle<Camera> camera = object.get<Camera>())
                camera->fieldOfView = part.fieldOfView.at(place);
        if (part.shown.empty()) return;
        const bool isShown = part.shown.at(place) >= 0.5f;
        if (object.shown() != isShown) object.shown(isShown);
    }

    // The members that are used in each frame come first, so that they are close together in memory.
    ClipSpan<AnimationClipAsset> current = none;
    double nextClipStart = -never;
    std::vector<Moving> objects;
    Handle<AnimationClip> animation;
    float place = 0;  ///< position in the animation, in seconds
    bool isOver = true;

    bool hasCompetingAnimator = false;
    std::size_t begun = 0;  ///< number of clips that have started; the last of them is `current`
    const std::vector<ClipSpan<AnimationClipAsset>> clips;
    const Handle<SceneObject> root;
    const double timelineEnd;
};

class VisibilityTrack final : public PlayedTrack {
public:
    VisibilityTrack(const TimelineTrack& track, const Handle<SceneObject>& object, double timelineEnd)
        : clips(sortedClips<ClipAsset>(track)), object(object), timelineEnd(timelineEnd) {}

    void show(double time) override {
        // An object that is shown at the end of the timeline stays visible afterwards.
        const bool isShown = std::ranges::any_of(clips, [&](const ClipSpan<ClipAsset>& clip) {
            return clip.start <= time && (time < clip.end || clip.end >= timelineEnd);
        });
        if (object && object->shown() != isShown) object->shown(isShown);
    }

private:
    const std::vector<ClipSpan<ClipAsset>> clips;
    const Handle<SceneObject> object;
    const double timelineEnd;
};

class AudioTrack final : public PlayedTrack {
public:
    AudioTrack(const TimelineTrack& track, const Handle<Tracked>& bound, SceneObject& player)
        : clips(sortedClips<AudioClipAsset>(track)),
          object(bound ? sceneObjectOf(bound) : player),
          source(dynamic_cast<AudioSource*>(bound.get())) {}
    ~AudioTrack() override {
        if (current) silence();
        if (own) own->destroy();
    }

    void show(double time) override {
        for (; next < clips.size() && clips[next].start <= time; ++next) begin(clips[next]);
        if (!current || time < current->end) return;
        // Sounds run on real time, so a sound that is as long as its clip may end a little later than the
        // clip. Only longer sounds are cut off.
        const Handle<AudioClip> sound = source ? source->clip() : nullptr;
        if (sound && sound->length() > current->end - current->start + 0.01) silence();
        current = nullptr;
    }

    void jump(double time) override {
        const auto endsLater = [time](const ClipSpan<AudioClipAsset>& clip) { return time < clip.end; };
        next = static_cast<std::size_t>(std::ranges::find_if(clips, endsLater) - clips.begin());
        if (next < clips.size() && current == &clips[next] && current->start <= time)
            ++next;  // the sound of this clip continues
        else if (current)
            silence();
    }

    void pause() override {
        if (current && source) source->pause();
    }
    void resume() override {
        if (current && source) source->resume();
    }

private:
    void begin(const ClipSpan<AudioClipAsset>& clip) {
        current = &clip;
        if (!source && object) source = object->get<AudioSource>();
        if (!source && object) source = own = object->add<AudioSource>();
        if (!source) return;
        source->clip(clip.asset ? clip.asset->sound : nullptr);
        source->play();
    }
    void silence() {
        if (source) source->stop();
        current = nullptr;
    }

    const std::vector<ClipSpan<AudioClipAsset>> clips;
    const Handle<SceneObject> object;
    Handle<AudioSource> source;
    Handle<AudioSource> own;  ///< the AudioSource that this track has added to the object, if any
    std::size_t next = 0;
    const ClipSpan<AudioClipAsset>* current = nullptr;
};

}  // namespace

std::unique_ptr<PlayedTrack> PlayedTrack::make(const TimelineTrack& track, const Handle<Tracked>& bound,
                                               SceneObject& player, double timelineEnd) {
    const Handle<SceneObject> object = sceneObjectOf(bound);
    switch (track.kind) {
        case TimelineTrack::Kind::animation:
            return object ? std::make_unique<AnimationTrack>(track, object, timelineEnd) : nullptr;
        case TimelineTrack::Kind::shown:
            return object ? std::make_unique<VisibilityTrack>(track, object, timelineEnd) : nullptr;
        case TimelineTrack::Kind::audio: return std::make_unique<AudioTrack>(track, bound, player);
        case TimelineTrack::Kind::custom: break;
    }
    return nullptr;
}

}  // namespace engine
