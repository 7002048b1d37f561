#include "client/actor/DynamicManager.h"
#include "engine/app/Clock.h"
#include "engine/math/Matrix.h"
#include "engine/scene/Frame.h"
#include "engine/scene/SceneObject.h"

#include <benchmark/benchmark.h>
#include <glm/geometric.hpp>
#include <glm/mat3x3.hpp>

#include <algorithm>
#include <cmath>
#include <string>
#include <vector>

namespace client {
namespace {

using engine::Matrix;
using engine::Rotation;
using engine::SceneObject;
using engine::Vector3;

constexpr int chains = 50, bones = 10;
constexpr float seconds = 1 / 60.0f, boneLength = 0.1f;
constexpr float damping = 0.1f, elasticity = 0.1f, stiffness = 0.1f;
constexpr Vector3 gravity{0, -0.002f, 0};

/// The models walk in a circle, so that their bones swing.
Vector3 modelPosition(float time, int chain) {
    return {std::sin(time) * 2 + static_cast<float>(chain), 0, std::cos(time) * 2};
}

struct SpringBoneModel {
    SceneObject* model;
    std::vector<SceneObject*> bones;
};

const std::vector<SpringBoneModel>& crowd() {
    static const std::vector<SpringBoneModel> made = [] {
        engine::Clock::getInstance().hold();
        std::vector<SpringBoneModel> crowd;
        for (int i = 0; i < chains; ++i) {
            SpringBoneModel one{&SceneObject::make("model"), {}};
            for (int k = 0; k < bones; ++k) {
                SceneObject& bone = SceneObject::make("bone", k ? one.bones.back() : one.model);
                bone.transform().localPosition({0, k ? -boneLength : 1.5f, 0});
                one.bones.push_back(&bone);
            }
            Flexil chain;
            chain.m_Root = one.bones.front()->transform();
            chain.m_Gravity = gravity;
            one.model->add<DynamicManager>().bones = {chain};
            crowd.push_back(one);
        }
        return crowd;
    }();
    return made;
}

/// The measured time includes reading the positions of the bones in the world, as if the models were drawn.
void springBonesOfModels(benchmark::State& state) {
    float time = 0;
    for (auto _ : state) {
        time += seconds;
        for (int i = 0; i < chains; ++i) crowd()[i].model->transform().localPosition(modelPosition(time, i));
        engine::Clock::getInstance().advance(seconds);
        engine::Frame::getInstance().run();
        for (const SpringBoneModel& one : crowd())
            for (const SceneObject* bone : one.bones)
                benchmark::DoNotOptimize(bone->transform().localToWorldMatrix()[3][0]);
    }
}
BENCHMARK(springBonesOfModels)->Unit(benchmark::kMicrosecond);

/// For comparison: the same calculation written by hand, for bones that are only numbers in a list.
void springBonesInPlainLoop(benchmark::State& state) {
    struct Bone {
        Vector3 place, position, previous;
        Rotation turn;
        Matrix world{1};
    };
    std::vector<std::vector<Bone>> all(chains, std::vector<Bone>(bones));
    for (int i = 0; i < chains; ++i)
        for (int k = 0; k < bones; ++k)
            all[i][k].position = all[i][k].previous =
                modelPosition(0, i) + Vector3(0, 1.5f - boneLength * static_cast<float>(k), 0);

    float time = 0;
    for (auto _ : state) {
        time += seconds;
        for (int i = 0; i < chains; ++i) {
            std::vector<Bone>& chain = all[i];
            const Matrix model = engine::placement(modelPosition(time, i), {}, {1, 1, 1});
            // Puts the bones into their resting pose.
            for (int k = 0; k < bones; ++k) {
                chain[k].place = {0, k ? -boneLength : 1.5f, 0};
                chain[k].turn = {};
                chain[k].world = (k ? chain[k - 1].world : model) *
                                 engine::placement(chain[k].place, chain[k].turn, {1, 1, 1});
            }
            // Moves each bone's position by its speed and by gravity.
            const Vector3 down = engine::normalized(gravity);
            const Vector3 force = gravity - down * std::max(glm::dot(gravity, down), 0.0f);
            chain[0].previous = chain[0].position;
            chain[0].position = Vector3(chain[0].world[3]);
            for (int k = 1; k < bones; ++k) {
                const Vector3 speed = chain[k].position - chain[k].previous;
                chain[k].previous = chain[k].position;
                chain[k].position += speed * (1 - damping) + force;
            }
            // Pulls the positions back toward the pose, and keeps the distances between them.
            for (int k = 1; k < bones; ++k) {
                const Vector3 offsetInPose = engine::transformVector(chain[k - 1].world, chain[k].place);
                const float length = glm::length(offsetInPose);
                Vector3& position = chain[k].position;
                const Vector3 above = chain[k - 1].position;
                position += (above + offsetInPose - position) * elasticity;
                const Vector3 back = above + offsetInPose - position;
                const float distance = glm::length(back), most = length * (1 - stiffness) * 2;
                if (distance > most) position += back * ((distance - most) / distance);
                const Vector3 up = above - position;
                const float now = glm::length(up);
                if (now > 0) position += up * ((now - length) / now);
            }
            // Turns each bone toward the position of the next one.
            glm::mat3 worldToModel(engine::inverse(model));
            for (int k = 1; k < bones; ++k) {
                Bone& bone = chain[k - 1];
                const Vector3 way = chain[k].position - bone.position;
                bone.turn = Rotation::between(bone.turn * chain[k].place, worldToModel * way) * bone.turn;
                bone.world = (k > 1 ? chain[k - 2].world : model) *
                             engine::placement(bone.place, bone.turn, {1, 1, 1});
                worldToModel =
                    glm::mat3(engine::placement({}, bone.turn.inverse(), {1, 1, 1})) * worldToModel;
                chain[k].place = worldToModel * way;
            }
            chain.back().world =
                chain[bones - 2].world * engine::placement(chain.back().place, chain.back().turn, {1, 1, 1});
            benchmark::DoNotOptimize(chain.back().world[3][0]);
        }
    }
}
BENCHMARK(springBonesInPlainLoop)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
