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

constexpr int figures = 100;
constexpr int bones = 60;

/// The path of a bone in the figure. Each group of five bones is a chain, like an arm or a leg.
std::string bonePath(int bone) {
    std::string path = "limb " + std::to_string(bone / 5);
    for (int i = 1; i <= bone % 5; ++i) path += "/joint " + std::to_string(i);
    return path;
}

AnimationClip& clip(int seed) {
    std::vector<AnimationClip::Part> parts;
    for (int i = 0; i < bones; ++i) {
        AnimationClip::Part part{
            .path = bonePath(i), .position = {}, .rotation = {}, .scale = {}, .fieldOfView = {}, .shown = {}};
        part.rotation = sineWaveTrack(seed + i, Vector4(0.2f, 0.1f, 0.1f, 0));
        for (auto& key : part.rotation.keys) key.value.w = 1;
        if (i % 10 == 0) part.position = sineWaveTrack(seed + i, Vector3(0.1f, 0.2f, 0));
        parts.push_back(std::move(part));
    }
    return Asset::keep(std::make_unique<AnimationClip>("wave", waveSeconds, std::move(parts),
                                                       std::vector<AnimationClip::Event>()));
}

struct Figure {
    SceneObject* object;
    std::vector<Transform*> bones;
    AnimationClip* clip;
    float time;
};

const std::vector<Figure>& crowd() {
    static const std::vector<Figure> made = [] {
        Clock::getInstance().hold();
        std::vector<Figure> crowd;
        for (int i = 0; i < figures; ++i) {
            Figure figure{&SceneObject::make("figure"), {}, &clip(i), 0.01f * static_cast<float>(i)};
            for (int bone = 0; bone < bones; ++bone) {
                SceneObject& above = bone % 5 == 0 ? *figure.object : figure.bones.back()->object();
                const std::string path = bonePath(bone);
                figure.bones.push_back(
                    &SceneObject::make(path.substr(path.rfind('/') + 1), above).transform());
            }
            AnimatorController::Layer layer{.name = "Base", .start = 0, .states = {}, .ways = {}};
            layer.states.push_back(
                {.name = "wave", .path = 1, .clip = *figure.clip, .loops = true, .speed = 1});
            Animator& animator = figure.object->add<Animator>();
            animator.controller(Asset::keep(std::make_unique<AnimatorController>(
                "wave", std::vector<std::string>{"action"}, std::vector<std::string>(), std::vector{layer})));
            animator.play("wave", -1, figure.time);
            crowd.push_back(std::move(figure));
        }
        return crowd;
    }();
    return made;
}

void readBonePositions(const Figure& figure) {
    for (const Transform* bone : figure.bones) benchmark::DoNotOptimize(bone->localToWorldMatrix()[3][0]);
}

void animators(benchmark::State& state) {
    crowd();
    for (auto _ : state) {
        Clock::getInstance().advance(0.016);
        Frame::getInstance().run();
        for (const Figure& figure : crowd()) readBonePositions(figure);
    }
}
BENCHMARK(animators);

void pausedAnimators(benchmark::State& state) {
    Clock::getInstance().timeScale(0);
    animators(state);
    Clock::getInstance().timeScale(1);
}
BENCHMARK(pausedAnimators);

/// For comparison: a plain loop samples the same curves and multiplies the same matrices.
void animateInPlainLoop(benchmark::State& state) {
    std::vector<Matrix> matrices(bones);
    float time = 0;
    for (auto _ : state) {
        time += 0.016f;
        for (const Figure& figure : crowd()) {
            const float at = std::fmod(time + figure.time, waveSeconds);
            for (int i = 0; i < bones; ++i) {
                const AnimationClip::Part& part = figure.clip->parts[i];
                const Vector4 turn = part.rotation.at(at);
                const Vector3 place = part.position.empty() ? Vector3() : part.position.at(at);
                matrices[i] = placement(place, {turn.x, turn.y, turn.z, turn.w}, {1, 1, 1});
                matrices[i] =
                    (i % 5 == 0 ? figure.object->transform().localToWorldMatrix() : matrices[i - 1]) *
                    matrices[i];
            }
            benchmark::DoNotOptimize(matrices[bones - 1][3][0]);
        }
    }
}
BENCHMARK(animateInPlainLoop);

}  // namespace
}  // namespace engine
