#include "bench/engine/animation/Wave.h"
#include "engine/app/Clock.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"
#include "engine/timeline/TimelinePlayer.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <string>
#include <vector>

namespace engine {
namespace {

constexpr int trackCount = 50;
constexpr int clipsPerTrack = 10;

/// A timeline in which each track moves and turns an object of its own, with one clip after another.
struct Scene {
    std::vector<AnimationClip*> clips;
    std::vector<SceneObject*> objects;
    Timeline* timeline = nullptr;
    TimelinePlayer* player = nullptr;
};

Scene& timelineScene() {
    static Scene preparedScene = [] {
        Clock::getInstance().freeze();
        Scene newScene;
        auto timeline = std::make_unique<Timeline>("waves");
        for (int i = 0; i < trackCount; ++i) {
            std::vector<AnimationClip::AnimatedObject> animatedObjects(1);
            animatedObjects[0].position = sineWaveTrack(i, Vector3(1, 2, 3));
            animatedObjects[0].rotation = sineWaveTrack(i, Vector4(0.2f, 0.1f, 0.1f, 0));
            for (auto& key : animatedObjects[0].rotation.keys) key.value.w = 1;
            newScene.clips.push_back(&Asset::giveToEngine(std::make_unique<AnimationClip>(
                "wave", waveSeconds, std::move(animatedObjects), std::vector<AnimationClip::Event>())));
            newScene.objects.push_back(&SceneObject::make("mover"));

            auto track = std::make_unique<TimelineTrack>(TimelineTrack::Kind::animation);
            for (int clip = 0; clip < clipsPerTrack; ++clip) {
                auto asset = std::make_unique<AnimationClipAsset>();
                asset->animation = newScene.clips.back();
                track->clips.push_back({"", clip * waveSeconds, waveSeconds, std::move(asset)});
            }
            timeline->add("mover " + std::to_string(i), std::move(track));
        }
        newScene.timeline = &Asset::giveToEngine(std::move(timeline));
        newScene.player = &SceneObject::make("player").add<TimelinePlayer>();
        newScene.player->timeline(*newScene.timeline);
        newScene.player->holdsEnd = true;
        for (int i = 0; i < trackCount; ++i)
            newScene.player->bind(newScene.timeline->outputs[i].source, *newScene.objects[i]);
        return newScene;
    }();
    return preparedScene;
}

void runFrame() {
    Clock::getInstance().advance(0.016);
    Frame::getInstance().run();
}

/// Reads the positions of the objects in the world, as if they were drawn.
void readPositions() {
    for (const SceneObject* object : timelineScene().objects)
        benchmark::DoNotOptimize(object->transform().localToWorldMatrix()[3][0]);
}

void frameWithoutTimeline(benchmark::State& state) {
    timelineScene().player->stop();
    for (auto _ : state) {
        runFrame();
        readPositions();
    }
}
BENCHMARK(frameWithoutTimeline);

void timelineOf50Tracks(benchmark::State& state) {
    timelineScene().player->play();
    for (auto _ : state) {
        runFrame();
        readPositions();
        if (timelineScene().player->time() >= waveSeconds * clipsPerTrack) timelineScene().player->time(0);
    }
}
BENCHMARK(timelineOf50Tracks);

void pausedTimeline(benchmark::State& state) {
    timelineScene().player->play();
    runFrame();
    timelineScene().player->pause();
    for (auto _ : state) {
        runFrame();
        readPositions();
    }
}
BENCHMARK(pausedTimeline);

/// For comparison: a plain loop reads the same curves and moves the same objects.
void moveObjectsInPlainLoop(benchmark::State& state) {
    timelineScene().player->stop();
    float time = 0;
    for (auto _ : state) {
        runFrame();
        time = std::fmod(time + 0.016f, waveSeconds);
        for (int i = 0; i < trackCount; ++i) {
            const AnimationClip::AnimatedObject& animatedObject =
                timelineScene().clips[i]->animatedObjects[0];
            Transform& transform = timelineScene().objects[i]->transform();
            const Vector4 rotation = animatedObject.rotation.valueAt(time);
            transform.localPosition(animatedObject.position.valueAt(time));
            transform.localRotation({rotation.x, rotation.y, rotation.z, rotation.w});
        }
        readPositions();
    }
}
BENCHMARK(moveObjectsInPlainLoop);

}  // namespace
}  // namespace engine
