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

Handle<SceneObject> sceneObjectOf(const Handle<Tracked>& boundObject) {
    if (auto* const component = dynamic_cast<Component*>(boundObject.get())) return component->object();
    return dynamic_cast<SceneObject*>(boundObject.get());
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
        if (time < currentClip.start || time >= nextClipStart) seek(time);
        applyPoseAt(time);
    }

    bool competesWithAnimators() const override {
        return hasCompetingAnimator && (!isClipOver || currentClip.end >= timelineEnd);
    }
    void rewritePose() override {
        if (competesWithAnimators()) writePose();
    }

private:
    static constexpr double never = std::numeric_limits<double>::infinity();
    static inline const ClipSpan<AnimationClipAsset> noClip{-never, -never, 0, {}};

    struct AnimatedObject {
        const AnimationClip::AnimatedObject*
            curves;  ///< belongs to `animation`, and is only valid while that exists
        Handle<Transform> transform;
        bool onlyMovesAndRotates;  ///< the clip changes only position and rotation, which is the usual case
    };

    void seek(double time) {
        if (time < currentClip.start) {
            startedClipCount = 0;
            currentClip = noClip;
            isClipOver = true;
        }
        for (; startedClipCount < clips.size() && clips[startedClipCount].start <= time; ++startedClipCount) {
            applyPoseAt(clips[startedClipCount].start);
            begin(clips[startedClipCount]);
        }
        nextClipStart = startedClipCount < clips.size() ? clips[startedClipCount].start : never;
    }

    void begin(const ClipSpan<AnimationClipAsset>& clip) {
        currentClip = clip;
        isClipOver = false;
        animatedObjects.clear();
        animation = clip.asset ? clip.asset->animation : nullptr;
        if (!root || !animation) return;
        for (const AnimationClip::AnimatedObject& curves : animation->animatedObjects)
            if (const Handle<SceneObject> found = curves.path.empty() ? root : root->find(curves.path))
                animatedObjects.push_back(
                    {&curves, found->transform(),
                     curves.scale.empty() && curves.fieldOfView.empty() && curves.shown.empty()});
        hasCompetingAnimator = root->getFromSelfOrParents<AnimationPlayer>() ||
                               !root->collect<AnimationPlayer>(SearchScope::liveAndHidden).empty();
    }

    void applyPoseAt(double time) {
        // The last pose of a clip is written only once, so that other code can move the objects afterwards.
        if (std::exchange(isClipOver, time >= currentClip.end) && isClipOver) return;
        animationTime = static_cast<float>(isClipOver ? currentClip.duration : time - currentClip.start);
        writePose();
    }

    void writePose() const {
        if (!animation) return;
        for (const AnimatedObject& object : animatedObjects) {
            Transform* const transform = object.transform.get();
            if (!transform) continue;
            const AnimationClip::AnimatedObject& curves = *object.curves;
            if (!curves.position.empty()) transform->localPosition(curves.position.valueAt(animationTime));
            if (!curves.rotation.empty()) {
                const Vector4 rotation = curves.rotation.valueAt(animationTime);
                transform->localRotation({rotation.x, rotation.y, rotation.z, rotation.w});
            }
            if (!object.onlyMovesAndRotates) writeAllButPositionAndRotation(curves, *transform);
        }
    }
    void writeAllButPositionAndRotation(const AnimationClip::AnimatedObject& curves,
                                        Transform& transform) const {
        if (!curves.scale.empty()) transform.localScale(curves.scale.valueAt(animationTime));
        SceneObject& object = transform.object();
        if (!curves.fieldOfView.empty())
            if (const Handle<Camera> camera = object.get<Camera>())
                camera->fieldOfView = curves.fieldOfView.valueAt(animationTime);
        if (curves.shown.empty()) return;
        const bool isShown = curves.shown.valueAt(animationTime) >= 0.5f;
        if (object.shown() != isShown) object.shown(isShown);
    }

    // The members that are used in each frame come first, so that they are close together in memory.
    ClipSpan<AnimationClipAsset> currentClip = noClip;
    double nextClipStart = -never;
    std::vector<AnimatedObject> animatedObjects;
    Handle<AnimationClip> animation;
    float animationTime = 0;  ///< position in the animation, in seconds
    bool isClipOver = true;

    bool hasCompetingAnimator = false;
    std::size_t startedClipCount =
        0;  ///< number of clips that have started; the last of them is `currentClip`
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
    AudioTrack(const TimelineTrack& track, const Handle<Tracked>& boundObject, SceneObject& playerObject)
        : clips(sortedClips<AudioClipAsset>(track)),
          object(boundObject ? sceneObjectOf(boundObject) : playerObject),
          source(dynamic_cast<AudioSource*>(boundObject.get())) {}
    ~AudioTrack() override {
        if (currentClip) silence();
        if (addedSource) addedSource->destroy();
    }

    void show(double time) override {
        for (; nextClipIndex < clips.size() && clips[nextClipIndex].start <= time; ++nextClipIndex)
            begin(clips[nextClipIndex]);
        if (!currentClip || time < currentClip->end) return;
        // Sounds run on real time, so a sound that is as long as its clip may end a little later than the
        // clip. Only longer sounds are cut off.
        const Handle<AudioClip> sound = source ? source->clip() : nullptr;
        if (sound && sound->length() > currentClip->end - currentClip->start + 0.01) silence();
        currentClip = nullptr;
    }

    void jump(double time) override {
        const auto endsLater = [time](const ClipSpan<AudioClipAsset>& clip) { return time < clip.end; };
        nextClipIndex = static_cast<std::size_t>(std::ranges::find_if(clips, endsLater) - clips.begin());
        if (nextClipIndex < clips.size() && currentClip == &clips[nextClipIndex] &&
            currentClip->start <= time)
            ++nextClipIndex;  // the sound of this clip continues
        else if (currentClip)
            silence();
    }

    void pause() override {
        if (currentClip && source) source->pause();
    }
    void resume() override {
        if (currentClip && source) source->resume();
    }

private:
    void begin(const ClipSpan<AudioClipAsset>& clip) {
        currentClip = &clip;
        if (!source && object) source = object->get<AudioSource>();
        if (!source && object) source = addedSource = object->add<AudioSource>();
        if (!source) return;
        source->clip(clip.asset ? clip.asset->sound : nullptr);
        source->play();
    }
    void silence() {
        if (source) source->stop();
        currentClip = nullptr;
    }

    const std::vector<ClipSpan<AudioClipAsset>> clips;
    const Handle<SceneObject> object;
    Handle<AudioSource> source;
    Handle<AudioSource> addedSource;  ///< the AudioSource that this track has added to the object, if any
    std::size_t nextClipIndex = 0;
    const ClipSpan<AudioClipAsset>* currentClip = nullptr;
};

}  // namespace

std::unique_ptr<PlayedTrack> PlayedTrack::make(const TimelineTrack& track, const Handle<Tracked>& boundObject,
                                               SceneObject& playerObject, double timelineEnd) {
    const Handle<SceneObject> object = sceneObjectOf(boundObject);
    switch (track.kind) {
        case TimelineTrack::Kind::animation:
            return object ? std::make_unique<AnimationTrack>(track, object, timelineEnd) : nullptr;
        case TimelineTrack::Kind::visibility:
            return object ? std::make_unique<VisibilityTrack>(track, object, timelineEnd) : nullptr;
        case TimelineTrack::Kind::audio:
            return std::make_unique<AudioTrack>(track, boundObject, playerObject);
        case TimelineTrack::Kind::custom: break;
    }
    return nullptr;
}

}  // namespace engine
