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

constexpr int chainCount = 50, boneCount = 10;
constexpr float frameSeconds = 1 / 60.0f, boneLength = 0.1f;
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

const std::vector<SpringBoneModel>& springBoneModels() {
    static const std::vector<SpringBoneModel> preparedModels = [] {
        engine::Clock::getInstance().freeze();
        std::vector<SpringBoneModel> newModels;
        for (int i = 0; i < chainCount; ++i) {
            SpringBoneModel springBoneModel{&SceneObject::make("model"), {}};
            for (int k = 0; k < boneCount; ++k) {
                SceneObject& bone =
                    SceneObject::make("bone", k ? springBoneModel.bones.back() : springBoneModel.model);
                bone.transform().localPosition({0, k ? -boneLength : 1.5f, 0});
                springBoneModel.bones.push_back(&bone);
            }
            Flexil chain;
            chain.m_Root = springBoneModel.bones.front()->transform();
            chain.m_Gravity = gravity;
            springBoneModel.model->add<DynamicManager>().bones = {chain};
            newModels.push_back(springBoneModel);
        }
        return newModels;
    }();
    return preparedModels;
}

/// The measured time includes reading the positions of the bones in the world, as if the models were drawn.
void springBonesOfModels(benchmark::State& state) {
    float time = 0;
    for (auto _ : state) {
        time += frameSeconds;
        for (int i = 0; i < chainCount; ++i)
            springBoneModels()[i].model->transform().localPosition(modelPosition(time, i));
        engine::Clock::getInstance().advance(frameSeconds);
        engine::Frame::getInstance().run();
        for (const SpringBoneModel& springBoneModel : springBoneModels())
            for (const SceneObject* bone : springBoneModel.bones)
                benchmark::DoNotOptimize(bone->transform().localToWorldMatrix()[3][0]);
    }
}
BENCHMARK(springBonesOfModels)->Unit(benchmark::kMicrosecond);

/// For comparison: the same calculation written by hand, for bones that are only numbers in a list.
void springBonesInPlainLoop(benchmark::State& state) {
    struct Bone {
        Vector3 localPosition, position, previousPosition;
        Rotation localRotation;
        Matrix localToWorld{1};
    };
    std::vector<std::vector<Bone>> boneChains(chainCount, std::vector<Bone>(boneCount));
    for (int i = 0; i < chainCount; ++i)
        for (int k = 0; k < boneCount; ++k)
            boneChains[i][k].position = boneChains[i][k].previousPosition =
                modelPosition(0, i) + Vector3(0, 1.5f - boneLength * static_cast<float>(k), 0);

    float time = 0;
    for (auto _ : state) {
        time += frameSeconds;
        for (int i = 0; i < chainCount; ++i) {
            std::vector<Bone>& chain = boneChains[i];
            const Matrix modelToWorld = engine::composeMatrix(modelPosition(time, i), {}, {1, 1, 1});
            // Puts the bones into their resting pose.
            for (int k = 0; k < boneCount; ++k) {
                chain[k].localPosition = {0, k ? -boneLength : 1.5f, 0};
                chain[k].localRotation = {};
                chain[k].localToWorld =
                    (k ? chain[k - 1].localToWorld : modelToWorld) *
                    engine::composeMatrix(chain[k].localPosition, chain[k].localRotation, {1, 1, 1});
            }
            // Moves each bone's position by its speed and by gravity.
            const Vector3 gravityDirection = engine::normalized(gravity);
            const Vector3 force =
                gravity - gravityDirection * std::max(glm::dot(gravity, gravityDirection), 0.0f);
            chain[0].previousPosition = chain[0].position;
            chain[0].position = Vector3(chain[0].localToWorld[3]);
            for (int k = 1; k < boneCount; ++k) {
                const Vector3 velocity = chain[k].position - chain[k].previousPosition;
                chain[k].previousPosition = chain[k].position;
                chain[k].position += velocity * (1 - damping) + force;
            }
            // Pulls the positions back toward the pose, and keeps the distances between them.
            for (int k = 1; k < boneCount; ++k) {
                const Vector3 offsetInPose =
                    engine::transformVector(chain[k - 1].localToWorld, chain[k].localPosition);
                const float lengthInPose = glm::length(offsetInPose);
                Vector3& position = chain[k].position;
                const Vector3 parentPosition = chain[k - 1].position;
                position += (parentPosition + offsetInPose - position) * elasticity;
                const Vector3 offsetToPose = parentPosition + offsetInPose - position;
                const float distance = glm::length(offsetToPose),
                            maxDistance = lengthInPose * (1 - stiffness) * 2;
                if (distance > maxDistance) position += offsetToPose * ((distance - maxDistance) / distance);
                const Vector3 offsetToParent = parentPosition - position;
                const float currentLength = glm::length(offsetToParent);
                if (currentLength > 0)
                    position += offsetToParent * ((currentLength - lengthInPose) / currentLength);
            }
            // Turns each bone toward the position of the next one.
            glm::mat3 worldToModel(engine::inverse(modelToWorld));
            for (int k = 1; k < boneCount; ++k) {
                Bone& bone = chain[k - 1];
                const Vector3 offsetToNextBone = chain[k].position - bone.position;
                bone.localRotation = Rotation::between(bone.localRotation * chain[k].localPosition,
                                                       worldToModel * offsetToNextBone) *
                                     bone.localRotation;
                bone.localToWorld = (k > 1 ? chain[k - 2].localToWorld : modelToWorld) *
                                    engine::composeMatrix(bone.localPosition, bone.localRotation, {1, 1, 1});
                worldToModel = glm::mat3(engine::composeMatrix({}, bone.localRotation.inverse(), {1, 1, 1})) *
                               worldToModel;
                chain[k].localPosition = worldToModel * offsetToNextBone;
            }
            chain.back().localToWorld =
                chain[boneCount - 2].localToWorld *
                engine::composeMatrix(chain.back().localPosition, chain.back().localRotation, {1, 1, 1});
            benchmark::DoNotOptimize(chain.back().localToWorld[3][0]);
        }
    }
}
BENCHMARK(springBonesInPlainLoop)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace client
