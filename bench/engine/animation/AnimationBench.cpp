#include "bench/engine/animation/Wave.h"
#include "engine/animation/Animator.h"
#include "engine/app/Clock.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <string>
#include <vector>

namespace engine {
namespace {

constexpr int figureCount = 100;
constexpr int boneCount = 60;

/// The path of a bone in the figure. Each group of five bones is a chain, like an arm or a leg.
std::string bonePath(int bone) {
    std::string path = "limb " + std::to_string(bone / 5);
    for (int i = 1; i <= bone % 5; ++i) path += "/joint " + std::to_string(i);
    return path;
}

AnimationClip& makeWaveClip(int seed) {
    std::vector<AnimationClip::AnimatedObject> animatedObjects;
    for (int i = 0; i < boneCount; ++i) {
        AnimationClip::AnimatedObject animatedObject{
            .path = bonePath(i), .position = {}, .rotation = {}, .scale = {}, .fieldOfView = {}, .shown = {}};
        animatedObject.rotation = sineWaveTrack(seed + i, Vector4(0.2f, 0.1f, 0.1f, 0));
        for (auto& key : animatedObject.rotation.keys) key.value.w = 1;
        if (i % 10 == 0) animatedObject.position = sineWaveTrack(seed + i, Vector3(0.1f, 0.2f, 0));
        animatedObjects.push_back(std::move(animatedObject));
    }
    return Asset::giveToEngine(std::make_unique<AnimationClip>(
        "wave", waveSeconds, std::move(animatedObjects), std::vector<AnimationClip::Event>()));
}

struct Figure {
    SceneObject* object;
    std::vector<Transform*> bones;
    AnimationClip* clip;
    float startTime;
};

const std::vector<Figure>& animatedFigures() {
    static const std::vector<Figure> preparedFigures = [] {
        Clock::getInstance().freeze();
        std::vector<Figure> newFigures;
        for (int i = 0; i < figureCount; ++i) {
            Figure figure{&SceneObject::make("figure"), {}, &makeWaveClip(i), 0.01f * static_cast<float>(i)};
            for (int bone = 0; bone < boneCount; ++bone) {
                SceneObject& parent = bone % 5 == 0 ? *figure.object : figure.bones.back()->object();
                const std::string path = bonePath(bone);
                figure.bones.push_back(
                    &SceneObject::make(path.substr(path.rfind('/') + 1), parent).transform());
            }
            AnimatorController::Layer layer{
                .name = "Base", .defaultState = 0, .states = {}, .transitions = {}};
            layer.states.push_back(
                {.name = "wave", .pathHash = 1, .clip = *figure.clip, .loops = true, .speed = 1});
            Animator& animator = figure.object->add<Animator>();
            animator.controller(Asset::giveToEngine(std::make_unique<AnimatorController>(
                "wave", std::vector<std::string>{"action"}, std::vector<std::string>(), std::vector{layer})));
            animator.play("wave", -1, figure.startTime);
            newFigures.push_back(std::move(figure));
        }
        return newFigures;
    }();
    return preparedFigures;
}

void readBonePositions(const Figure& figure) {
    for (const Transform* bone : figure.bones) benchmark::DoNotOptimize(bone->localToWorldMatrix()[3][0]);
}

void frameWithAnimators(benchmark::State& state) {
    animatedFigures();
    for (auto _ : state) {
        Clock::getInstance().advance(0.016);
        Frame::getInstance().run();
        for (const Figure& figure : animatedFigures()) readBonePositions(figure);
    }
}
BENCHMARK(frameWithAnimators);

void pausedAnimators(benchmark::State& state) {
    Clock::getInstance().timeScale(0);
    frameWithAnimators(state);
    Clock::getInstance().timeScale(1);
}
BENCHMARK(pausedAnimators);

/// For comparison: a plain loop samples the same curves and multiplies the same matrices.
void animateInPlainLoop(benchmark::State& state) {
    std::vector<Matrix> boneMatrices(boneCount);
    float time = 0;
    for (auto _ : state) {
        time += 0.016f;
        for (const Figure& figure : animatedFigures()) {
            const float clipTime = std::fmod(time + figure.startTime, waveSeconds);
            for (int i = 0; i < boneCount; ++i) {
                const AnimationClip::AnimatedObject& animatedObject = figure.clip->animatedObjects[i];
                const Vector4 rotation = animatedObject.rotation.valueAt(clipTime);
                const Vector3 position =
                    animatedObject.position.empty() ? Vector3() : animatedObject.position.valueAt(clipTime);
                boneMatrices[i] =
                    composeMatrix(position, {rotation.x, rotation.y, rotation.z, rotation.w}, {1, 1, 1});
                boneMatrices[i] =
                    (i % 5 == 0 ? figure.object->transform().localToWorldMatrix() : boneMatrices[i - 1]) *
                    boneMatrices[i];
            }
            benchmark::DoNotOptimize(boneMatrices[boneCount - 1][3][0]);
        }
    }
}
BENCHMARK(animateInPlainLoop);

}  // namespace
}  // namespace engine
